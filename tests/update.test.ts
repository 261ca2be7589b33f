/*
 * Drives the app against a sandbox server and checks how it offers a new version, either by itself
 * on the home page or on request from the page opened in the last test. Each test queues its
 * replies for CheckAppVersion with sandbox.next before the step that triggers the check, because
 * the next request uses them up.
 */
import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { version } from '../package.json'
import { test } from './app'

const update = {
  versionName: '2.9.0',
  versionInfo: '扫码更快\n修复问题',
  downloadUrl: 'https://update.example/app',
}

test('in a browser, even a forced update can be postponed, and is installed by a reload', async ({ app }) => {
  const { page, sandbox } = app
  const popup = page.getByRole('dialog', { name: '发现新版本' })
  sandbox.next('CheckAppVersion', { data: update })
  await app.enter('南山职业技术学院')
  await popup.waitFor()
  expect(await popup.getByRole('listitem').allInnerTexts()).toEqual(['- 扫码更快', '- 修复问题'])
  await popup.getByRole('button', { name: '暂不升级' }).click()
  await popup.waitFor({ state: 'hidden' })

  sandbox.next('CheckAppVersion', { data: update })
  await page.reload()
  // The wait starts before the click, or a fast reload could finish unnoticed.
  const reload = page.waitForEvent('load')
  await popup.getByRole('button', { name: '立即升级' }).click()
  await reload
  await page.getByText('设备总览').waitFor()
})

test('an update that is found while the home page is covered is offered on return', async ({ app }) => {
  const { page, sandbox } = app
  const { until, release } = holdResponse()
  sandbox.next('CheckAppVersion', { data: update, until })
  await app.enter('南山职业技术学院')
  await page.getByRole('button', { name: '我的' }).click()
  const response = page.waitForResponse(/check_version/)
  release()
  await response
  // The app gets time to handle the response while the home page is still covered. Otherwise it
  // might be handled after the return, which is the ordinary case.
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
  const checkButton = page.getByRole('button', { name: '检查更新' })
  sandbox.next('CheckAppVersion', { status: 502, body: '' })
  await checkButton.click()
  await app.toast('服务器开小差了!')
  sandbox.next('CheckAppVersion', { data: { ...update, forceUpdate: 0 } })
  await checkButton.click()
  await page.getByRole('button', { name: '暂不升级' }).click()
  // Playwright waits until the button can receive the click, so this fails if the popup still
  // blocks it after postponing.
  await checkButton.click()
})
