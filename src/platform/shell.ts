// The `Host` for the phone shell (Capacitor), which alone loads this file.
import { KeychainAccess, SecureStorage } from '@aparajita/capacitor-secure-storage'
import { Media } from '@capacitor-community/media'
import { App } from '@capacitor/app'
import { Clipboard } from '@capacitor/clipboard'
import {
  Capacitor,
  CapacitorHttp,
  SystemBars,
  SystemBarsStyle,
  SystemBarType,
  type HttpResponse,
} from '@capacitor/core'
import { Device } from '@capacitor/device'
import { Geolocation } from '@capacitor/geolocation'
import { ScreenOrientation } from '@capacitor/screen-orientation'
import { SplashScreen } from '@capacitor/splash-screen'
import { StatusBar } from '@capacitor/status-bar'
import { pause } from '@/utils/timing'
import { browser } from './browser'
import { HttpError, type Host, type HttpRequest } from './host-types'

const isIos = Capacitor.getPlatform() === 'ios'

/**
 * Sends requests natively, because the servers may not allow cross-origin requests. A body is only sent with a content
 * type.
 */
async function http({ url, method, headers, body, timeout }: HttpRequest) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeoutPromise = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new HttpError('timeout')), timeout)
  })
  // The system's timeouts restart with each packet, so ours decides. Theirs only clean up afterwards.
  const withMargin = timeout + 1000
  const timeouts = { connectTimeout: withMargin, readTimeout: withMargin }
  const reply = CapacitorHttp.request({ url, method, headers, data: body, responseType: 'text', ...timeouts })
  try {
    const { status, ...rest } = await Promise.race([reply, timeoutPromise])
    return { status, body: textOf(rest) }
  } catch (error) {
    throw error instanceof HttpError ? error : new HttpError('offline')
  } finally {
    clearTimeout(timer)
  }
}

/** The shell parses JSON responses even if it is asked for text. */
function textOf({ data, headers }: Pick<HttpResponse, 'data' | 'headers'>) {
  if (data === undefined) return ''
  if (typeof data !== 'string') return JSON.stringify(data)
  // If a JSON response is empty or broken, iOS returns the error message of its parser.
  return isIos && /json/i.test(headers['content-type'] ?? '') ? '' : data
}

/** On Android, an app needs no permission to save pictures in its own album. */
async function ownAlbum() {
  const name = 'Brellin运维'
  // Rejects if the album exists already.
  await Media.createAlbum({ name }).catch(() => {})
  return `${(await Media.getAlbumsPath()).path}/${name}`
}

let isFullScreen = false
let barHeight = 0

/** Many Android web views report 0 for safe-area-inset-top, so pass the height of the status bar to the page. */
async function makeRoomForStatusBar() {
  if (isIos) return
  barHeight = (await StatusBar.getInfo()).height || barHeight
  document.documentElement.style.setProperty('--status-height', `${isFullScreen ? 0 : barHeight}px`)
}
addEventListener('resize', makeRoomForStatusBar)
void makeRoomForStatusBar()

export const shell: Host = {
  http,
  secrets: {
    async get(key) {
      // When the app is deleted, iOS keeps these secrets, but not the local storage. After a reinstallation, nobody
      // should be signed in.
      if (isIos && !localStorage.length) {
        await SecureStorage.remove(key)
        localStorage.setItem('installed', 'true')
      }
      // If the phone can't decrypt the value any more, e.g. after a repair, treat it as missing.
      return SecureStorage.get(key, false).catch(() => null) as Promise<string | null>
    },
    // Stored on this phone only, not in backups or on the owner's other devices.
    set: (key, value) =>
      SecureStorage.set(key, value, false, false, KeychainAccess.afterFirstUnlockThisDeviceOnly),
  },
  async systemInfo() {
    const { platform, osVersion, model } = await Device.getInfo()
    return { platform, system: `${isIos ? 'iOS' : 'Android'} ${osVersion}`, model }
  },
  async position() {
    // On Android, the plugin depends on a service that many phones in China lack. The web view asks the phone itself.
    if (!isIos) return browser.position()
    return (await Geolocation.getCurrentPosition({ enableHighAccuracy: true, timeout: 15_000 })).coords
  },
  async appInfo() {
    const { version, build } = await App.getInfo()
    return { version, versionCode: build }
  },
  // Don't use the StatusBar plugin for this: when the screen rotates, the shell restores the style that was set here.
  statusBar: light =>
    void SystemBars.setStyle({
      style: light ? SystemBarsStyle.Dark : SystemBarsStyle.Light,
      bar: SystemBarType.StatusBar,
    }),
  /** Pages in landscape fill the whole screen. */
  async lockOrientation(orientation) {
    const isLandscape = orientation === 'landscape'
    isFullScreen = isLandscape
    await (isLandscape ? StatusBar.hide() : StatusBar.show())
    // The page may have been closed meanwhile. Only the latest call counts.
    if (isFullScreen === isLandscape) await ScreenOrientation.lock({ orientation })
    await makeRoomForStatusBar()
  },
  hideSplash: () => SplashScreen.hide(),
  copy: text => Clipboard.write({ string: text }),
  async savePicture(picture) {
    try {
      await Media.savePhoto({ path: picture, albumIdentifier: isIos ? undefined : await ownAlbum() })
      return true
    } catch (error) {
      if ((error as { code?: string }).code === 'accessDenied') return false
      throw error
    }
  },
  saveFile: async (...file) => (await import('./files-shell')).saveFile(...file),
  async pay(address) {
    const { AppLauncher } = await import('@capacitor/app-launcher')
    // The provider's app covers this one, and doesn't report when the operator leaves it.
    const operatorReturn = new Promise<undefined>(resolve => {
      document.addEventListener('visibilitychange', function checkVisibility() {
        if (document.hidden) return
        document.removeEventListener('visibilitychange', checkVisibility)
        resolve(undefined)
      })
    })
    // iOS rejects what it can't parse as an address.
    const { completed } = await AppLauncher.openUrl({ url: address }).catch(() => ({ completed: false }))
    if (!completed) return 'unopened'
    // Some phones ask whether to open the other app, and the operator may decline.
    const returnOrTimeout = pause(5000).then(() => (document.hidden ? operatorReturn : undefined))
    return Promise.race([operatorReturn, returnOrTimeout])
  },
  /** If an address doesn't belong to the app, both shells pass it on to the system. */
  openOutside(url) {
    // A script would run inside the app.
    if (new URL(url, location.href).protocol !== 'javascript:') location.href = url
  },
  onBackKey: back => void App.addListener('backButton', back),
  bluetooth: () => import('./bluetooth-shell'),
  isBrowser: false,
  albumOnly: !isIos,
  swipesBack: isIos,
  leave() {
    if (!isIos) void App.exitApp()
  },
}
