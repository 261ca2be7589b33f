import { HttpError, type Host } from './host'
import { build, version } from '../../package.json'

export const browser: Host = {
  async http({ url, method, headers, body, timeout }) {
    const clock = new AbortController()
    const timer = setTimeout(() => clock.abort(), timeout)
    try {
      const reply = await fetch(url, {
        method,
        headers,
        body,
        signal: clock.signal,
        cache: 'no-store',
        credentials: 'omit',
      })
      return { status: reply.status, body: await reply.text() }
    } catch {
      throw new HttpError(clock.signal.aborted ? 'timeout' : 'offline')
    } finally {
      clearTimeout(timer)
    }
  },
  secrets: {
    get: async key => localStorage.getItem(key),
    set: async (key, value) => localStorage.setItem(key, value),
  },
  async systemInfo() {
    const agent = navigator.userAgent
    return {
      platform: /android/i.test(agent) ? 'android' : /iphone|ipad|mac os/i.test(agent) ? 'ios' : 'web',
      system: agent.match(/\(([^)]*)\)/)?.[1] ?? '',
      model: '',
    }
  },
  position: () =>
    new Promise((found, failed) =>
      navigator.geolocation.getCurrentPosition(({ coords }) => found(coords), failed, {
        enableHighAccuracy: true,
        timeout: 15_000,
      }),
    ),
  appInfo: async () => ({ version, versionCode: String(build) }),
  statusBar() {},
  async lockOrientation() {},
  async hideSplash() {},
  // Only a safe address gets the clipboard; beside the sandbox of a computer, a phone has none.
  copy: text =>
    navigator.clipboard ? navigator.clipboard.writeText(text) : Promise.reject(new Error('no clipboard')),
  /** A browser has no album; it keeps what it downloads. */
  async savePicture(picture) {
    const link = document.createElement('a')
    link.href = picture
    link.download = `${Date.now()}.png`
    link.click()
    return true
  },
  async saveFile(url, name) {
    const reply = await fetch(url, { credentials: 'omit' })
    if (!reply.ok) throw new Error(`The file answered ${reply.status}`)
    const link = document.createElement('a')
    link.href = URL.createObjectURL(await reply.blob())
    link.download = name
    link.click()
    URL.revokeObjectURL(link.href)
    // A blob would be shown as a page of the app's own, with all its rights.
    return { place: name, open: async () => browser.openOutside(url) }
  },
  openOutside(url) {
    // A dialler opens beside the page, and needs no window of its own.
    if (url.startsWith('tel:')) location.href = url
    else window.open(url, '_blank', 'noopener')
  },
  onBackKey() {},
  albumOnly: false,
  swipesBack: false,
  leave() {},
}
