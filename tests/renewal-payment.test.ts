/*
 * Plays through paying for a renewal order, with the sandbox as server and a popup window as the
 * payment provider's page. `openPayment` brings the app to the payment page and returns the
 * actions that the tests combine. Each test then disturbs one link of the chain: the provider's
 * message, the server's knowledge of the payment, the connection or the window itself. The outcome
 * is mostly judged by `paymentCounts`, a pair of money received and payments started. Planted
 * replies are used up in order by later requests to the same endpoint, so they must be set before
 * the tap that triggers the request.
 */
import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { paidFor } from '../sandbox/features/renewals'
import { requestsTo, test, type App } from './app'

const PAGES = '/pages/FlowCardRenew/'
/** The server doesn't know of the payment yet. */
const pendingPayment = { data: { trade_status: 'wait' } }

/**
 * Opens the payment page of an open order. Returns functions to pay, and to check what the payment provider has
 * received.
 */
async function openPayment(app: App, nth = 14) {
  await app.enter('梅园学生公寓')
  const { page } = app
  // Entering this project brings up a prompt, which has to be dismissed before the pages can be
  // used.
  await page.getByRole('button', { name: '取消' }).click()
  const { projectappid } = app.project('梅园学生公寓')
  // The order number joins the project's id, four zeros and `nth`, so 14 gives a number that ends
  // in 000014. `nth` needs two digits to keep that length.
  const order = `XF${projectappid}0000${nth}`
  // The provider's record of an order may already hold payments, so the counts are taken relative
  // to this starting value.
  const before = paidFor(order).length
  const pay = () => page.getByRole('button', { name: '立即支付' }).click()
  await app.open(PAGES + 'FlowCardRenew')
  // This isn't limited to the top page. It matches the order's card on any open page, so a count
  // of 0 means that no open page shows the order any more.
  const row = page.getByRole('article').filter({ hasText: order })
  await row.getByRole('button', { name: /一键/ }).click()
  await page.getByText('合计金额').waitFor()
  const confirm = () => page.getByRole('button', { name: '确认放弃' }).click()
  return {
    order,
    row,
    pay,
    /** Starts a payment, and taps this button on the provider's page. */
    async payAndTap(buttonName: string, tap = pay) {
      // Waiting for the popup has to begin before the tap, or a window that opens at once would be
      // missed. `tap` can be replaced for payments that start from a dialog's button.
      const [cashier] = await Promise.all([page.waitForEvent('popup'), tap()])
      await cashier.getByRole('button', { name: buttonName, exact: true }).click()
    },
    /** Restarts the app on the payment page. */
    restartOnPaymentPage: () => app.start(`${PAGES}RenewDetail/RenewDetail?order_id=${order}`),
    /** From the payment page, tries to abandon the renewal of the order's first device. */
    async abandonRenewal() {
      await page.getByRole('button', { name: '详情' }).first().click()
      await page.getByRole('button', { name: '选择放弃' }).click()
      await page.getByRole('checkbox').first().click()
      await page.getByRole('button', { name: '一键放弃' }).click()
      await page.getByRole('dialog').getByRole('textbox').fill('停用')
      // The reason dialog stays open when the app refuses, so tests can call `confirm` again
      // without going through these steps once more.
      await confirm()
    },
    confirm,
    receipt: page.getByRole('heading', { name: '支付成功' }),
    /** How often the provider has received money, and how many payments were started. */
    paymentCounts: () => [paidFor(order).length - before, requestsTo(app, 'endOrder').length],
  }
}

test('an order is only paid once, and the list is up to date after leaving the receipt', async ({ app }) => {
  const { page } = app
  const { order, row, payAndTap, restartOnPaymentPage, receipt, paymentCounts } = await openPayment(app)
  // The payment page was opened last, so this is the order's card there and not the one in the
  // list below it.
  const orderCard = page.locator('.open-page').last().getByRole('article').filter({ hasText: order })
  await orderCard.getByText('天后').waitFor()
  await payAndTap('确认付款')
  await receipt.waitFor()
  await page.getByText('陈晓岚').waitFor()
  await page.goBack()
  await page.getByText('总金额：').waitFor()
  await expect.poll(() => row.count()).toBe(0)
  // Going back from the receipt must end on the list. A third open page would mean that the paid
  // order's payment page is still in the stack.
  expect(await page.locator('.open-page').count()).toBe(2)

  // Opening the payment page again leads to the receipt, and from there to a new list.
  await restartOnPaymentPage()
  await receipt.waitFor()
  // The log of requests continues across the restart, so this one query covers both the payment
  // and the reopened page.
  expect(requestsTo(app, 'queryOrderPayResult')).toHaveLength(1)
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('heading', { name: '续费清单' }).waitFor()
  expect(paymentCounts()).toEqual([1, 1])

  // Changes the last digit, so that …000014 becomes …000013, an order that has no payment to show
  // a receipt for.
  await app.open(`${PAGES}RenewSuccess/RenewSuccess?order_id=${order.replace(/4$/, '3')}`)
  await page.getByText('此订单没有支付记录').waitFor()
})

test("an order isn't paid twice if the server hears of the payment late", async ({ app }) => {
  const { pay, payAndTap, abandonRenewal, restartOnPaymentPage, receipt, paymentCounts } =
    await openPayment(app)
  await payAndTap('付款后到账延迟')
  await app.toast('支付结果确认中，请勿重复支付')
  // After the provider reports success, the app asks the server three times before it gives up and
  // shows the message.
  expect(requestsTo(app, 'queryOrderPayResult')).toHaveLength(3)
  await pay()
  // Another tap on the pay button asks a fourth time instead of opening the provider's page again.
  await expect.poll(() => requestsTo(app, 'queryOrderPayResult').length).toBe(4)
  await app.toast('支付结果确认中，请勿重复支付')
  // Makes sure that the check before abandoning still finds the payment unconfirmed, even if the
  // late payment has arrived by then.
  app.sandbox.next('queryOrderPayResult', pendingPayment)
  await abandonRenewal()
  await app.toast('支付结果确认中，请稍后再试')
  expect(requestsTo(app, 'abandonRenew')).toEqual([])
  await restartOnPaymentPage()
  await receipt.waitFor()
  // The receipt appears after the restart without another payment: one sum received, one payment
  // started.
  expect(paymentCounts()).toEqual([1, 1])
})

test('if neither the provider nor the server reports a payment in time, nobody is told to pay again', async ({
  app,
}) => {
  const { page } = app
  const { pay, payAndTap, receipt, paymentCounts } = await openPayment(app)
  // This time the provider's page sends no result, so the app has neither a success nor a failure
  // to go by and uses a more careful message.
  await payAndTap('付款后不返回结果，到账延迟')
  await app.toast('支付结果未确认，请稍后查看')
  await pay()
  const question = page.getByRole('dialog').filter({ hasText: '请先在支付宝的账单中核对' })
  await question.getByRole('button', { name: '取消' }).click()
  // The cancelled question started nothing. By this tap the server knows of the payment, so the
  // app goes straight to the receipt.
  await pay()
  await receipt.waitFor()
  expect(paymentCounts()).toEqual([1, 1])
})

test("the renewal of a device can't be abandoned while its order may have been paid", async ({ app }) => {
  const { page, sandbox } = app
  const { order, payAndTap, abandonRenewal, confirm } = await openPayment(app)
  const question = page.getByRole('dialog').filter({ hasText: '上次支付未确认，确定放弃续费？' })
  const answer = (button: string) => question.getByRole('button', { name: button }).click()
  await payAndTap('付款后不返回结果，到账延迟')
  await app.toast('支付结果未确认，请稍后查看')

  // If the check itself gets no response, the app must not go on to abandon the renewal. The
  // message says that nothing was submitted.
  sandbox.next('queryOrderPayResult', { drop: true })
  await abandonRenewal()
  await app.toast('网络错误,请检查网络，没有提交')
  const paidOrders = { rows: [{ order_id: order, pay_status: 1 }] }
  // The payment query keeps answering "wait" while the order list, planted next, already says
  // paid. Either source is enough to refuse, so the first of these confirmations ends with 该订单已支付.
  for (let nth = 0; nth < 2; nth++) sandbox.next('queryOrderPayResult', pendingPayment)
  sandbox.next('renewOrderListActive', { data: paidOrders })
  await confirm()
  await app.toast('该订单已支付')
  await confirm()
  await answer('取消')
  // The payment arrives while the dialog is open.
  await confirm()
  // Agreeing to the question doesn't submit at once. The app checks again first, and that check
  // finds the payment which arrived in the meantime.
  await answer('确定')
  await app.toast('该订单已支付或已完成，无法放弃')
  expect(requestsTo(app, 'abandonRenew')).toEqual([])
})

test("the renewals in an order that was paid at the bank can't be abandoned", async ({ app }) => {
  const { page } = app
  const { row } = await openPayment(app, 16)
  // Runs on two different pages, the details reached from the payment page and those reached from
  // the list, since both offer to abandon renewals.
  const expectRejection = async () => {
    await page.getByRole('button', { name: '选择放弃' }).click()
    await app.toast('该订单已支付，无法放弃')
    // No checkboxes means that the page never entered selection mode, so the refusal comes before
    // any device can be chosen.
    expect(await page.getByRole('checkbox').count()).toBe(0)
  }
  await page.getByRole('button', { name: '详情' }).first().click()
  await expectRejection()
  await app.open(PAGES + 'FlowCardRenew')
  // The pages below stay open and can hold a card of the same order, so `last` picks the one on
  // the page opened most recently.
  await row.last().getByRole('button', { name: '查看详情' }).click()
  await expectRejection()
})

test('if the connection breaks, a payment is neither lost nor made twice', async ({ app }) => {
  const { sandbox } = app
  const { pay, payAndTap, receipt, paymentCounts } = await openPayment(app)
  // The response with the address for paying is lost, so the operator can't have paid.
  sandbox.next('endOrder', { drop: 'done' })
  await pay()
  await app.toast('网络错误')
  // Three of these lost responses meet the checks that follow the payment, as in the test of the
  // late payment. The fourth meets the next tap on the pay button, which then reports a network
  // error.
  for (let nth = 0; nth < 4; nth++) sandbox.next('queryOrderPayResult', { drop: 'done' })
  await payAndTap('确认付款')
  await app.toast('支付结果确认中，请勿重复支付')
  await pay()
  await app.toast('网络错误')
  // If the server fails to say whether the order was paid, the app must not start another payment.
  sandbox.next('queryOrderPayResult', { error: 'server_error' })
  await pay()
  await app.toast('请勿重复支付')
  // Two payments were started, the one whose response was lost and the one that was paid. The taps
  // since then have added none.
  expect(paymentCounts()).toEqual([1, 2])
  await pay()
  await receipt.waitFor()
  expect(paymentCounts()).toEqual([1, 2])
})

test('after a restart, the app checks the last payment, and asks before starting a new one', async ({
  app,
}) => {
  const { page } = app
  const { pay, restartOnPaymentPage, receipt, paymentCounts } = await openPayment(app)
  // The provider's window is left open with nothing tapped. It is a window of its own, so it
  // survives the restart of the app and can still be used to pay.
  const [cashier] = await Promise.all([page.waitForEvent('popup'), pay()])
  await restartOnPaymentPage()
  await pay()
  const question = page.getByRole('dialog').filter({ hasText: '上次支付未确认，重新支付？' })
  await question.waitFor()
  // The payment arrives while the dialog is open.
  await cashier.getByRole('button', { name: '付款后不返回结果', exact: true }).click()
  // The operator agrees to pay again, yet the app checks once more before it starts anything. That
  // is why the receipt appears and the number of started payments stays at 1.
  await question.getByRole('button', { name: '确定' }).click()
  await receipt.waitFor()
  expect(paymentCounts()).toEqual([1, 1])
})

test('after a cancelled payment, a new one starts directly, but after a failed one the app asks first', async ({
  app,
}) => {
  const { page, sandbox } = app
  const { pay, payAndTap, receipt, paymentCounts } = await openPayment(app)
  const question = page.getByRole('dialog').filter({ hasText: '上次支付未确认，重新支付？' })
  await payAndTap('取消')
  await app.toast('支付失败请稍后再试')
  // The server may return any error about a payment that was never made.
  sandbox.next('queryOrderPayResult', { error: 'error_record_status' })
  // The popup opens from the tap alone, without a question in between. After a cancelled payment,
  // an error from the server is no reason to hold the operator up.
  const [cashier] = await Promise.all([page.waitForEvent('popup'), pay()])
  // Only messages from the provider's window count.
  await page.evaluate(() => postMessage({ payment: 'success' }, '*'))
  await cashier.getByRole('button', { name: '付款失败' }).click()
  // The forged success message must have had no effect: the app still listens to the provider's
  // window and reports its failure.
  await app.toast('支付失败请稍后再试')
  await pay()
  await question.getByRole('button', { name: '取消' }).click()
  await pay()
  await question.waitFor()
  // The cancelled and the failed payment were started, but neither brought money. The taps since
  // the failure have only raised the question.
  expect(paymentCounts()).toEqual([0, 2])
  // The third payment starts from the button in the question, so that button replaces the usual
  // tap.
  await payAndTap('付款后不返回结果', () => question.getByRole('button', { name: '确定' }).click())
  await receipt.waitFor()
  expect(paymentCounts()).toEqual([1, 3])
})

test('no payment starts if the order was paid or has changed, or if no window can open', async ({ app }) => {
  const { page, sandbox } = app
  const { pay, payAndTap, order, receipt, paymentCounts } = await openPayment(app, 16)
  const amount = page.getByText('需支付：')
  const question = page.getByRole('dialog').filter({ hasText: '该订单已支付，确定再次支付？' })
  await pay()
  await question.getByRole('button', { name: '取消' }).click()

  // The order now counts as unpaid, but with a total of 1. The app must notice that the amount
  // differs from the one on screen, show the new one and wait for another tap.
  sandbox.next('renewOrderList', { data: { rows: [{ order_id: order, pay_status: 0 }], total_decimal: 1 } })
  await pay()
  await app.toast('数据已更新')
  expect(await amount.innerText()).toContain('￥1.00')
  expect(paymentCounts()).toEqual([0, 0])

  // Blocks a single window. The replacement first puts the real `open` back and then returns null,
  // as a browser does for a blocked popup, so the second attempt works.
  await page.evaluate(() => {
    const { open } = window
    window.open = () => ((window.open = open), null)
  })
  // Both replies repeat the total of 1 that is now on screen and contain no paid order, so neither
  // the question nor the update message gets in the way.
  for (let nth = 0; nth < 2; nth++) sandbox.next('renewOrderList', { data: { rows: [], total_decimal: 1 } })
  await pay()
  const blockedDialog = page.getByRole('dialog').filter({ hasText: '无法打开支付宝' })
  await payAndTap('确认付款', () => blockedDialog.getByRole('button', { name: '确定' }).click())
  await receipt.waitFor()
  // The blocked window and the second attempt together account for only one started payment.
  expect(paymentCounts()).toEqual([1, 1])
})

test("leaving before the provider's page opens cancels a payment, and leaving later still shows its result", async ({
  app,
}) => {
  const { page, sandbox } = app
  const { row, pay, payAndTap, paymentCounts } = await openPayment(app)
  const popups: unknown[] = []
  page.on('popup', cashier => popups.push(cashier))
  const { until, release } = holdResponse()
  sandbox.next('endOrder', { until })
  await pay()
  // The request must be on its way before the operator leaves. Going back earlier would test a
  // payment that had never been started.
  await expect.poll(() => requestsTo(app, 'endOrder').length).toBe(1)
  await page.goBack()
  release()
  await row.getByRole('button', { name: '一键续费' }).click()
  // The held response has been released by now, but the page it belonged to was left, so it must
  // not open the provider's page.
  expect(popups).toEqual([])
  await payAndTap('确认付款')
  await page.goBack()
  // The payment page is gone, so the result arrives as a message instead of a receipt, and the
  // list still drops the order.
  await app.toast('支付成功')
  await expect.poll(() => row.count()).toBe(0)
  // The cancelled start counts as well, because its request had reached the server: two started,
  // one paid.
  expect(paymentCounts()).toEqual([1, 2])
})

test('a receipt is saved as a picture, and its list of devices as a file', async ({ app }) => {
  const { page } = app
  const { order, payAndTap, receipt } = await openPayment(app, 15)
  await payAndTap('确认付款')
  await receipt.waitFor()
  const download = (name: string) =>
    Promise.all([page.waitForEvent('download'), page.getByRole('button', { name, exact: true }).click()])

  await page.getByRole('button', { name: '下载支付凭证' }).click()
  const picture = page.getByAltText('支付凭证')
  // `naturalWidth` is the width of the picture itself in pixels, however small it is displayed.
  expect(await picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1500)
  const [voucher] = await download('下载')
  expect(voucher.suggestedFilename()).toMatch(/\.png$/)
  await app.toast('保存成功')

  const [list] = await download('下载清单列表')
  expect(list.suggestedFilename()).toMatch(new RegExp(`^${order}-.*csv$`))
  await page.getByRole('button', { name: '我知道了' }).click()
  // One address is on another host and the other is on the app's own. Both must end in the error
  // message.
  for (const address of ['http://elsewhere.test/list.csv', app.address + 'sandbox/renewals/none']) {
    app.sandbox.next('downOrderDetail', { data: address })
    await page.getByRole('button', { name: '下载清单列表' }).click()
    await app.toast('文件下载失败')
  }
})
