// How the app loads its files on demand: on a bad network, and after a new release.
import { expect } from 'vitest'
import { test } from './app'

test('files that failed to load are loaded again at the next tap, also in Firefox', async ({ app }) => {
  const { page } = app
  // If importing a script has failed, Firefox never requests it again.
  await page.addInitScript(() => Object.defineProperty(navigator, 'userAgent', { value: 'Firefox' }))
  const [requestedUrls, failedScripts] = [new Set<string>(), new Set<string>()]
  await page.route(/assets\/(?!index)/, route => {
    const request = route.request()
    const url = request.url()
    // A URL gets through only if it was requested before and hasn't failed as a script. A file
    // whose first request was of another type fails once and can then be imported. If its first
    // request is a script, the URL stays blocked for the whole test.
    const isAborted = !requestedUrls.has(url) || failedScripts.has(url)
    requestedUrls.add(url)
    if (isAborted && request.resourceType() === 'script') failedScripts.add(url)
    return isAborted ? route.abort() : route.continue()
  })

  // Signing in can't finish until the connection is retried, because the first requests for files
  // are aborted. So both have to run at the same time.
  await Promise.all([app.enter('南山职业技术学院'), page.getByRole('button', { name: '重新连接' }).click()])
  // Waiting for the file to be requested, and so to fail once in the background, makes the tap
  // below a later attempt.
  await expect.poll(() => [...requestedUrls].join()).toContain('/UserAdmin-')
  await page.getByRole('button', { name: '用户列表' }).click()
  await page.getByRole('heading', { name: '用户列表' }).waitFor()
  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')
  await app.toast('网络错误')
  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')
  await page.getByLabel('姓名').fill('王')
  await page.getByRole('button', { name: '查询' }).click()
  await page.getByRole('radio').first().waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  const dialog = page.getByRole('dialog', { name: '选择金额' })
  await dialog.getByLabel('输入金额').fill('10')
  await dialog.getByRole('button', { name: '充值' }).click()
  await app.toast('充值成功')
})

test('after a new release, the app restarts at the page that the operator opens', async ({ app }) => {
  const { page } = app
  // The files of the previous release don't exist any more. When the app restarts, it gets the new ones.
  let isOld = true
  await page.route(/assets\/(UserAdmin|ProjectQRCode)-/, route =>
    isOld ? route.fulfill({ status: 404 }) : route.continue(),
  )
  await app.enter('南山职业技术学院')
  // Added after the sign-in, so that only a later restart counts. A restart is a navigation, which
  // switches to the new files.
  page.on('request', request => request.isNavigationRequest() && (isOld = false))
  await page.getByRole('button', { name: '用户列表' }).click()
  await page.getByRole('heading', { name: '用户列表' }).waitFor()
  expect(isOld).toBe(false)

  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')
  await page.getByLabel('姓名').fill('王')
  // The files disappear again while text is typed, and now the app has to ask. Cancelling keeps
  // the page and its text, accepting restarts the app at the requested page.
  isOld = true
  const openNext = () => app.open('/pages/ProjectQRCode/ProjectQRCode?id=7')
  const answer = (text: string) => page.getByRole('dialog').getByRole('button', { name: text }).click()
  await openNext()
  await answer('取消')
  await page.getByRole('heading', { name: '充值', exact: true }).waitFor()
  expect(await page.getByLabel('姓名').inputValue()).toBe('王')
  await openNext()
  await answer('确定')
  await page.getByRole('heading', { name: '项目信息' }).waitFor()
  expect(isOld).toBe(false)
  await page.goBack()
  await page.getByRole('heading', { name: '充值', exact: true }).waitFor()
})

test("a stored copy of the dashboard's HTML isn't used, because a new release has removed its scripts", async ({
  app,
}) => {
  const { page } = app
  await app.enter('南山职业技术学院')
  const requestedUrls: string[] = []
  page.on('request', request => {
    if (request.url().includes('brellin_manage_pages/index.html')) requestedUrls.push(request.url())
  })
  for (const openCount of [1, 2]) {
    await app.open('/pages/WebView/WebView?page=/test')
    await page.frameLocator('iframe').getByRole('button', { name: '发送请求' }).waitFor()
    // Each opening must use a URL that wasn't requested before, because a cached copy can only
    // answer the same one. The set has size 1 after the first opening and 2 after the second.
    expect(new Set(requestedUrls).size).toBe(openCount)
    await page.goBack()
    // The old frame must be gone, or the next round could find its button and not wait for the new
    // one.
    await page.locator('iframe').waitFor({ state: 'detached' })
  }
})

test("if the code of a page fails, the app doesn't restart, because that would only lose typed text", async ({
  app,
}) => {
  const { page } = app
  // The file arrives but throws when it runs, unlike the 404 above, where a restart brings files
  // that exist.
  await page.route(/assets\/ProjectQRCode-.*js/, route =>
    route.fulfill({ contentType: 'text/javascript', body: 'throw new Error()' }),
  )
  await app.enter('南山职业技术学院')
  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')
  await page.getByLabel('姓名').fill('王')
  await app.open('/pages/ProjectQRCode/ProjectQRCode?id=7')
  await app.toast('网络错误')
  expect(await page.getByLabel('姓名').inputValue()).toBe('王')
})
