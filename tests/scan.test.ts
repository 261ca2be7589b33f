/*
 * Tests scanning with a real browser whose camera plays a file. `showCode` draws a QR code into
 * that file, `scan` then taps the scan button, and the app reads the code as if it were held
 * before the phone. Each test prepares the sandbox's next responses first, because a scan can lead
 * to requests at once. The file and the browser are shared by the tests of a worker, so a code
 * stays in view until the next one is written.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser } from 'playwright-core'
import QRCode from 'qrcode'
import { expect } from 'vitest'
import { launchBrowser } from '../scripts/browser.mjs'
import { holdResponse } from '../sandbox/faults'
import { requestsTo, test as base, type App } from './app'

/**
 * Created while the module loads, because the browser needs the path of the film among its
 * arguments. The film itself is written later.
 */
const folder = mkdtempSync(join(tmpdir(), 'camera-'))
const videoFile = join(folder, 'film.y4m')

// A browser whose camera shows the file `videoFile`.
const test = base.extend<{ browser: Browser }>({
  browser: [
    async ({}, use) => {
      const camera = ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream']
      const args = [...camera, `--use-file-for-fake-video-capture=${videoFile}`]
      const browser = await launchBrowser(args)
      // What follows runs after the worker's last test. The browser closes first, so that it no
      // longer uses the film when the folder is deleted.
      await use(browser)
      await browser.close()
      rmSync(folder, { recursive: true })
    },
    { scope: 'worker' },
  ],
})

/** Shows the QR code of a text to the camera, as a single grey frame. */
function showCode(text: string) {
  const { modules } = QRCode.create(text)
  const [width, height, scale] = [640, 480, 6]
  // One byte of brightness per pixel, followed by two colour planes of a quarter of that size: 640
  // × 480 × 1.5 = 460800 bytes. The loop below overwrites the first 307200, and the colour planes
  // keep 128, which means no colour.
  const grey = Buffer.alloc((width * height * 3) / 2, 128)
  // A code of 25 modules is 150 pixels wide, which gives left = 245 and top = 165.
  const left = (width - modules.size * scale) / 2
  const top = (height - modules.size * scale) / 2
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      // With left = 245, pixel 250 falls into column 0 and pixel 244 into column -1. Rounding
      // towards zero would put pixel 244 into column 0 as well and widen the code.
      const [row, column] = [Math.floor((y - top) / scale), Math.floor((x - left) / scale)]
      const isInside = Math.min(row, column) >= 0 && Math.max(row, column) < modules.size
      grey[y * width + x] = isInside && modules.get(row, column) ? 30 : 220
    }
  }
  writeFileSync(
    videoFile,
    Buffer.concat([Buffer.from(`YUV4MPEG2 W${width} H${height} F30:1\nFRAME\n`), grey]),
  )
}

async function scan({ page }: App, text: string) {
  // The film is replaced before the tap, so that the camera starts with the new code.
  showCode(text)
  await page.getByRole('button', { name: '扫码' }).click()
}

const PROJECT = '南山职业技术学院'
/**
 * A new uuid for each call keeps the codes of different scans apart.
 */
const webPage = (query = '') => `https://admin.example/scan?uuid=${crypto.randomUUID()}${query}`

test('scanning a device opens its page and releases the camera', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  sandbox.next('getdevicebyid', { data: { device_id: 1023 } })
  // Keeps the camera's stream in a global variable of the page, so that the test can look at it
  // after the scanner has closed. This has to be in place before the scan asks for the camera.
  await page.evaluate(() => {
    const open = MediaDevices.prototype.getUserMedia
    MediaDevices.prototype.getUserMedia = async function (constraints) {
      const stream = await open.call(this, constraints)
      return Object.assign(window, { cameraStream: stream }).cameraStream
    }
  })
  await scan(app, 'https://device.example/#1023')
  await page.getByRole('heading', { name: '设备详情' }).waitFor()
  expect(page.url()).toMatch(/\?id=1023$/)
  // A stream stays active until its last track has stopped.
  expect(await page.evaluate('cameraStream.active')).toBe(false)
})

test('scanning the code of a web page signs it in after a confirmation', async ({ app }) => {
  const { page, sandbox } = app
  const code = webPage()
  const confirm = page.getByRole('button', { name: '确认扫描' })
  await app.enter(PROJECT)
  await scan(app, code)
  await page.getByText('网页管理系统登录确认').waitFor()
  // The code may come from anybody, so the page says what confirming it means.
  await page.getByText('以您的身份登录').waitFor()
  expect(page.url()).not.toContain('uuid')
  // The second tap must not confirm again: the calls below contain a single 'confirmqrlogin'.
  await confirm.dblclick()
  await app.toast('登录成功')
  const signInCalls = sandbox.calls.filter(({ fields }) => fields.code === code)
  expect(signInCalls.map(({ key }) => key)).toEqual(['scanned', 'confirmqrlogin'])

  // A code only works once. Without a code, the page for confirming closes.
  await scan(app, code)
  await app.toast('二维码已失效')
  await scan(app, 'WIFI:S:campus;;')
  await app.toast('二维码识别失败,请重新扫描~')
  await app.open('/views/Home/ScanConfirm/ScanConfirm')
  await page.waitForURL(/Home\/Home/)

  sandbox.next('authConfirmqrlogin', { error: 'error_user_frozen' })
  await scan(app, webPage('&action=admin_auth&ticket=T%2B1'))
  await page.getByText('网页管理系统鉴权确认').waitFor()
  await confirm.click()
  await app.toast('用户已被冻结')
  // The ticket is decoded exactly once: T%2B1 becomes T+1. Decoding it again as a query would turn
  // the plus into a space.
  expect(requestsTo(app, 'authConfirmqrlogin')).toMatchObject([{ ticket: 'T+1' }])
  await page.getByRole('navigation').waitFor()

  // A late response must not open the question above another page, where the operator might confirm it by mistake.
  const { until, release } = holdResponse()
  sandbox.next('scanned', { until })
  const scans = requestsTo(app, 'scanned').length
  await scan(app, webPage())
  // The request has to be under way before the page changes, or there would be no late response to
  // test.
  await expect.poll(() => requestsTo(app, 'scanned').length).toBe(scans + 1)
  await app.open('/pages/DeviceAdmin/DeviceGroup/DeviceGroup')
  const heading = page.getByRole('heading', { name: '设备分组' })
  await heading.waitFor()
  release()
  await page.getByRole('status').waitFor({ state: 'hidden' })
  // Nothing signals that a page did not open, so a wrong one gets some time to appear.
  await page.waitForTimeout(300)
  expect(await heading.isVisible()).toBe(true)
})

test('without access to the camera, a code can be selected from the album', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  sandbox.next('getdevicebyid', { data: { device_id: 7 } })
  // Replaces the simulated camera with a refusal, so the text 'unseen' is never read from the
  // film.
  await page.evaluate(() => {
    MediaDevices.prototype.getUserMedia = () => Promise.reject(new DOMException('', 'NotAllowedError'))
  })
  const choosePicture = (name: string, buffer: Buffer) =>
    page.getByLabel('相册').setInputFiles({ name, buffer, mimeType: 'image/png' })
  await scan(app, 'unseen')
  await page.getByText('没有相机权限').waitFor()
  await page.getByRole('button', { name: '返回' }).click()
  await scan(app, 'unseen')
  // These bytes are no picture, whatever the type says, so decoding fails before any code is
  // looked for.
  await choosePicture('torn.png', Buffer.from('torn'))
  await app.toast('二维码识别失败!')
  await scan(app, 'unseen')
  await choosePicture('code.png', await QRCode.toBuffer('https://device.example/?d=7'))
  await page.getByRole('heading', { name: '设备详情' }).waitFor()
})
