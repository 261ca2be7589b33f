// The app around the dashboard: what it hands over, and what it is told.
import { reactive, ref } from 'vue'

export const systemDataStore = reactive({
  /** In px: how far the phone's status bar and the app's own bar cover the top of a page. */
  status_height: 0,
  nav_height: 44,
  /** The operator's record and the sign-in, as JSON texts. */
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
    dispatchEvent(new CustomEvent(action, { detail: payload }))
  },
}

addEventListener('message', ({ source, origin, data }) => {
  if (source !== parent || origin !== self.origin) return
  const receive = receivers[data.action as keyof typeof receivers] as ((value: unknown) => void) | undefined
  receive?.(data.payload)
})

/** "/": only an app of the same origin hears it. */
export const tell = (action: string, payload?: unknown) => parent.postMessage({ action, payload }, '/')
