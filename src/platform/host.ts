// Access to the device, and helpers for addresses, the focus and the on-screen keyboard.
import { nextTick } from 'vue'
import { toDial } from '@/utils/checks'
import { browser } from './browser'
import { toast } from './feedback'
import type { Host } from './host-types'

/** The device that the app runs on: a browser or the phone shell. */
export let host: Host = browser

export async function startHost() {
  // Request URLs contain the access token. The browser would keep a list of them, which the next operator could read.
  performance.setResourceTimingBufferSize(0)
  const shell = (window as { Capacitor?: { isNativePlatform(): boolean } }).Capacitor
  if (shell?.isNativePlatform()) host = (await import('./shell')).shell
}

/** Reloads the app. The promise never resolves, so code that awaits it doesn't continue. */
export function reloadApp() {
  location.reload()
  return new Promise<never>(() => {})
}

/**
 * Whether a file from this address can be trusted: it comes over https, or from this server. Otherwise somebody could
 * have replaced it on the way.
 */
export function isSafe(address: string, server: string) {
  try {
    const { protocol, origin } = new URL(address)
    // Some settings are relative to the server from which the app was loaded.
    return protocol === 'https:' || origin === new URL(server, location.href).origin
  } catch {
    return false
  }
}

/**
 * Whether another website has put the app into a frame. The app doesn't start there, because that website could trick
 * the operator into tapping something.
 */
export const isFramed = () => parent !== window

/** Opens the phone's dialler with the number filled in. */
export const callPhone = (number: string) => host.openOutside('tel:' + toDial(number))

/** Copies a text to the clipboard, and shows whether that worked. */
export const copyText = (text: string, done = '内容已复制') =>
  host.copy(text).then(
    () => toast(done),
    () => toast('复制失败'),
  )

/**
 * Whether the page is zoomed in, so that a swipe moves the visible part. After zooming out with two fingers, the scale
 * isn't exactly 1.
 */
export const isZoomed = () => visualViewport!.scale > 1.01

/** The focused element, also inside the app's own frames. */
export function focusedElement({ activeElement: element }: Document = document): HTMLElement | null {
  const frame = (element as HTMLIFrameElement | null)?.contentDocument
  return frame ? focusedElement(frame) : (element as HTMLElement | null)
}

/** The text field that has the focus, if any. */
export function focusedField() {
  const element = focusedElement()
  return element?.matches('input, textarea, [contenteditable]') ? element : undefined
}

/**
 * Whether a key belongs to an input method. In Safari, the key that ends a composition comes after it, and only has this
 * `keyCode`.
 */
export const isComposing = (event: KeyboardEvent) => event.isComposing || event.keyCode === 229

/**
 * Closes the on-screen keyboard. Only text fields lose the focus: with a real keyboard, people continue from the
 * focused button.
 */
export const closeKeyboard = () => focusedField()?.blur()

/**
 * To be called before a form is sent. An input method may only pass on its text when the field loses the focus.
 *
 * Returns false if an amount can't be read, and shows which one. The form must not be sent then: "1,5" could mean 1.5
 * or 15.
 */
export async function finishTyping(form: Element | null) {
  closeKeyboard()
  await nextTick()
  const field = form?.querySelector<HTMLInputElement>('[aria-invalid=true]')
  if (field) toast(`“${field.value}”无法识别，请输入正确的数字`)
  return !field
}
