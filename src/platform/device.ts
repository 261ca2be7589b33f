import { toDial } from '@/utils/checks'
import { browser } from './browser'
import { toast } from './feedback'
import type { Host } from './host'

/** The device that the app runs on. */
export let device: Host = browser

export async function startDevice() {
  // Addresses of requests hold the sign-in. The browser would list them, also to whoever signs in next.
  performance.setResourceTimingBufferSize(0)
  const shell = (window as { Capacitor?: { isNativePlatform(): boolean } }).Capacitor
  if (shell?.isNativePlatform()) device = (await import('./shell')).shell
}

/** Loads the app once more, with what the device keeps by now. Whoever waits for it goes no further. */
export function startAnew() {
  location.reload()
  return new Promise<never>(() => {})
}

/** The server that an address leads to; some settings stand for the one that the app came from. */
export const originOf = (address: string) => new URL(address, location.href).origin

/** On the way from any place but this server, or without https, somebody could have put another file there. */
export function isSafe(address: string, server: string) {
  try {
    const { protocol, origin } = new URL(address)
    return protocol === 'https:' || origin === originOf(server)
  } catch {
    return false
  }
}

/** True inside another web page, which could lead the operator's taps: the app doesn't start there. */
export const isFramed = () => parent !== window

/** Opens the phone's dialler with the number filled in. */
export const callPhone = (number: string) => device.openOutside('tel:' + toDial(number))

/** Puts a text on the clipboard, and says whether it could. */
export const copyText = (text: string, done = '内容已复制') =>
  device.copy(text).then(
    () => toast(done),
    () => toast('复制失败'),
  )

/** Then a finger moves about the page. Two fingers that have zoomed back leave a trace. */
export const isZoomed = () => visualViewport!.scale > 1.01

/** What has the focus, also within a frame of ours. */
export function focused({ activeElement: at }: Document = document): HTMLElement | null {
  const frame = (at as HTMLIFrameElement | null)?.contentDocument
  return frame ? focused(frame) : (at as HTMLElement | null)
}

/** The field that has the focus, if one has. */
export function fieldNow() {
  const at = focused()
  return at?.matches('input, textarea, [contenteditable]') ? at : undefined
}

/** A button keeps the focus: whoever works with keys goes on from there. */
export const closeKeyboard = () => fieldNow()?.blur()
