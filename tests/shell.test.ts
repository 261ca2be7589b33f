/*
 * Runs the app in a browser page whose Capacitor bridge is the real script, while `simulatePhone`
 * plays the native side below it. A plugin call goes from the bridge to `answer`, which logs it,
 * runs the matching handler and sends the outcome back through `Capacitor.fromNative`. The
 * handlers leave their effects in `phone.storage`, which the tests read with `onPhone` next to
 * what the page shows and what the sandbox server received. The simulated phone has to be
 * installed before the app loads, and it starts empty on each page load.
 */
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { test, type App } from './app'

/**
 * The path is relative to the working directory, so the tests have to be started from the folder
 * that contains `node_modules`.
 */
const bridge = readFileSync(
  'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js',
  'utf8',
)

/**
 * Simulates a phone below the shell's real JavaScript bridge. `phone` contains the calls that the app has made, and
 * what it has stored.
 */
function simulatePhone(platform: 'android' | 'ios') {
  // Holds the app's secure storage under its prefixed keys, and also what the handlers note for
  // the tests: `picture`, `file`, `cashier`, `viewed` and `orientation`.
  const storage: Record<string, string> = {}
  const calls: string[] = []
  /** The errors with which the album rejects the next pictures. Undefined: it accepts the picture. */
  const album: (string | undefined)[] = []
  // The keys are `Plugin.method`, as `answer` builds them. A handler returns the reply's data,
  // directly or as a promise, or throws an object that the app receives as the error. A method
  // must also be listed in `methods` below, which is what the bridge is told about.
  const native: Record<string, (options: Record<string, string>) => unknown> = {
    'Media.getAlbumsPath': () => ({ path: '/media' }),
    'Media.savePhoto'({ path, albumIdentifier }) {
      // `shift` on an empty list gives undefined, so without queued errors the picture is
      // accepted.
      const code = album.shift()
      if (code) throw { code, message: code }
      // The first 14 characters are exactly `data:image/png`, which shows the format without
      // keeping the whole picture. `join` turns a missing album into an empty string, so a call
      // without one stores `,data:image/png`.
      storage.picture = [albumIdentifier, path.slice(0, 14)].join()
    },
    'Filesystem.getUri': ({ path, directory }) => ({ uri: `file:///${directory}/${path}` }),
    async 'FileTransfer.downloadFile'({ url, path }) {
      // `storage.file` is only set after a successful response, so a refused download leaves no
      // trace of a file.
      if (!(await fetch(url)).ok) throw { code: 'OS-PLUG-FLTR-0010' }
      storage.file = path
    },
    // The first call fails, as if the provider's app wasn't installed.
    'AppLauncher.openUrl'({ url }) {
      // This must be read before the next line stores the address. The address is kept even when
      // the call fails, so a test can read it after the first attempt.
      const completed = 'cashier' in storage
      storage.cashier = url
      return { completed }
    },
    'FileViewer.openDocumentFromLocalPath': ({ path }) => void (storage.viewed = path),
    'StatusBar.getInfo': () => ({ height: 24 }),
    'StatusBar.hide': () => new Promise(resolve => setTimeout(resolve, 300)),
    'ScreenOrientation.lock': ({ orientation }) => void (storage.orientation = orientation),
    'Device.getInfo': () => ({ platform, osVersion: '14', model: 'X1' }),
    'App.getInfo': () => ({ version: '2.8.70', build: '2870' }),
    'SecureStorage.internalGetItem': ({ prefixedKey }) => ({ data: storage[prefixedKey] ?? null }),
    'SecureStorage.internalSetItem': ({ prefixedKey, data }) => void (storage[prefixedKey] = data),
    'SecureStorage.internalRemoveItem': ({ prefixedKey }) => ({ success: delete storage[prefixedKey] }),
    async 'CapacitorHttp.request'({ url, method, headers, data }) {
      // The response is reduced to its status, content type and body. JSON is parsed here, so the
      // app gets an object as `data`, and text otherwise.
      const reply = await fetch(url, { method, headers: headers as unknown as HeadersInit, body: data })
      const type = reply.headers.get('content-type') ?? ''
      const body = type.includes('json') ? await reply.json() : await reply.text()
      return { status: reply.status, headers: { 'content-type': type }, data: body }
    },
  }
  // Accepts a call as JSON text or as an object, because Android's bridge interface only carries
  // strings, while the iOS message handler takes objects.
  const answer = async (message: unknown) => {
    const call = typeof message === 'string' ? JSON.parse(message) : message
    const name = `${call.pluginId}.${call.methodName}`
    calls.push(name)
    // Spreading `call` returns the call's own identifiers, by which the bridge finds the waiting
    // callback. `save` tells it to keep that callback for further replies.
    const reply = (data: unknown, save: boolean, error?: unknown) =>
      Object(window).Capacitor.fromNative({ ...call, save, success: !error, data, error })
    // The latest `App` listener gets the back event, whatever event name it was registered for.
    // `save` is true so that the key can be pressed more than once.
    if (name === 'App.addListener') phone.back = () => reply({ canGoBack: true }, true)
    // Without this return, the listener would get a reply at once, as if its event had happened.
    if (call.methodName === 'addListener') return
    try {
      // A method without a handler, such as `App.exitApp`, still succeeds with undefined as its
      // data, and is visible in `calls`.
      reply(await native[name]?.(call.options), false)
    } catch (error) {
      reply(undefined, false, error)
    }
  }
  // The tests change and read these same objects through `window.phone`, so `album.push(...)`
  // affects the next `Media.savePhoto`.
  const phone = { storage, calls, album, back: () => {} }
  const methods: Record<string, string[]> = {
    App: ['getInfo', 'addListener', 'exitApp'],
    AppLauncher: ['openUrl'],
    CapacitorHttp: ['request'],
    Device: ['getInfo'],
    FileTransfer: ['downloadFile', 'addListener', 'removeListener'],
    Filesystem: ['getUri'],
    FileViewer: ['openDocumentFromLocalPath'],
    Media: ['createAlbum', 'getAlbumsPath', 'savePhoto'],
    ScreenOrientation: ['lock'],
    SecureStorage: ['internalGetItem', 'internalSetItem', 'internalRemoveItem', 'setSynchronizeKeychain'],
    SplashScreen: ['hide'],
    StatusBar: ['getInfo', 'show', 'hide', 'addListener'],
    SystemBars: ['setStyle'],
  }
  // The bridge builds its plugin methods from these headers. Those with the type `promise` return
  // a promise that `answer` settles.
  const PluginHeaders = Object.entries(methods).map(([name, names]) => ({
    name,
    // On a phone, these two methods never return anything.
    methods: names.map(name => (name.endsWith('Listener') ? { name } : { name, rtype: 'promise' })),
  }))
  // The bridge recognises the platform by these objects: `webkit.messageHandlers.bridge` means
  // iOS, `androidBridge` means Android. They must exist before the bridge script runs.
  const host = platform === 'ios' ? { webkit: { messageHandlers: { bridge: { postMessage: answer } } } } : {}
  Object.assign(window, host, { phone, Capacitor: { PluginHeaders } })
  if (platform === 'android') Object.assign(window, { androidBridge: { postMessage: answer } })
}

/**
 * The expression is evaluated in the page, and its result must be serializable. If it is a
 * promise, its value is returned.
 */
const onPhone = <T>(page: Page, expression: string) => page.evaluate<T>(`phone.${expression}`)

async function enterOn(platform: 'android' | 'ios', app: App) {
  // The function is sent as source text, so it can't use anything from outside its own body. It
  // runs again on each page load, which empties `storage` and `calls`. The condition keeps
  // embedded pages from getting a phone of their own.
  await app.page.addInitScript(`if (top === window) { (${simulatePhone})('${platform}')\n${bridge} }`)
  await app.signIn()
  await app.chooseProject('南山职业技术学院')
}

test.for(['android', 'ios'] as const)('runs in the %s shell', async (platform, { app }) => {
  const { page, sandbox } = app
  await enterOn(platform, app)

  // Requests go through the shell, and the sign-in is in secure storage, which only this app can read.
  await expect.poll(() => sandbox.calls.map(({ key }) => key)).toContain('userinfo')
  expect(await onPhone(page, 'calls')).toEqual(
    expect.arrayContaining(['CapacitorHttp.request', 'SplashScreen.hide']),
  )
  // The two checks belong together: the token has to be in the phone's storage, and must not also
  // be in the page's `localStorage`.
  expect(JSON.stringify(await onPhone(page, 'storage'))).toContain('accesstoken')
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('accesstoken')

  // Android sends the back key to the app's listener. iOS has no such key, so a finger moves from
  // the left edge, at 5, to 200.
  const goBack = () =>
    platform === 'android'
      ? onPhone(page, 'back()')
      : page.evaluate(() => {
          const finger = (clientX: number) =>
            new Touch({ identifier: 1, target: document.body, clientX, clientY: 300 })
          dispatchEvent(new TouchEvent('touchstart', { touches: [finger(5)] }))
          // A finger that was lifted is no longer in `touches`, so the end position is given in
          // `changedTouches`.
          dispatchEvent(new TouchEvent('touchend', { changedTouches: [finger(200)] }))
        })
  // If a page from another server is open, going back stays within that page first.
  await page.getByRole('button', { name: '生态' }).click()
  const ecology = page.frameLocator('iframe')
  await ecology.getByRole('link', { name: '本月生态报告' }).click()
  await ecology.getByRole('heading', { name: '本月生态报告' }).waitFor()
  await goBack()
  await ecology.getByRole('heading', { name: '绿色校园' }).waitFor()

  await page.getByRole('button', { name: '首页' }).click()
  await page.getByRole('button', { name: '南山职业技术学院' }).click()
  await page.getByRole('heading', { name: '切换项目' }).waitFor()
  // The first step back closes the list of projects. The second, on the home page, leaves the app,
  // which is only checked on Android.
  await goBack()
  await page.getByRole('navigation').waitFor()
  await goBack()
  if (platform === 'android') await expect.poll(() => onPhone(page, 'calls')).toContain('App.exitApp')
})

/**
 * An iPhone keeps the secure storage of an app that was deleted. So if it contains a sign-in, but nothing else is
 * stored, the app was installed again, and the sign-in must not be used.
 */
test.for([
  ['android', '首页'],
  ['ios', '登录'],
] as const)(
  'an update of the %s app keeps the sign-in; if only the sign-in is stored, the app opens “%s”',
  async ([platform, firstButton], { app }) => {
    const { page } = app
    await enterOn(platform, app)
    // A copy is needed because the simulated phone forgets everything when the page loads again.
    const storedData = await onPhone<object>(page, 'storage')
    // Refills the phone on each later load. It uses `phone`, so `simulatePhone` must have run
    // before it in the same load.
    await page.addInitScript(
      `if (top === window) Object.assign(phone.storage, ${JSON.stringify(storedData)})`,
    )
    const startAndExpect = async (name: string) => {
      await app.start()
      await page.getByRole('button', { name, exact: true }).waitFor()
    }
    await startAndExpect('首页')
    // Clears the page's own storage at each load, so only the sign-in in secure storage is left.
    // Frames with an opaque origin report `'null'`, and reading `localStorage` there would throw.
    const clearScript = await page.addInitScript(() => void (origin !== 'null' && localStorage.clear()))
    await startAndExpect(firstButton)
    // From here on, the next start finds what the previous one left in `localStorage`. The secure
    // storage is refilled as before, so that is the only difference.
    await clearScript.dispose()
    // A sign-in after that must be kept, even if nothing else was stored yet.
    await startAndExpect('首页')
  },
)

test('an update can only be postponed if the server allows it, or if it has no safe address', async ({
  app,
}) => {
  const { page, sandbox } = app
  await enterOn('android', app)
  const popup = page.getByRole('dialog', { name: '发现新版本' })
  const postpone = popup.getByRole('button', { name: '暂不升级' })
  const install = popup.getByRole('button', { name: '立即升级' })
  // The simulated phone reports version 2.8.70, so 2.9.0 is offered as an update. The answer has
  // to be queued before the start that asks for it.
  const startWith = async (update: object) => {
    sandbox.next('CheckAppVersion', { data: { versionName: '2.9.0', ...update } })
    await app.start()
    await popup.waitFor()
  }
  const downloadUrl = 'https://update.example/app'
  await startWith({ downloadUrl, forceUpdate: 0 })
  await postpone.click()
  await popup.waitFor({ state: 'hidden' })

  // If the update can't be downloaded, the operator can still use the app.
  for (const invalidUrl of ['http://update.example/app', undefined]) {
    // `forceUpdate` is left out here, as in the mandatory update below. Postponing becomes
    // possible because the address is refused.
    await startWith({ downloadUrl: invalidUrl })
    await install.click()
    await app.toast('下载地址无效')
    await postpone.click()
    await popup.waitFor({ state: 'hidden' })
  }

  await startWith({ downloadUrl })
  // `count` doesn't wait, but `startWith` has already waited for the dialog.
  expect(await postpone.count()).toBe(0)
  await page.route(downloadUrl, route => route.fulfill({ body: 'the new version' }))
  await install.click()
  await page.waitForURL(downloadUrl)
})

test.for([
  ['android', '/media/Brellin运维,data:image/png'],
  ['ios', ',data:image/png'],
] as const)(
  "saves pictures in the album of an %s phone, or says why it can't",
  async ([platform, savedPicture], { app }) => {
    const { page } = app
    await enterOn(platform, app)
    await app.open('/pages/ProjectQRCode/ProjectQRCode')
    const save = async () => {
      await page.getByRole('button', { name: '预览' }).click()
      await page.getByAltText('二维码').waitFor()
      await page.getByRole('button', { name: '保存图片' }).click()
    }
    // One error for each of the first two attempts. The third finds the list empty and succeeds.
    await onPhone(page, "album.push('filesystemError', 'accessDenied')")
    await save()
    await app.toast('保存失败')
    await save()
    await page.getByRole('dialog', { name: '照片权限' }).getByRole('button', { name: '取消' }).click()
    await save()
    await app.toast('保存成功，请在系统相册查看')
    expect(await onPhone(page, 'storage.picture')).toBe(savedPicture)
  },
)

test('saves a document on the phone, and lets another app open it', async ({ app }) => {
  const { page } = app
  await enterOn('android', app)
  await app.open('/pages/PaymentServer/EntryDescription')
  const download = page.getByRole('button', { name: '点击下载' })
  // Only the next response is replaced, so the second tap gets the sandbox's usual address.
  app.sandbox.next('getPromiseletterTemp', { data: 'http://elsewhere.test/letter.pdf' })
  await download.click()
  await app.toast('使用函地址错误')
  await download.click()
  await page.getByRole('dialog').getByText('文件已保存：Documents/Brellin').waitFor()
  await page.getByRole('button', { name: '打开文件' }).click()
  await expect.poll(() => onPhone(page, 'storage.viewed')).toMatch(/^\/DOCUMENTS\/Brellin-\d+\.pdf$/)
  expect(await onPhone(page, 'storage.file')).toMatch(/^file:\/\/\/DOCUMENTS\/Brellin-\d+\.pdf$/)
})

test("opens the provider's app for a payment, and checks the result when the operator comes back", async ({
  app,
}) => {
  const { page, address } = app
  await enterOn('android', app)
  await app.open('/pages/FlowCardRenew/FlowCardRenew')
  await page.getByRole('button', { name: '一键支付' }).click()
  await page.getByRole('button', { name: '立即支付' }).click()
  await page.getByText('无法打开支付宝').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  // The value of `order` is itself a query string, so it is parsed a second time to get the
  // payment's number.
  const order = new URL(await onPhone<string>(page, 'storage.cashier'), address).searchParams.get('order')!
  const number = new URLSearchParams(order).get('out_trade_no')
  await page.request.post(`${address}sandbox/cashier/${number}/2`)
  // The page was never really hidden, so the event that signals the operator's return is sent by
  // hand.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.getByRole('heading', { name: '支付成功' }).waitFor()
})

test('the screen returns to portrait after leaving a landscape page, however soon', async ({ app }) => {
  const { page } = app
  await enterOn('android', app)
  const openBoard = () =>
    app.open('/pages/UnitMonitoring/UnitMonitoringBoard/UnitMonitoringBoard?device_id=1')
  const orientation = expect.poll(() => onPhone(page, 'storage.orientation'))
  /** The number of rotations so far. Each one ends with a call of `StatusBar.getInfo`. */
  const rotationCount = () =>
    onPhone<number>(page, "calls.filter(name => name === 'StatusBar.getInfo').length")
  // Starting the app may already have called `StatusBar.getInfo`, so the rotations are counted
  // from here.
  const before = await rotationCount()
  await openBoard()
  await orientation.toBe('landscape')
  await onPhone(page, 'back()')
  await orientation.toBe('portrait')

  // This time the test goes back as soon as the frame exists, without waiting for landscape.
  // Hiding the status bar takes 300 ms on this phone, so the first rotation can still be under
  // way.
  await openBoard()
  await page.locator('iframe').waitFor({ state: 'attached' })
  await onPhone(page, 'back()')
  await page.locator('iframe').waitFor({ state: 'detached' })
  // Two visits with two rotations each make 4. Waiting for the last one matters, because an
  // earlier look could find portrait before a late change to landscape.
  await expect.poll(rotationCount).toBe(before + 4)
  expect(await onPhone(page, 'storage.orientation')).toBe('portrait')
})

test('a full-screen chart rotates the phone until the chart is closed or the operator is signed out', async ({
  app,
}) => {
  const { page, sandbox } = app
  // Does the same as `enterOn`, except that another operator signs in.
  await page.addInitScript(`if (top === window) { (${simulatePhone})('android')\n${bridge} }`)
  await app.signIn(phones.maintainer)
  await app.chooseProject('南山职业技术学院')
  const orientation = expect.poll(() => onPhone(page, 'storage.orientation'))
  // The locator is resolved anew at each use, so it follows whichever page was opened last.
  const top = page.locator('.open-page').last()
  const openFullScreen = (card: string) =>
    top.locator('.charts-box').filter({ hasText: card }).getByRole('button', { name: '全屏查看' }).click()

  await app.open('/pages/SubAccountDetail/SubAccountDetail')
  await openFullScreen('收入')
  await orientation.toBe('landscape')
  await onPhone(page, 'back()')
  await orientation.toBe('portrait')

  await app.open('/pages/StatisticalAnalysis/StatisticalAnalysis')
  await top.getByRole('tab', { name: '水控机' }).click()
  await top.getByRole('button', { name: '近7天' }).click()
  await openFullScreen('楼栋消费统计')
  await orientation.toBe('landscape')
  // This chart ignores the back key.
  await onPhone(page, 'back()')
  await top.getByRole('button', { name: '退出全屏' }).click()
  await orientation.toBe('portrait')

  await openFullScreen('楼栋消费统计')
  await orientation.toBe('landscape')
  // Two refusals are queued, so a repeated request would be refused like the first.
  for (let i = 0; i < 2; i++) sandbox.next('getfloorconsumestatistics', { error: 'login_timeout' })
  await top.locator('text').filter({ hasText: '1号楼' }).click()
  await page.getByLabel('验证码').waitFor()
  // Nobody closed the chart this time, so the return to portrait has to come from the sign-out.
  await orientation.toBe('portrait')
})
