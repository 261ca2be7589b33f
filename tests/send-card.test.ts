import type { Page } from 'playwright-core'
import { toBuffer, toDataURL } from 'qrcode'
import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { cardEventsOf } from '../sandbox/features/cards'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
const SEND = '/pages/CloudCardSystem/SendCard/SendCard'
const card = (number: number) => `00000000D000000${number}0000`

async function fillIn(page: Page, fields: Record<string, string>) {
  for (const [label, text] of Object.entries(fields))
    await page.getByRole('textbox', { name: label }).fill(text)
}

test('a new resident is created with a card only once, even if a response is lost', async ({ app }) => {
  const { page, sandbox } = app
  const send = () => page.getByRole('button', { name: '发卡', exact: true }).click()
  const photo = page.locator('input[type=file]')
  await app.takeClock()
  await app.enter(PROJECT)
  await app.open(SEND)
  await page.getByRole('group', { name: '用户分组' }).getByText('本科生').waitFor()

  await fillIn(page, { 姓名: '诸葛新', 押金: '20', 充值金额: '50.125' })
  await send()
  await app.toast('请输入云卡编号')
  await fillIn(page, { 云卡编号: card(1) })
  await photo.setInputFiles({ name: 'a.png', mimeType: 'image/png', buffer: await toBuffer('face') })
  sandbox.next('adduserbyartificial', { error: 'error_cloud_card_binded' })
  await send()
  await app.toast('发卡失败云卡已被绑定')
  sandbox.next('adduserbyartificial', { drop: 'done' })
  await send()
  await app.toast(`新用户诸葛新 ${card(1)}：发卡成功，已充值50.125元`)
  expect(await page.getByRole('textbox', { name: '姓名' }).inputValue()).toBe('')
  await page.getByRole('button', { name: '上传头像' }).waitFor()

  // The request is lost on its way to the server, so it can be sent again. This is an older card with a short number.
  await fillIn(page, { 姓名: '诸葛二', 手机号: '16100000002', 云卡编号: 'D0000002' })
  sandbox.next('adduserbyartificial', { drop: true })
  await send()
  await app.waitUntilNotFound()
  await send()
  await app.toast('发卡成功')

  const staff = { name: '诸葛新', phone: '', sex: 0, group_id: expect.any(String), description: '' }
  const first = { staff, cloud_card_id: card(1), money: '50.125', deposit: '20' }
  const withPhoto = { ...first, head_img: expect.stringMatching(/^data:image/) }
  const second = {
    staff: { ...staff, name: '诸葛二', phone: '16100000002' },
    cloud_card_id: 'D0000002',
    money: '',
    deposit: '0',
    head_img: '',
  }
  expect(requestsTo(app, 'adduserbyartificial')).toEqual([withPhoto, withPhoto, second, second])
  const cardHolders = cardEventsOf(app.project(PROJECT)).map(({ resident }) => resident.name)
  expect(cardHolders.filter(name => name.startsWith('诸葛'))).toEqual(['诸葛二', '诸葛新'])

  // Some servers return the short ids of older cards. The app must find the card all the same.
  const residentWithShortId = { id: '3', registration_channels: 3, cloud_card_id: 'D0000003' }
  sandbox.next('getUserWhiteList', {})
  for (let count = 0; count < 10; count++)
    sandbox.next('getUserWhiteList', { data: { rows: [residentWithShortId] } })
  sandbox.next('adduserbyartificial', { drop: 'done' })
  await fillIn(page, { 姓名: '诸葛三', 云卡编号: card(3) })
  await send()
  await app.toast(`新用户诸葛三 ${card(3)}：发卡成功`)
})

test('leaving the page while the groups are loading cancels creating the resident', async ({ app }) => {
  const { page, sandbox } = app
  const { until, release } = holdResponse()
  sandbox.next('listgroup', { until })
  await app.enter(PROJECT)
  await app.open(SEND)
  await fillIn(page, { 姓名: '诸葛四', 云卡编号: card(4), 充值金额: '50' })
  await page.getByRole('button', { name: '发卡', exact: true }).click()
  await page.getByText('加载中...').waitFor()
  await page.goBack()
  await page.getByText('设备总览').waitFor()
  release()
  await app.toast('已取消，没有提交')
  expect(requestsTo(app, 'adduserbyartificial')).toEqual([])
})

/** Gives the page a simulated camera. Returns a function that shows it the QR code of a text. */
async function simulateCamera(page: Page) {
  await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
    const picture = new Image()
    Object.assign(window, { picture })
    setInterval(() => {
      const surface = canvas.getContext('2d')!
      surface.fillStyle = 'white'
      surface.fillRect(0, 0, 640, 480)
      surface.drawImage(picture, 170, 90, 300, 300)
    }, 50)
    MediaDevices.prototype.getUserMedia = async () => canvas.captureStream(20)
  })
  return async (text: string) => page.evaluate(`picture.src = '${await toDataURL(text)}'`)
}

test('in a batch, each card is issued when it is scanned, and only once', async ({ app }) => {
  const { page, sandbox } = app
  const start = () => page.getByRole('button', { name: '开始发卡' }).click()
  const waitForIssued = (count: number) => page.getByText(`已发卡张数：${count}`).waitFor()
  const question = page.getByRole('dialog').filter({ hasText: '还剩3张卡未发完' })
  await app.enter(PROJECT)
  const showCode = await simulateCamera(page)
  await app.open(SEND)
  await page.getByRole('tab', { name: '批量发卡' }).click()
  await fillIn(page, { 发卡张数: '5', 用户名前缀: '新生', 充值金额: '50' })
  await page.getByRole('button', { name: '保存参数' }).click()
  await app.toast('请选择用户分组')
  await page.getByRole('group', { name: '用户分组' }).getByRole('button').click()
  await page.getByRole('dialog').getByText('研究生').click()
  await start()
  await app.toast('请先保存发卡参数')
  await page.getByRole('button', { name: '保存参数' }).click()
  await start()

  await showCode(card(1))
  await waitForIssued(1)
  await showCode('https://pay.example/12345678901234567890')
  await app.toast('二维码识别失败，请重新扫描')
  // The card is issued, but the response is lost. The app finds out by looking up the resident who has the card.
  sandbox.next('adduserbyartificial', { drop: 'done' })
  await showCode(card(2))
  await waitForIssued(2)
  // The card stays in front of the camera, and must not be issued again. The back key opens the same dialog as the
  // button.
  await page.waitForTimeout(1500)
  await page.goBack()
  await question.getByRole('button', { name: '取消' }).click()
  await page.getByRole('button', { name: '结束发卡' }).click()
  await question.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '重新设置' }).click()
  await app.toast('预设发卡数量还未发完，请继续发卡')

  await start()
  // A rejected card is tried again as long as it is in front of the camera.
  sandbox.next('adduserbyartificial', { error: 'server_error' })
  await showCode(card(3))
  await app.toast('发卡失败')
  await waitForIssued(3)
  // The operator isn't permitted to look up this card, so the app asks. Nothing is scanned meanwhile. If the operator
  // doesn't want to send it again, the card counts as issued.
  sandbox.next('getUserWhiteList', { error: 'error_permission_denied' })
  sandbox.next('adduserbyartificial', { drop: 'done' })
  await showCode(card(4))
  const repeatQuestion = page.getByRole('dialog').filter({ hasText: '可能已完成。' })
  await repeatQuestion.waitFor()
  await showCode(card(5))
  await page.waitForTimeout(1000)
  expect(requestsTo(app, 'adduserbyartificial')).toHaveLength(5)
  // The operator can't leave before the response arrives.
  const { until, release } = holdResponse()
  sandbox.next('adduserbyartificial', { until })
  await repeatQuestion.getByRole('button', { name: '取消' }).click()
  await expect.poll(() => requestsTo(app, 'adduserbyartificial').length).toBe(6)
  await page.goBack()
  await app.toast('正在处理，请稍候')
  release()
  await app.toast('已发5张卡，请重新配置发卡参数')
  await page.getByRole('button', { name: '重新设置' }).click()
  const expectedRequests = [1, 2, 3, 3, 4, 5].map(number => ({
    staff: { name: `新生_${number - 1}`, group_id: expect.any(String) },
    cloud_card_id: card(number),
    money: '50',
    deposit: '0',
  }))
  expect(requestsTo(app, 'adduserbyartificial')).toEqual(expectedRequests)
})
