/*
 * Opens the project page as different operators and checks what it offers them. One test saves the
 * QR code as a picture and decodes the downloaded file, the other looks at both the visible text
 * and the recorded requests. The barcode reader is set up while the module loads, before a test
 * needs it.
 */
import { readFileSync } from 'node:fs'
import { expect } from 'vitest'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import { phones } from '../sandbox/data'
import { test, type App } from './app'

const PROJECT_PAGE = '/pages/ProjectQRCode/ProjectQRCode'

const wasmBinary = readFileSync('node_modules/zxing-wasm/dist/reader/zxing_reader.wasm').buffer
prepareZXingModule({ overrides: { wasmBinary } })

async function openProject(app: App, name: string, phone?: string) {
  await app.enter(name, phone)
  await app.open(PROJECT_PAGE)
  await app.page.getByText('项目创建日期').waitFor()
}

test("the saved picture of a project's QR code can be scanned", async ({ app }) => {
  const { page } = app
  await openProject(app, '滨江大学城东区学生公寓')
  await page.getByRole('button', { name: /^400\d{7}/ }).waitFor()
  await page.getByRole('button', { name: '预览' }).click()
  await page.getByAltText('二维码').waitFor()
  // The wait for the download starts before the click, so the event can't be missed.
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('button', { name: '保存图片' }).click(),
  ])
  await app.toast('保存成功，请在系统相册查看')
  const codes = await readBarcodes(readFileSync(await download.path()))
  expect(codes.map(({ text }) => text)).toEqual([expect.stringContaining('project=20240101')])
})

test('the project page only shows and loads what the operator has permission for', async ({ app }) => {
  const { page, sandbox } = app
  await openProject(app, '南山职业技术学院', phones.inspector)
  // count() doesn't wait, so the page must show its content before an absence means anything.
  await page.getByText('清源校园服务有限公司').waitFor()
  expect(await page.getByText('管理员信息').count()).toBe(0)
  expect(sandbox.calls.map(({ key }) => key)).not.toContain('getCoutomerServiceList')
})
