// Receives the messages that the app sends to the dashboard.
import { reactive, ref } from 'vue'
import { onAppMessage } from '@/platform/frame'

export const systemDataStore = reactive({
  /** The heights of the phone's status bar and of the app's title bar, in px. They cover the top of the page. */
  status_height: 0,
  nav_height: 44,
  /** The operator's record and the data of the sign-in, as JSON text. Empty until the app has sent them. */
  user_info: '',
  user_system_info: '',
})

/** The initial data of the page, as JSON text. */
export const routeData = ref<string>()
export const route = ref('')

/**
 * Handlers for the app's messages. It sends the first five once, in this order, and then a `getResponse` for each
 * request.
 */
const receivers = {
  getAppData(data?: string) {
    routeData.value = data
  },
  getRouterReplace(path = '') {
    route.value = path.replace(/^\//, '')
  },
  getStatusHeight(height: unknown) {
    if (typeof height === 'number') systemDataStore.status_height = height
  },
  getUserInfo(record?: object) {
    if (record) systemDataStore.user_info = JSON.stringify(record)
  },
  getUserSystemInfo(record?: object) {
    if (record) systemDataStore.user_system_info = JSON.stringify(record)
  },
  getResponse({ action, payload }: { action: string; payload: object }) {
    dispatchMessage(action, payload)
  },
}

const dispatchMessage = (action: string, payload: unknown) =>
  dispatchEvent(new CustomEvent(action, { detail: payload }))

onAppMessage(({ action, payload }) => {
  const receive = receivers[action as keyof typeof receivers] as ((value: unknown) => void) | undefined
  if (receive) receive(payload)
  else dispatchMessage(action, payload)
})

/** Listens to the app's other messages, and to its responses. The `action` of a response is the path of the request. */
export const onHost = <T>(action: string, listen: (payload: T) => void, signal?: AbortSignal) =>
  addEventListener(action, event => listen((event as CustomEvent<T>).detail), { signal })
