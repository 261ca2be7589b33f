import { HttpError, type Host } from './host'
import { build, version } from '../../package.json'

export const browser: Host = {
  async http({ url, method, headers, body, timeout }) {
    try {
      const signal = AbortSignal.timeout(timeout)
      const reply = await fetch(url, {
        method,
        headers,
        body,
        signal,
        cache: 'no-store',
        credentials: 'omit',
      })
      return { status: reply.status, body: await reply.text() }
    } catch (error) {
      const name = (error as Error).name
      throw new HttpError(name === 'TimeoutError' ? 'timeout' : name === 'AbortError' ? 'aborted' : 'offline')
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
  appInfo: async () => ({ version, versionCode: String(build) }),
  statusBar() {},
  async lockOrientation() {},
  async hideSplash() {},
  openOutside: url => void window.open(url, '_blank', 'noopener'),
  onBackKey() {},
  swipesBack: false,
  leave() {},
}
