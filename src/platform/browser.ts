// The `Host` for browsers.
import { HttpError, type Host, type PaymentReport } from './host-types'
import { build, version } from '../../package.json'

const reports: PaymentReport[] = ['success', 'failed', 'cancelled']

export const browser: Host = {
  async http({ url, method, headers, body, timeout }) {
    const controller = new AbortController()
    const timer = setTimeout(() => controller.abort(), timeout)
    try {
      const reply = await fetch(url, {
        method,
        headers,
        body,
        signal: controller.signal,
        cache: 'no-store',
        credentials: 'omit',
      })
      return { status: reply.status, body: await reply.text() }
    } catch {
      throw new HttpError(controller.signal.aborted ? 'timeout' : 'offline')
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
    new Promise((resolve, reject) =>
      navigator.geolocation.getCurrentPosition(({ coords }) => resolve(coords), reject, {
        enableHighAccuracy: true,
        timeout: 15_000,
      }),
    ),
  appInfo: async () => ({ version, versionCode: String(build) }),
  statusBar() {},
  async lockOrientation() {},
  async hideSplash() {},
  // Browsers only offer the clipboard over https and on localhost. A phone that uses the sandbox of a computer has
  // none.
  copy: text =>
    navigator.clipboard ? navigator.clipboard.writeText(text) : Promise.reject(new Error('no clipboard')),
  /** A browser can't access the photo album, so it downloads the picture. */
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
    let loadedBytes = 0
    const counter = new TransformStream<Uint8Array, Uint8Array>({
      transform(chunk, file) {
        loadedBytes += chunk.length
        if (size) progress?.(loadedBytes / size)
        file.enqueue(chunk)
      },
    })
    const link = document.createElement('a')
    link.href = URL.createObjectURL(await new Response(reply.body?.pipeThrough(counter)).blob())
    link.download = name
    link.click()
    URL.revokeObjectURL(link.href)
    // Open the original URL. A blob URL would have the app's origin, and a script in the file could access the sign-in.
    return { place: name, open: async () => browser.openOutside(url) }
  },
  /** The provider's page posts `{ payment }` to the window that opened it, and closes itself. */
  pay: address =>
    new Promise(resolve => {
      const cashier = window.open(address)
      // The browser has blocked the new window.
      if (!cashier) return resolve('unopened')
      const { origin, protocol } = new URL(address, location.href)
      const finish = (report?: PaymentReport) => {
        removeEventListener('message', receive)
        document.removeEventListener('visibilitychange', checkVisibility)
        clearInterval(timer)
        resolve(report)
      }
      const receive = ({ source, origin: from, data }: MessageEvent) => {
        const report = reports.find(report => report === data?.payment)
        if (source === cashier && from === origin && report) finish(report)
      }
      // Wait a moment: the result may arrive just after the operator has left the provider.
      const finishSoon = () => void setTimeout(finish, 300)
      const checkVisibility = () => document.hidden || finishSoon()
      addEventListener('message', receive)
      // If the address opens an app, an empty window is left over, so watch for the operator's return to this page. A
      // web page closes its window itself, and the operator may visit this page in between.
      if (!protocol.startsWith('http')) document.addEventListener('visibilitychange', checkVisibility)
      const timer = setInterval(() => cashier.closed && finishSoon(), 300)
    }),
  openOutside(url) {
    // The dialler doesn't replace the page, so it needs no new window.
    if (url.startsWith('tel:')) location.href = url
    else window.open(url, '_blank', 'noopener')
  },
  onBackKey() {},
  isBrowser: true,
  albumOnly: false,
  swipesBack: false,
  leave() {},
}
