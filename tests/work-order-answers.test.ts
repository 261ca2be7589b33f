import { toBuffer } from 'qrcode'
import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { workOrdersOf } from '../sandbox/features/work-orders'
import { requestsTo, test, type App } from './app'

const PROJECT = '滨江大学城东区'
const orders = workOrdersOf(createProjects().find(({ projectname }) => projectname.startsWith(PROJECT))!)
const numberOf = (id: unknown) => orders.find(order => order.id === id)!.device_addr

/** The answers that were sent: the device of the work order, the new status, and the remark. */
const answers = (app: App) =>
  requestsTo(app, 'editrepairstatus').map(({ repairId, repair_record }) => {
    const { status, result } = repair_record as { status: string; result: string }
    return [numberOf(repairId), status, result]
  })

/** Finds the parts of the page that shows a work order. */
function workOrderPage({ page }: App) {
  const top = page.locator('.open-page').last()
  const value = (label: string) =>
    top.locator('.alarm-item div', { has: page.getByText(label, { exact: true }) }).locator('dd')
  return {
    top,
    value,
    device: async () => Number(await value('设备编号').innerText()),
    note: top.getByLabel('处理备注'),
    send: top.getByRole('button', { name: '提交处理' }),
    step: (buttonName: '上一条' | '下一条') => top.getByRole('button', { name: buttonName }).click(),
  }
}

async function openFrom(app: App, path: string, touchesAt = 0) {
  await app.open(path)
  // A real tap would scroll, and load the next page of the list.
  await app.page.locator('.block .alarm-item').nth(touchesAt).dispatchEvent('click')
  await workOrderPage(app).top.getByRole('heading', { name: '工单详情' }).waitFor()
}

test('work orders can be answered one after the other, and each answer is for the device on the screen', async ({
  app,
}) => {
  const { page, sandbox } = app
  const { top, device, note, send, step } = workOrderPage(app)
  const openWorkOrders = orders.filter(({ order_type, status }) => !order_type && status === 'untreat')
  const buffer = await toBuffer('photo')
  const waitForWorkOrder = async ({ id, device_addr }: (typeof orders)[number]) => {
    // This needn't be the last request: after a lost response, the app checks the previous work order.
    await expect.poll(() => requestsTo(app, 'getrepairdetail').map(each => each.id)).toContain(id)
    await expect.poll(device).toBe(device_addr)
    await expect.poll(() => top.locator('.faded').count()).toBe(0)
  }
  await app.enter(PROJECT)
  // The response with the old number of work orders comes late, and must be ignored.
  const { until, release } = holdResponse()
  sandbox.next('status_statistics', { until })
  await openFrom(app, '/pages/WorkOrderSystem/WorkOrderSystem', 12)
  // Go beyond the first page of the list, which has 20 rows. Answered work orders leave the list, and the others move
  // up.
  const answeredWorkOrders = openWorkOrders.slice(12, 22)
  for (const [nth, order] of answeredWorkOrders.entries()) {
    await waitForWorkOrder(order)
    await note.fill(`已看过${await device()}`)
    if (nth % 2) await top.getByRole('radio', { name: '已处理' }).click()
    if (nth === 0)
      await top.locator('input[type=file]').setInputFiles({ name: 'a.png', mimeType: 'image/png', buffer })
    // The work order is also loaded before the answer is sent. When it reloads afterwards, the response must only come
    // when the next one is open.
    if (nth % 3 === 0) for (const after of [0, 150]) sandbox.next('getrepairdetail', { after })
    // The connection breaks, but the answer still reaches the server.
    if (nth === 4) sandbox.next('editrepairstatus', { late: 500 })
    await send.click()
    // The next work order is on a page of the list that loads slowly. Meanwhile, this page must not return to the list,
    // as it usually does after an answer.
    if (order === openWorkOrders[19]) sandbox.next('listRepair', { after: 1300 })
    await step('下一条')
  }
  await waitForWorkOrder(openWorkOrders[22])
  await expect.poll(() => answers(app).length).toBe(answeredWorkOrders.length)
  await step('上一条')
  await waitForWorkOrder(openWorkOrders[21])
  expect(answers(app)).toEqual(
    answeredWorkOrders.map(({ device_addr }, nth) => [
      device_addr,
      nth % 2 ? 'treat' : 'handling',
      `已看过${device_addr}`,
    ]),
  )
  const images = expect.stringContaining('data:image')
  expect(requestsTo(app, 'editrepairstatus')[0].repair_record).toMatchObject({ images })
  await page.goBack()
  await page
    .getByRole('tab', { name: `待处理 ${openWorkOrders.length - answeredWorkOrders.length}` })
    .waitFor()
  release()
})

test("failed or late responses don't change the work order on the screen", async ({ app }) => {
  const { page, sandbox } = app
  const { top, value, device, note, send, step } = workOrderPage(app)
  await app.enter(PROJECT)
  await openFrom(app, '/pages/WorkOrderSystem/WorkOrderSystem?isSwitchOrderType=false')
  const [first, second] = orders.filter(({ order_type, status }) => order_type && status === 'untreat')
  await expect.poll(device).toBe(first.device_addr)
  await note.fill('第一条')
  const loadCount = () => requestsTo(app, 'getrepairdetail').length
  for (const [fault, reason] of [
    [{ drop: true }, '网络错误,请检查网络'],
    [{ error: 'server_error' }, '服务端错误'],
  ] as const) {
    const before = loadCount()
    sandbox.next('getrepairdetail', fault)
    await step('下一条')
    await app.toast(reason)
    // The current work order reloads.
    await expect.poll(loadCount).toBe(before + 2)
    await expect.poll(() => top.locator('.faded').count()).toBe(0)
    expect([await device(), await note.inputValue()]).toEqual([first.device_addr, '第一条'])
  }

  // Each work order has its own draft. It is kept when the operator opens the other tabs, or another work order of the
  // device.
  await step('下一条')
  await expect.poll(device).toBe(second.device_addr)
  expect(await note.inputValue()).toBe('')
  await step('上一条')
  await expect.poll(device).toBe(first.device_addr)
  await top.getByRole('tab', { name: '设备消费' }).click()
  await top.getByText(`设备${first.device_addr}消费记录`).waitFor()
  await top.getByRole('tab', { name: '报修历史' }).click()
  await top.locator('.block .alarm-item').first().click()
  await note.waitFor()
  await page.goBack()
  await top.getByRole('tab', { name: '处理工单' }).click()
  expect(await note.inputValue()).toBe('第一条')

  // The duration of the order in a complaint arrives when another work order is open, and must not be shown there.
  const { until, release } = holdResponse()
  sandbox.next('getconsumerecordbyid', { until, data: { keep_time: 99 } })
  const orderRequest = page.waitForRequest(/get_consume_record_by_id/)
  await step('下一条')
  await expect.poll(device).toBe(second.device_addr)
  await step('上一条')
  await expect.poll(device).toBe(first.device_addr)
  release()
  await (await (await orderRequest).response())!.finished()
  // When this request is answered, the app has processed the response before it.
  await page.evaluate(() => fetch('.').then(reply => reply.text()))
  expect(await value('订单时长').innerText()).not.toBe('99秒')

  // Only one answer is sent, for the first work order, although its response is lost, and the button is tapped again.
  sandbox.next('editrepairstatus', { drop: 'done' })
  await send.dblclick()
  await app.toast('提交成功')
  await send.click({ force: true })
  await page.getByRole('heading', { name: '全部投诉' }).waitFor()
  expect(answers(app)).toEqual([[first.device_addr, 'handling', '第一条']])
})

test("a colleague's answer is shown before sending, and one's own lost answer isn't taken for it", async ({
  app,
}) => {
  const { page, sandbox } = app
  const { value, device, note, send } = workOrderPage(app)
  await app.takeClock()
  await app.enter(PROJECT)
  await openFrom(app, '/pages/WorkOrderSystem/WorkOrderSystem')
  await note.fill('明天上门')
  const number = await device()
  const project = app.project(PROJECT)
  const storedWorkOrder = workOrdersOf(project).find(
    ({ id }) => id === requestsTo(app, 'getrepairdetail')[0].id,
  )!
  storedWorkOrder.status = 'treat'
  await send.click()
  await app.toast('工单刚变为“已处理”，请核对后再提交')
  await value('处理状态').getByText('已处理').waitFor()
  expect([await note.inputValue(), answers(app)]).toEqual(['明天上门', []])
  // The work order is loaded when the page opens, before the answer, and after the message.
  expect(requestsTo(app, 'getrepairdetail')).toHaveLength(3)

  // The next tap sends the answer. It only reaches the server after the app has stopped searching for it.
  const { until, release } = holdResponse()
  sandbox.next('editrepairstatus', { late: until })
  await send.click()
  await app.waitUntilNotFound()
  release()
  await expect.poll(() => storedWorkOrder.status).toBe('handling')
  await note.fill('后天上门')
  await send.click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await app.toast('提交成功')
  expect(answers(app)).toEqual([
    [number, 'handling', '明天上门'],
    [number, 'handling', '后天上门'],
  ])
})

test("an answered work order doesn't close if the operator has come back to it", async ({ app }) => {
  const { top, device, note, send, step } = workOrderPage(app)
  const clock = await app.takeClock()
  await app.enter(PROJECT)
  await openFrom(app, '/pages/WorkOrderSystem/WorkOrderSystem')
  const [first, second] = orders.filter(({ order_type, status }) => !order_type && status === 'untreat')
  await expect.poll(device).toBe(first.device_addr)
  await note.fill('明天上门')
  await clock.pauseAt(Date.now() + 60_000)
  await send.click()
  await app.toast('提交成功')
  await step('下一条')
  await expect.poll(device).toBe(second.device_addr)
  await step('上一条')
  await expect.poll(device).toBe(first.device_addr)
  await clock.runFor(1000)
  expect(await top.getByRole('heading', { name: '工单详情' }).count()).toBe(1)
})

test('a swipe opens the next work order, but not with two fingers or while zoomed in', async ({ app }) => {
  const { top } = workOrderPage(app)
  const count = () => requestsTo(app, 'getrepairdetail').length
  /** Swipes to the left. Several fingers touch the screen one after the other. */
  const swipe = (fingers: number) =>
    top.locator('.report').evaluate((target, fingers) => {
      const touchesAt = (clientX: number) =>
        Array.from({ length: fingers }, (_, identifier) => new Touch({ identifier, target, clientX }))
      for (let count = 1; count <= fingers; count++)
        target.dispatchEvent(new TouchEvent('touchstart', { touches: touchesAt(300).slice(0, count) }))
      for (const finger of touchesAt(100))
        target.dispatchEvent(new TouchEvent('touchend', { changedTouches: [finger] }))
    }, fingers)
  await app.enter(PROJECT)
  await openFrom(app, '/pages/WorkOrderSystem/WorkOrderSystem')
  await top.locator('.report').waitFor()
  await swipe(2)
  await app.page.waitForTimeout(300)
  expect(count()).toBe(1)
  await swipe(1)
  await expect.poll(count).toBe(2)
  await expect.poll(() => top.locator('.faded').count()).toBe(0)
  const devtools = await app.page.context().newCDPSession(app.page)
  await devtools.send('Emulation.setPageScaleFactor', { pageScaleFactor: 2 })
  expect(await app.page.evaluate(() => visualViewport!.scale)).toBe(2)
  await swipe(1)
  await app.page.waitForTimeout(300)
  expect(count()).toBe(2)
})

test('a complaint shows no error if the operator may not see its order, and scrolls below the tabs', async ({
  app,
}) => {
  const { page, sandbox } = app
  const { value } = workOrderPage(app)
  await page.setViewportSize({ width: 360, height: 640 })
  sandbox.next('userinfo', { data: { id: 'x', permissions: [{ code: 27 }, { code: 28 }] } })
  await app.enter(PROJECT)
  const complaint = workOrdersOf(app.project(PROJECT)).find(({ extend }) => extend?.startsWith('{'))!
  complaint.extend = '{"order_id":"7"}'
  const rejectedResponse = page.waitForResponse(/get_consume_record_by_id/)
  await app.open(`/pages/WorkOrderSystem/WorkOrderDetail/WorkOrderDetail?id=${complaint.id}`)
  const number = value('联系方式').getByRole('button')
  await number.waitFor()
  expect(await value('订单时长').innerText()).toBe('无')
  const topRole = await number.evaluate(element => {
    const main = element.closest('main')!
    const tabs = main.querySelector('[role=tablist]')!
    main.scrollTop += element.getBoundingClientRect().y - tabs.getBoundingClientRect().y - 10
    const { x, y } = element.getBoundingClientRect()
    return document.elementFromPoint(x + 5, y + 5)?.role
  })
  expect(topRole).toBe('tab')
  await rejectedResponse
  expect(requestsTo(app, 'getconsumerecordbyid')).toEqual([{ orderid: '7' }])
  await page.getByRole('tab', { name: '报修历史' }).click()
  await page.getByText('(设备近五次维修记录)').waitFor()
  expect(await page.getByRole('alert').count()).toBe(0)
})
