// The files of the app that come when they are needed, on a bad network and after a new release.
import { expect } from 'vitest'
import { test } from './app'

test('what a gap in the network has held up comes with the next tap, also in Firefox', async ({ app }) => {
  const { page } = app
  // There, a script that an import didn't get is never asked for again.
  await page.addInitScript(() => Object.defineProperty(navigator, 'userAgent', { value: 'Firefox' }))
  const [asked, givenUp] = [new Set<string>(), new Set<string>()]
  await page.route(/assets\/(?!index)/, route => {
    const request = route.request()
    const url = request.url()
    const isLost = !asked.has(url) || givenUp.has(url)
    asked.add(url)
    if (isLost && request.resourceType() === 'script') givenUp.add(url)
    return isLost ? route.abort() : route.continue()
  })

  await Promise.all([app.enter('南山职业技术学院'), page.getByRole('button', { name: '重新连接' }).click()])
  await expect.poll(() => [...asked].join()).toContain('/UserAdmin-')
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

test('after a new release, the app starts anew at the page that was tapped', async ({ app }) => {
  const { page } = app
  // The files of the old one are gone. A start brings the new one.
  let isOld = true
  await page.route(/assets\/(UserAdmin|ProjectQRCode)-/, route =>
    isOld ? route.fulfill({ status: 404 }) : route.continue(),
  )
  await app.enter('南山职业技术学院')
  page.on('request', request => request.isNavigationRequest() && (isOld = false))
  await page.getByRole('button', { name: '用户列表' }).click()
  await page.getByRole('heading', { name: '用户列表' }).waitFor()
  expect(isOld).toBe(false)

  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')
  await page.getByLabel('姓名').fill('王')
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

test('a page that fails by itself costs nothing that was typed: no new start would mend it', async ({
  app,
}) => {
  const { page } = app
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
