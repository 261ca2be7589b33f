// Web pages in frames of the app: the rights they get, and the messages between them and the app.
import { onScopeDispose } from 'vue'

/** The one form of a message, either way. */
export interface FrameMessage {
  action: string
  payload?: unknown
}

/** Hears what the page in a frame says, and returns a way to answer it. A remote page may be anyone's. */
export function openLine(
  frame: () => HTMLIFrameElement | null,
  remote: boolean,
  hear: (message: unknown) => void,
) {
  const listen = ({ source, origin, data }: MessageEvent) => {
    if (source && source === frame()?.contentWindow && (remote || origin === location.origin)) hear(data)
  }
  addEventListener('message', listen)
  onScopeDispose(() => removeEventListener('message', listen))
  return (message: FrameMessage) =>
    // As plain data: the records of a store can't be sent as they are.
    frame()?.contentWindow?.postMessage(JSON.parse(JSON.stringify(message)), remote ? '*' : '/')
}

/** From such a page to the app. "/": only one of the same origin hears it. Records of a store can't be sent as they are. */
export const tell = (action: string, payload: unknown = null) =>
  parent.postMessage(JSON.parse(JSON.stringify({ action, payload })), '/')

/** Hears what the app says to such a page. */
export const onTold = (hear: (message: FrameMessage) => void) =>
  addEventListener('message', ({ source, origin, data }) => {
    if (source === parent && origin === self.origin) hear(data)
  })

interface FramedPage {
  handled?: (byKey: boolean) => boolean
}

/** A page of ours can answer a way back itself, as those outside of frames do: it says how, and the app asks. */
export const answerBack = (handled: FramedPage['handled']) => void Object.assign(window, { handled })
export const framedBack = (frame: HTMLIFrameElement | null, byKey: boolean) =>
  !!(frame?.contentWindow as FramedPage | null)?.handled?.(byKey)

/** What a remote page may do: what it could in a window of its own, but nothing to the app around it. */
export function remoteRights(address: string) {
  const { protocol, host } = new URL(address, location.href)
  const own = protocol === location.protocol && host === location.host
  // Its own storage is its own affair, unless it is the app's, too.
  return `allow-scripts allow-forms allow-popups${own ? '' : ' allow-same-origin'}`
}

/** Tells whether anyone answers there. Of a remote page's frame that can't be learnt. */
export const isReachable = (address: string) =>
  fetch(address, { method: 'HEAD', mode: 'no-cors', cache: 'no-store' }).then(
    () => true,
    () => false,
  )

/** One step back in the history that the app shares with its frames: the newest step, whose ever it is. */
export const stepBack = () => history.back()

/** The height of the status bar in px. Pages in frames can't ask for it. */
export function statusHeight() {
  const ruler = document.body.appendChild(document.createElement('div'))
  ruler.style.height = 'var(--status-height)'
  const height = ruler.offsetHeight
  ruler.remove()
  return height
}
