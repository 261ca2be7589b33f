import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { version } from '../package.json'
import { requestsTo, test } from './app'

const news = {
  versionName: '2.9.0',
  versionInfo: '扫码更快\n修复问题',
  downloadUrl: 'https://update.example/app',
}

test('an update can only be postponed if the server allows it, or if downloading fails', async ({ app }) => {
  const { page, sandbox } = app
  const popup = page.getByRole('dialog', { name: '发现新版本' })
  const later = popup.getByRole('button', { name: '暂不升级' })
  sandbox.next('CheckAppVersion', { data: { ...news, forceUpdate: 0 } })
  await app.enter('南山职业技术学院')
  await popup.waitFor()
  expect(await popup.getByRole('listitem').allInnerTexts()).toEqual(['- 扫码更快', '- 修复问题'])
  await later.click()
  await page.getByRole('navigation').waitFor()
  // Wait until the operator's record has loaded. Without it, the next start would lead to the list of projects.
  await expect.poll(() => requestsTo(app, 'getAdminList').length).toBe(1)

  sandbox.next('CheckAppVersion', { data: news })
  await page.reload()
  await page.context().route('https://update.example/**', route => route.fulfill({ body: 'the new version' }))
  const opened = page.waitForEvent('popup')
  await popup.getByRole('button', { name: '立即升级' }).click()
  expect((await opened).url()).toContain('update.example')
  expect(await later.count()).toBe(0)

  // If the update can't be downloaded, the operator can still use the app.
  for (const downloadUrl of ['http://update.example/app', undefined]) {
    sandbox.next('CheckAppVersion', { data: { ...news, downloadUrl } })
    await page.reload()
    await popup.getByRole('button', { name: '立即升级' }).click()
    await app.toast('下载地址无效')
    await later.click()
    await popup.waitFor({ state: 'hidden' })
  }
})

test('an update that is found while the home page is covered is offered on return', async ({ app }) => {
  const { page, sandbox } = app
  const { until, release } = holdResponse()
  sandbox.next('CheckAppVersion', { data: news, until })
  await app.enter('南山职业技术学院')
  await page.getByRole('button', { name: '我的' }).click()
  const found = page.waitForResponse(/check_version/)
  release()
  await found
  await page.waitForTimeout(300)
  await page.getByRole('button', { name: '首页' }).click()
  await page.getByRole('dialog', { name: '发现新版本' }).waitFor()
})

test('checking for updates by hand shows the reason if it fails', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  // Start without the home page, which checks for updates by itself.
  await app.start('/views/Setting/childCpn/AboutUs')
  await page.getByText(`版本号：${version}`).waitFor()
  const look = page.getByRole('button', { name: '检查更新' })
  sandbox.next('CheckAppVersion', { status: 502, body: '' })
  await look.click()
  await app.toast('服务器开小差了!')
  sandbox.next('CheckAppVersion', { data: { ...news, forceUpdate: 0 } })
  await look.click()
  await page.getByRole('button', { name: '暂不升级' }).click()
  await look.click()
})
