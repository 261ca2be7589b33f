// The ways out of the dashboard. Only the app can open a page.
import { tell } from './host'

/** Opens another page of the dashboard, in a frame of its own, above this one. */
export function openWebView(title: string, page: string, data: object = {}, hideNav = false) {
  const query = { title, page, hideNav: String(hideNav), data: JSON.stringify(data) }
  tell('openPage', '/pages/WebView/WebView?' + new URLSearchParams(query))
}
