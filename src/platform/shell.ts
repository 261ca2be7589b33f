// The phone shell's way to give the app a device. Only the shell loads this file.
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
import { HttpError, type Host, type HttpRequest } from './host'

const ios = Capacitor.getPlatform() === 'ios'

/** Natively, since the servers need not allow requests of a foreign page. A body needs a content type to be sent. */
async function http({ url, method, headers, body, timeout }: HttpRequest) {
  let clock: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_, fail) => {
    clock = setTimeout(() => fail(new HttpError('timeout')), timeout)
  })
  // The system's clocks start anew with every packet, so they only end what ours has given up.
  const patience = timeout + 1000
  const limits = { connectTimeout: patience, readTimeout: patience }
  const reply = CapacitorHttp.request({ url, method, headers, data: body, responseType: 'text', ...limits })
  try {
    const { status, ...rest } = await Promise.race([reply, late])
    return { status, body: textOf(rest) }
  } catch (error) {
    throw error instanceof HttpError ? error : new HttpError('offline')
  } finally {
    clearTimeout(clock)
  }
}

/** The shell parses a JSON reply whatever it is asked for. */
function textOf({ data, headers }: Pick<HttpResponse, 'data' | 'headers'>) {
  if (data === undefined) return ''
  if (typeof data !== 'string') return JSON.stringify(data)
  // In place of an empty or broken JSON reply, iOS gives its parser's complaint.
  return ios && /json/i.test(headers['content-type'] ?? '') ? '' : data
}

/** Android keeps an app's pictures in an album of its own, for which it asks no permission. */
async function ownAlbum() {
  const name = 'Brellin运维'
  // From the second picture on it is there.
  await Media.createAlbum({ name }).catch(() => {})
  return `${(await Media.getAlbumsPath()).path}/${name}`
}

let fullScreen = false
let barHeight = 0

/** Many Android web views leave safe-area-inset-top at 0, so the page is told how high the status bar is. */
async function makeRoomForStatusBar() {
  if (ios) return
  barHeight = (await StatusBar.getInfo()).height || barHeight
  document.documentElement.style.setProperty('--status-height', `${fullScreen ? 0 : barHeight}px`)
}
addEventListener('resize', makeRoomForStatusBar)
void makeRoomForStatusBar()

export const shell: Host = {
  http,
  secrets: {
    async get(key) {
      // An iPhone keeps these alone when the app is deleted: whoever installs it anew isn't signed in.
      if (ios && !localStorage.length) {
        await SecureStorage.remove(key)
        localStorage.setItem('installed', 'true')
      }
      // What the phone can't decrypt any more, say after a repair, counts as gone.
      return SecureStorage.get(key, false).catch(() => null) as Promise<string | null>
    },
    // Stays on this phone: neither a backup nor the owner's other devices get it.
    set: (key, value) =>
      SecureStorage.set(key, value, false, false, KeychainAccess.afterFirstUnlockThisDeviceOnly),
  },
  async systemInfo() {
    const { platform, osVersion, model } = await Device.getInfo()
    return { platform, system: `${ios ? 'iOS' : 'Android'} ${osVersion}`, model }
  },
  async position() {
    // On Android, the plugin asks a service that many phones in China don't have. Their web view asks the phone itself.
    if (!ios) return browser.position()
    return (await Geolocation.getCurrentPosition({ enableHighAccuracy: true, timeout: 15_000 })).coords
  },
  async appInfo() {
    const { version, build } = await App.getInfo()
    return { version, versionCode: build }
  },
  // Not by the other plugin: whenever the screen turns, the shell sets anew what it knows from this one.
  statusBar: light =>
    void SystemBars.setStyle({
      style: light ? SystemBarsStyle.Dark : SystemBarsStyle.Light,
      bar: SystemBarType.StatusBar,
    }),
  /** Pages in landscape have the whole screen. */
  async lockOrientation(orientation) {
    const wanted = orientation === 'landscape'
    fullScreen = wanted
    await (wanted ? StatusBar.hide() : StatusBar.show())
    // The page may have been left meanwhile: the last word counts.
    if (fullScreen === wanted) await ScreenOrientation.lock({ orientation })
    await makeRoomForStatusBar()
  },
  hideSplash: () => SplashScreen.hide(),
  copy: text => Clipboard.write({ string: text }),
  async savePicture(picture) {
    try {
      await Media.savePhoto({ path: picture, albumIdentifier: ios ? undefined : await ownAlbum() })
      return true
    } catch (error) {
      if ((error as { code?: string }).code === 'accessDenied') return false
      throw error
    }
  },
  saveFile: async (...file) => (await import('./files-shell')).saveFile(...file),
  async pay(address) {
    const { AppLauncher } = await import('@capacitor/app-launcher')
    // The provider's app covers this one, and says nothing when the operator leaves it.
    const back = new Promise<undefined>(resolve => {
      document.addEventListener('visibilitychange', function look() {
        if (document.hidden) return
        document.removeEventListener('visibilitychange', look)
        resolve(undefined)
      })
    })
    // What iOS can't read as an address, it refuses.
    const { completed } = await AppLauncher.openUrl({ url: address }).catch(() => ({ completed: false }))
    if (!completed) return 'unopened'
    // Some phones ask first whether to go there, and the operator may not want to.
    const stayed = pause(5000).then(() => (document.hidden ? back : undefined))
    return Promise.race([back, stayed])
  },
  /** Both shells hand an address that is not the app's own to the system. */
  openOutside(url) {
    // A script address would run inside the app.
    if (new URL(url, location.href).protocol !== 'javascript:') location.href = url
  },
  onBackKey: back => void App.addListener('backButton', back),
  bluetooth: () => import('./bluetooth-shell'),
  albumOnly: !ios,
  swipesBack: ios,
  leave() {
    if (!ios) void App.exitApp()
  },
}
