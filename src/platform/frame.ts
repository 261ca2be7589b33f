// Web pages in frames of the app: what they may do, and how they exchange messages with the app.
import { onScopeDispose } from 'vue'
import { pause } from '@/utils/timing'
import type { BackHandler } from './pages'

/** The format of all messages, in both directions. */
export interface FrameMessage {
  action: string
  payload?: unknown
}

/**
 * Receives the messages of the page in a frame, and returns a function that sends messages to it. A `remote` page can
 * belong to anybody.
 */
export function connectFrame(
  frame: () => HTMLIFrameElement | null,
  remote: boolean,
  onMessage: (message: unknown) => void,
) {
  const receive = ({ source, origin, data }: MessageEvent) => {
    if (source && source === frame()?.contentWindow && (remote || origin === location.origin)) onMessage(data)
  }
  addEventListener('message', receive)
  onScopeDispose(() => removeEventListener('message', receive))
  return (message: FrameMessage) =>
    // Reactive objects can't be posted, so make a plain copy.
    frame()?.contentWindow?.postMessage(JSON.parse(JSON.stringify(message)), remote ? '*' : '/')
}

/** Sends a message from a page in a frame to the app. With "/", only a window of the same origin receives it. */
export const postToApp = (action: string, payload: unknown = null) =>
  parent.postMessage(JSON.parse(JSON.stringify({ action, payload })), '/')

/** Receives the app's messages in such a page. */
export const onAppMessage = (onMessage: (message: FrameMessage) => void) =>
  addEventListener('message', ({ source, origin, data }) => {
    if (source === parent && origin === self.origin) onMessage(data)
  })

/**
 * Returns the window of one of the app's own frames. Undefined if its page couldn't be loaded: the frame contains the
 * browser's error page then, and the app may not access that.
 */
const ownWindow = (frame: HTMLIFrameElement | null) => frame?.contentDocument?.defaultView ?? undefined

interface FramedPage {
  onBack?: BackHandler
}

/**
 * Lets the app's own pages in frames handle a back action themselves, like other pages. The page sets a handler with
 * `setBackHandler`, and the app calls it with `callBackHandler`.
 */
export const setBackHandler = (onBack: BackHandler) => void Object.assign(window, { onBack })
export const callBackHandler = (frame: HTMLIFrameElement | null, byBrowser: boolean) =>
  !!(ownWindow(frame) as FramedPage | undefined)?.onBack?.(byBrowser)

/**
 * The `sandbox` attribute for a remote page. The page works as in its own window, but can't affect the app around it.
 */
export function remoteRights(address: string) {
  const { protocol, host } = new URL(address, location.href)
  const isOwnOrigin = protocol === location.protocol && host === location.host
  // A page from the app's own origin must not get `allow-same-origin`: it could read the app's storage.
  return `allow-scripts allow-forms allow-popups${isOwnOrigin ? '' : ' allow-same-origin'}`
}

const focusOutListeners = new Set<(event: FocusEvent) => void>()

/**
 * Chromium lets the page in a frame take the focus even while another page covers it, so it would receive what the
 * operator types there. If that happens, removes the frame and gives the focus back. `coveredFrame` returns the
 * frame while it is covered.
 */
export function guardFocus(coveredFrame: () => HTMLIFrameElement | null, remove: () => Promise<void>) {
  async function check(field: HTMLElement) {
    // The focus only moves after this event.
    await pause(0)
    if (!coveredFrame() || document.activeElement !== coveredFrame()) return
    await remove()
    const { defaultView: fieldWindow } = field.ownerDocument
    // Hide this from the field. It may select its text when it gets the focus, and the next key would replace that.
    const hide = (event: Event) => event.stopPropagation()
    fieldWindow?.addEventListener('focus', hide, true)
    field.focus({ preventScroll: true })
    fieldWindow?.removeEventListener('focus', hide, true)
  }
  const onFocusOut = ({ target }: FocusEvent) => void check(target as HTMLElement)
  focusOutListeners.add(onFocusOut)
  addEventListener('focusout', onFocusOut)
  onScopeDispose(() => {
    focusOutListeners.delete(onFocusOut)
    removeEventListener('focusout', onFocusOut)
  })
}

/** Lets `guardFocus` protect the fields in one of the app's own frames, too. The app gets no events from there. */
export const protectFields = (frame: HTMLIFrameElement | null) =>
  ownWindow(frame)?.addEventListener('focusout', event =>
    focusOutListeners.forEach(listener => listener(event)),
  )

/** Whether a server responds at this address. The frame of a remote page can't tell whether it has loaded. */
export const isReachable = (address: string) =>
  fetch(address, { method: 'HEAD', mode: 'no-cors', cache: 'no-store' }).then(
    () => true,
    () => false,
  )

/** Goes back one entry in the history, which the app shares with its frames. The newest entry can belong to either. */
export const historyBack = () => history.back()

/** The height of the status bar in px. The app passes it to its frames, which can't measure it. */
export function statusHeight() {
  const ruler = document.body.appendChild(document.createElement('div'))
  ruler.style.height = 'var(--status-height)'
  const height = ruler.offsetHeight
  ruler.remove()
  return height
}
