/*
 * Checks how faulty orders are ignored, refunded and ended, including when responses are late or
 * lost. Expected values come from the sandbox's own orders, and the recorded requests show what
 * the app has really sent. `holdResponse` and `sandbox.next` must be set up before the tap that
 * triggers the request, since they apply to the next request of that name. A held response is
 * released once the operator has moved on, to show that it no longer affects the page.
 */
import { expect } from 'vitest'
import { operatorOf, phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { writeEntry } from '../sandbox/features/books'
import { refundOrder } from '../sandbox/features/orders'
import { unusualOrdersOf } from '../sandbox/features/unusual-orders'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
const listPath = '/pages/ConsumeUnusualOrder/ConsumeUnusualOrder'
const detailPath = '/pages/ConsumeUnusualOrder/UnusualOrderDetail/UnusualOrderDetail?id='

test('ignoring a faulty order removes it from the list, and updates the number on the home page', async ({
  app,
}) => {
  const { page } = app
  // Locators are evaluated at each use, so this follows the navigation and means whichever page is
  // on top at that moment.
  const top = page.locator('.open-page').last()
  const [order, ...otherOrders] = unusualOrdersOf(app.project(PROJECT))
  // Computed before anything is ignored, so it stays the original number when the order disappears
  // from the sandbox.
  const count = otherOrders.length + 1
  const homeButton = page.getByRole('button', { name: '烘洗故障未处理订单' })
  const total = top.locator('.figure').filter({ hasText: '总订单数量' })
  await app.enter(PROJECT)
  await homeButton.getByText(`${count}`, { exact: true }).waitFor()

  // The home page must show the number of all orders, not that of the search results.
  await homeButton.click()
  await total.getByText(`${count}`, { exact: true }).waitFor()
  await page.getByRole('button', { name: '筛选' }).click()
  // The search must find the order despite the spaces around its number.
  await page.getByLabel('订单号').fill(` ${order.id} `)
  await page.getByRole('button', { name: '查询' }).click()
  await total.getByText('1', { exact: true }).waitFor()
  await page.goBack()
  await homeButton.getByText(`${count}`, { exact: true }).waitFor()

  await homeButton.click()
  await top.getByRole('article').filter({ hasText: order.id }).getByText('详情>>').click()
  await top.getByRole('button', { name: '操作订单' }).click()
  await page.getByRole('dialog', { name: '操作订单' }).getByText('忽略').click()
  await page.getByText('确定要忽略此订单吗?').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  // The new total shows that the list has reloaded. Only then does the check below mean something,
  // as `count()` doesn't wait.
  await total.getByText(`${count - 1}`, { exact: true }).waitFor()
  expect(await top.getByText(order.id).count()).toBe(0)
  expect(requestsTo(app, 'ignoreconsumeunusualorder')).toEqual([{ order_id: order.id, remarks: '' }])
  await page.goBack()
  await homeButton.getByText(`${count - 1}`, { exact: true }).waitFor()
})

test('an order in the list is only refunded once, also by two operators, and never instead of another one', async ({
  app,
}) => {
  const { page, sandbox } = app
  const project = app.project(PROJECT)
  const [ownOrder, colleagueOrder, slowOrder, quickOrder] = unusualOrdersOf(project)
  const card = ({ id }: typeof ownOrder) => page.getByRole('article').filter({ hasText: id })
  const dialog = page.getByRole('dialog', { name: '消费退单' })
  const refund = (order: typeof ownOrder, operation = '退单') =>
    card(order).getByRole('button', { name: operation, exact: true }).click()
  await app.enter(PROJECT)
  await app.open(listPath)

  // The operator taps two orders. The first one loads last, and must not replace the second.
  const { until, release } = holdResponse()
  sandbox.next('getconsumerecordbyid', { until })
  await refund(slowOrder)
  // The held response must belong to the slow order, so its request has to be out before the
  // second order is tapped.
  await expect.poll(() => requestsTo(app, 'getconsumerecordbyid').length).toBe(1)
  await refund(quickOrder)
  await dialog.getByText(quickOrder.resident.phone).waitFor()
  release()
  await dialog.getByRole('button', { name: '取消' }).click()
  await dialog.waitFor({ state: 'hidden' })

  // The order is refunded, but the response is lost, and the list can't be reloaded.
  await refund(ownOrder)
  await dialog.getByRole('button', { name: '确认' }).click()
  await app.toast('请填写备注~')
  await dialog.getByLabel('备注').fill('门打不开')
  // Both faults are queued before confirming, because the list reloads right after the refund. The
  // failed reload keeps the refunded order's card on screen, and the next tap needs that card.
  sandbox.next('returncash', { drop: 'done' })
  sandbox.next('listconsumeunusualorder', { status: 502, body: '' })
  await dialog.getByRole('button', { name: '确认' }).click()
  await dialog.waitFor({ state: 'hidden' })
  await refund(ownOrder)
  await app.toast('该订单已退款~')
  await card(ownOrder).waitFor({ state: 'hidden' })

  // Refunds the order directly in the sandbox, so the page doesn't know yet and still shows its
  // card.
  refundOrder({ project, operator: operatorOf(phones.accountant) }, colleagueOrder, colleagueOrder.money, 0)
  await refund(colleagueOrder, '补偿券')
  await app.toast('该订单已退款~')
  await card(colleagueOrder).waitFor({ state: 'hidden' })
  expect(await page.getByRole('dialog').count()).toBe(0)
  // Covers the whole test: the attempt without a remark, the second tap on the own order and the
  // colleague's order have sent no refund. Matching an array also checks its length, so exactly
  // one request is allowed.
  expect(requestsTo(app, 'returncash')).toMatchObject([{ order_id: ownOrder.id, refund_type: 'balance' }])
})

test('after ending a running order, its normal page opens, unless the operator has left', async ({ app }) => {
  const { page, sandbox } = app
  const project = app.project(PROJECT)
  // Copies a faulty order's fields into a new entry. The status and amount come after the spread,
  // so they replace the copied ones.
  const [{ resident, device, ...orderFields }] = unusualOrdersOf(project)
  const addRunningOrder = () =>
    writeEntry(
      { project },
      { ...orderFields, kind: 'order', resident, device, status: 'consuming', money: 0 },
    ).id
  const top = page.locator('.open-page').last()
  // Returns right after confirming, without waiting for the response, so that the second use can
  // leave the page while the request is pending.
  const endOrder = async (id: string) => {
    await app.open(detailPath + id)
    await top.getByRole('button', { name: '结束消费' }).click()
    await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  }
  await app.enter(PROJECT)
  await app.open(listPath)
  await endOrder(addRunningOrder())
  await top.getByRole('button', { name: '消费退款' }).waitFor()
  // One step back must lead to the list, so the normal page has to take the place of the faulty
  // order's page in the history.
  await page.goBack()
  await top.getByRole('heading', { name: '烘洗故障订单' }).waitFor()

  const { until, release } = holdResponse()
  sandbox.next('finishedconsume', { until })
  await endOrder(addRunningOrder())
  // The first order's request counts too, hence 2. Leaving earlier could mean that the request was
  // never sent.
  await expect.poll(() => requestsTo(app, 'finishedconsume').length).toBe(2)
  // The first step back closes the dialog, and the second one leaves the order's page.
  await page.goBack()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await page.goBack()
  await top.getByRole('heading', { name: '烘洗故障订单' }).waitFor()
  release()
  await app.toast('结算成功')
  // Unwanted navigation can't be awaited, so the app gets 300 ms in which it would happen. The
  // list's heading must still be on top afterwards.
  await page.waitForTimeout(300)
  expect(await top.getByRole('heading').first().innerText()).toBe('烘洗故障订单')
})
