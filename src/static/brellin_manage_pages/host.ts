// The app around the dashboard: what it hands over, and what it is told.
import { reactive, ref } from 'vue'
import { onTold } from '@/platform/frame'

export const systemDataStore = reactive({
  /** In px: how far the phone's status bar and the app's own bar cover the top of a page. */
  status_height: 0,
  nav_height: 44,
  /** What the app tells of the operator and of the sign-in, as JSON texts. */
  user_info: '',
  user_system_info: '',
})

/** What the page starts from, as JSON text. */
export const routeData = ref<string>()
export const route = ref('')

/** What the app calls: the first five once, in this order, then one for each answer. */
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
    hear(action, payload)
  },
}

const hear = (action: string, payload: unknown) => dispatchEvent(new CustomEvent(action, { detail: payload }))

onTold(({ action, payload }) => {
  const receive = receivers[action as keyof typeof receivers] as ((value: unknown) => void) | undefined
  if (receive) receive(payload)
  else hear(action, payload)
})

/** Listens to the app's further messages, and to its answers by the path that was asked. */
export const onHost = <T>(action: string, listen: (payload: T) => void, signal?: AbortSignal) =>
  addEventListener(action, event => listen((event as CustomEvent<T>).detail), { signal })
