/*
 * Exercises refunding an order and force-starting its device while responses fail, arrive late or
 * get lost, and checks how often a change is really sent. sandbox.next sets the fate of the next
 * response of one endpoint, so it has to be called before the action that requests it, and after
 * earlier requests to that endpoint. requestsTo then counts the changes that were sent, whatever
 * the toasts say. The orders are picked once from separate sample data, and a running app knows
 * them by their id.
 */
import { expect } from 'vitest'
import { createProjects, operatorOf, phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { entriesOf } from '../sandbox/features/books'
import { devicesOf } from '../sandbox/features/devices'
import { refundOrder } from '../sandbox/features/orders'
import { unusualOrdersOf } from '../sandbox/features/unusual-orders'
import { daysAgo } from '../sandbox/seed'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'
const project = createProjects().find(({ projectname }) => projectname === PROJECT)!
const orders = [...entriesOf(project, 'order', { start: daysAgo(6), end: daysAgo(2) })].filter(
  ({ status, money, channel }) => status === 'finished' && money > 1 && !channel,
)
const laundryOrder = orders.find(
  ({ device }) => device.device_type === 3 && device.consume_status === 1 && !device.status,
)!
const showerOrder = orders.find(({ device }) => device.device_type === 0)!
const addressOf = ({ id }: typeof laundryOrder) =>
  `/pages/ConsumPandect/ConsumPandectDetail/ConsumPandectDetail?id=${id}`

test('an order is only refunded once despite a lost response, and each page acts on its own order', async ({
  app,
}) => {
  const { page, sandbox } = app
  const top = page.locator('.open-page').last()
  const button = (name: string) => top.getByRole('button', { name, exact: true })
  const dialog = page.getByRole('dialog', { name: '消费退款' })
  const amount = dialog.getByLabel('退款金额')
  await app.enter(PROJECT)

  await app.open(addressOf(laundryOrder))
  await top.getByText(`订单号：${laundryOrder.id}`).waitFor()
  // Another order is opened above the first one, and can't load. Nothing of the first order may be shown there.
  sandbox.next('getconsumerecordbyid', { error: 'error_order_id' })
  await app.open(addressOf(showerOrder))
  await top.getByText('订单号错误').waitFor()
  expect(await button('消费退款').count()).toBe(0)
  await button('重新加载').click()

  await button('消费退款').click()
  await dialog.getByText(showerOrder.resident.name).waitFor()
  expect(await amount.inputValue()).toBe(showerOrder.money.toFixed(2))
  const confirm = () => dialog.getByRole('button', { name: '确认' }).click()
  await confirm()
  await app.toast('请填写备注~')
  await dialog.getByLabel('备注').fill('水一直是冷的')
  // One value is just below the minimum and one just above the maximum: for an order of 2.30, the
  // second is 2.31.
  for (const [text, message] of [
    ['0.009', '退款金额最小为0.01~'],
    [(showerOrder.money + 0.01).toFixed(2), '退款金额不能大于消费金额~'],
  ]) {
    await amount.fill(text)
    await confirm()
    await app.toast(message)
  }
  await amount.fill('0.5')
  // Without a connection, nothing is sent, and the form keeps what was typed. Then the order is refunded, but the
  // response is lost.
  sandbox.next('getconsumerecordbyid', { drop: true })
  // Confirming loads the order again before returncash is sent, so dropping that first request
  // stops everything with the refund still unsent.
  await confirm()
  await app.toast('网络错误,请检查网络，没有提交')
  sandbox.next('returncash', { drop: 'done' })
  // The double tap must count once. The success toast can't come from the lost response, nor from
  // a repeated refund, as a single request is all that the test accepts below.
  await dialog.getByRole('button', { name: '确认' }).dblclick()
  await app.toast('退款成功')
  await dialog.waitFor({ state: 'hidden' })
  await top.getByText('已退单').waitFor()
  await top.getByText('水一直是冷的').waitFor()
  expect(await button('消费退款').count()).toBe(0)
  expect(requestsTo(app, 'returncash')).toEqual([
    {
      order_id: showerOrder.id,
      device_Id: `${showerOrder.device.device_id}`,
      create_at: showerOrder.create_at,
      create_by: expect.any(String),
      user_name: '陈晓岚',
      refund_money: '0.5',
      refund_desc: '水一直是冷的',
      refund_type: 'balance',
      device_type: '0',
    },
  ])

  // The page below still shows the first order. After its refund, it offers no operations until it has reloaded.
  await page.goBack()
  await top.getByText(`订单号：${laundryOrder.id}`).waitFor()
  await button('消费退款').click()
  await dialog.getByText('退单').click()
  await page.getByRole('dialog', { name: '退款方式' }).getByText('退券').click()
  await dialog.getByLabel('备注').fill('门没锁上')
  const delayedRefund = holdResponse()
  sandbox.next('returncash', { until: delayedRefund.until })
  await confirm()
  // The refund request must be out before the 502 is set up. Otherwise the failure would hit the
  // check of the order that precedes the refund, and not the reload that follows it.
  await expect.poll(() => requestsTo(app, 'returncash').length).toBe(2)
  sandbox.next('getconsumerecordbyid', { status: 502, body: '' })
  // The operator closes the dialog before the response arrives, and opens it again.
  await page.goBack()
  await dialog.waitFor({ state: 'hidden' })
  // A normal Playwright click waits while something covers the button, such as the loading
  // indicator. The dispatched event gets through at once, while the refund is still pending.
  await button('消费退款').dispatchEvent('click')
  await dialog.waitFor()
  delayedRefund.release()
  await app.toast('退款成功')
  await dialog.waitFor({ state: 'hidden' })
  await top.getByText('已退单').waitFor()
  // The refund is known from its own response, but the reload got the 502. Until a reload
  // succeeds, the page shows the order as refunded and doesn't offer the start button.
  await button('数据未更新，点击重试').waitFor()
  expect(await button('强启').count()).toBe(0)
  await button('数据未更新，点击重试').click()
  expect(requestsTo(app, 'returncash')[1]).toMatchObject({ order_id: laundryOrder.id, refund_type: 'coupon' })

  const start = async () => {
    await button('强启').click()
    await page
      .getByRole('dialog')
      .filter({ hasText: `${laundryOrder.device.device_id}` })
      .getByText('确定要强启')
      .waitFor()
    await page.getByRole('button', { name: '确定' }).click()
  }
  // The start is carried out, but its response is lost. The second start is refused without
  // another request, which is why the list below holds a single entry.
  sandbox.next('consumeforcestart', { drop: 'done' })
  await start()
  await app.toast('启动成功')
  await start()
  await app.toast('设备繁忙,请更换设备或稍后再试')
  expect(requestsTo(app, 'consumeforcestart')).toEqual([{ order_id: laundryOrder.id }])

  const emptyLists = { remarks: '[]', deduct_record: '' }
  const missingAmounts = {
    consume_money: null,
    deduct_from_balance: null,
    consume_value: null,
    ...emptyLists,
  }
  // The response is made up here, so order 7 needn't exist in the sandbox. Missing amounts have to
  // appear as "无", and lists without entries must not show their sections.
  sandbox.next('getconsumerecordbyid', { data: { order_id: '7', status: 'created', ...missingAmounts } })
  await app.open(addressOf({ ...laundryOrder, id: '7' }))
  await top.getByText('消费金额:无').waitFor()
  expect(await top.getByText(/扣款记录|订单备注/).count()).toBe(0)

  // An order that was partly paid with a coupon can't be refunded in part.
  const couponPayment = { consume_money: 2, deduct_record: [{ channel: 2, desc: '抵扣', money: 1 }] }
  sandbox.next('getconsumerecordbyid', { data: { order_id: '8', status: 'finished', ...couponPayment } })
  await app.open(addressOf({ ...laundryOrder, id: '8' }))
  await button('消费退款').click()
  // Returning 1 of 2 yuan is a partial refund and therefore rejected. No remark is typed, yet the
  // toast is about the coupon, so this check comes before the one for the remark.
  await amount.fill('1')
  await confirm()
  await app.toast('包含抵扣券的订单只支持全额退款~')
})

test('an order that a colleague has refunded since the page was opened is not refunded again', async ({
  app,
}) => {
  const { page } = app
  const project = app.project(PROJECT)
  // Read from app.project, so that the refund below is made in the data behind the running app,
  // and not in the separate copy at the top.
  const currentOrders = [...entriesOf(project, 'order', { start: daysAgo(6), end: daysAgo(2) })]
  const [first, second] = unusualOrdersOf(project)
  const unusualOrderPath = '/pages/ConsumeUnusualOrder/UnusualOrderDetail/UnusualOrderDetail?id='
  await app.enter(PROJECT)
  for (const [order, path, ...taps] of [
    [currentOrders.find(({ id }) => id === showerOrder.id)!, addressOf(showerOrder), '消费退款'],
    [first, unusualOrderPath + first.id, '操作订单', '消费退单'],
    [second, unusualOrderPath + second.id, '操作订单', '补偿券'],
  ] as const) {
    await app.start(path)
    for (const name of taps) await page.getByRole('button', { name, exact: true }).click()
    const remark = page.getByLabel('备注')
    await remark.fill('水一直是冷的')
    // The colleague's refund comes after the form was opened and filled in, so the page still
    // holds the old state. Only a fresh look at the order on confirming can reveal it, and
    // returncash must not be sent at all.
    refundOrder({ project, operator: operatorOf(phones.accountant) }, order, order.money, 0)
    await page.getByRole('button', { name: '确认' }).click()
    await app.toast('该订单已退款~')
    await remark.waitFor({ state: 'hidden' })
    await page.getByText('已退单').waitFor()
  }
  expect(requestsTo(app, 'returncash')).toEqual([])
})

/** Taps a button in the dialog that contains this text. */
const answer = ({ page }: App, text: string, name = '确定') =>
  page.getByRole('dialog').filter({ hasText: text }).getByRole('button', { name }).click()
const confirm = (app: App) => answer(app, '确定要强启此设备吗?')
async function start(app: App) {
  await app.page.getByRole('button', { name: '强启' }).click()
  await confirm(app)
}

test('a device is only started once, even if the operator switches projects before the response', async ({
  app,
}) => {
  const { sandbox } = app
  const choose = async (project: string) => {
    await app.open('/views/Login/CutProject/CutProject')
    await app.chooseProject(project)
  }
  const clock = await app.takeClock()
  await app.enter(PROJECT)
  await app.open(addressOf(laundryOrder))
  const { until, release } = holdResponse()
  sandbox.next('consumeforcestart', { until })
  await start(app)
  await expect.poll(() => requestsTo(app, 'consumeforcestart').length).toBe(1)
  // The loading indicator only blocks the page for some seconds.
  await clock.runFor(10_000)
  await choose('北辰师范大学')
  await choose(PROJECT)

  await app.open(addressOf(laundryOrder))
  await start(app)
  await app.toast('正在处理，请稍候')
  release()
  // Opening the order twice accounts for two loads, and a third one is awaited after the release.
  // The dialog of the second start is still open, so confirm needs no new tap on the start button.
  await expect.poll(() => requestsTo(app, 'getconsumerecordbyid').length).toBe(3)
  await confirm(app)
  await answer(app, `强启设备${laundryOrder.device.device_id}已于`, '取消')
  expect(requestsTo(app, 'consumeforcestart')).toHaveLength(1)
})

test('if nothing shows whether a device in use was started, only the operator can repeat the start', async ({
  app,
}) => {
  const { page, sandbox } = app
  const { device_id } = laundryOrder.device
  // The device counts as in use before the start, so its state afterwards can't tell whether the
  // start whose response was lost took effect.
  devicesOf(app.project(PROJECT)).find(device => device.device_id === device_id)!.consume_status = 2
  await app.enter(PROJECT)
  await app.open(addressOf(laundryOrder))
  sandbox.next('consumeforcestart', { drop: 'done' })
  await start(app)
  await app.toast('没有收到回复，操作可能已完成')
  await start(app)
  await answer(app, '可能已完成。', '取消')
  // Cancelling the warning leaves the first dialog open, and confirm uses it again below. Only
  // accepting the warning sends the second request.
  await page.getByText('可能已完成。').waitFor({ state: 'hidden' })
  expect(requestsTo(app, 'consumeforcestart')).toHaveLength(1)
  await confirm(app)
  await answer(app, '可能已完成。')
  await app.toast('启动成功')
  expect(requestsTo(app, 'consumeforcestart')).toHaveLength(2)
})
