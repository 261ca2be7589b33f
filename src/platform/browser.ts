// A browser's way to give the app a device.
import { HttpError, type Host, type PaymentReport } from './host'
import { build, version } from '../../package.json'

const reports: PaymentReport[] = ['success', 'failed', 'cancelled']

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
  async saveFile(url, name, progress) {
    const reply = await fetch(url, { credentials: 'omit' })
    if (!reply.ok) throw new Error(`The file answered ${reply.status}`)
    const size = Number(reply.headers.get('content-length'))
    let came = 0
    const count = new TransformStream<Uint8Array, Uint8Array>({
      transform(part, file) {
        came += part.length
        if (size) progress?.(came / size)
        file.enqueue(part)
      },
    })
    const link = document.createElement('a')
    link.href = URL.createObjectURL(await new Response(reply.body?.pipeThrough(count)).blob())
    link.download = name
    link.click()
    URL.revokeObjectURL(link.href)
    // A blob would be shown as a page of the app's own, with all its rights.
    return { place: name, open: async () => browser.openOutside(url) }
  },
  /** The provider's page posts `{ payment }` to the one that opened it, and closes. */
  pay: address =>
    new Promise(end => {
      const cashier = window.open(address)
      // The browser lets no window open now.
      if (!cashier) return end('unopened')
      const { origin, protocol } = new URL(address, location.href)
      const finish = (report?: PaymentReport) => {
        removeEventListener('message', hear)
        document.removeEventListener('visibilitychange', look)
        clearInterval(watch)
        end(report)
      }
      const hear = ({ source, origin: from, data }: MessageEvent) => {
        const report = reports.find(report => report === data?.payment)
        if (source === cashier && from === origin && report) finish(report)
      }
      // Its last word may arrive right after it was left.
      const leave = () => void setTimeout(finish, 300)
      const look = () => document.hidden || leave()
      addEventListener('message', hear)
      // An app leaves an empty window behind. A web page closes its own, and may be looked away from.
      if (!protocol.startsWith('http')) document.addEventListener('visibilitychange', look)
      const watch = setInterval(() => cashier.closed && leave(), 300)
    }),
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
