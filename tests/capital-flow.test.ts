/*
 * Checks the details of single entries, and how the overview and the list of the capital flow hand
 * the chosen period to each other. Expected values come from the same sandbox functions that
 * supply the entries and from the app's own period functions, so they follow the current date. The
 * second test is one chain: every choice of a period changes what the next page starts with, and
 * the recorded `cashFlow` and `cashFlowList` requests show which period was really used.
 */
import { expect } from 'vitest'
import { flowsOf, payout } from '../sandbox/features/flows'
import { daysAgo } from '../sandbox/seed'
import { monthOf, periodOf } from '../src/utils/periods'
import { requestsTo, test } from './app'

test('an entry of the capital flow shows its details, with numbers to copy and call', async ({ app }) => {
  const { page, sandbox } = app
  // Without these permissions, the test couldn't read back what the app has copied.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await app.enter('南山职业技术学院')
  const project = app.project('南山职业技术学院')
  const flows = [...flowsOf(project, { start: daysAgo(30), end: daysAgo(0) })]
  // Type and channel are joined into one key: `押金人工` finds the type `押金` with the channel `人工`.
  // The `!` relies on the last 30 days having such an entry.
  const find = (typeAndChannel: string) =>
    flows.findLast(flow => typeAndChannel === flow.trade_type + flow.channel)!
  const open = (typeAndChannel: string) => {
    const { id, create_at } = find(typeAndChannel)
    return app.open(
      `/pages/CapitalFlow/CapitalFlowDetails/CapitalFlowDetails?id=${id}&create_at=${create_at}`,
    )
  }
  const main = page.locator('.open-page').last().locator('main')

  // Only the first request fails, so loading again shows the real entry.
  sandbox.next('cashFlowDetail', { error: 'info_not_exist' })
  await open('押金人工')
  await main.getByText('信息不存在').waitFor()
  await main.getByRole('button', { name: '重新加载' }).click()
  await main.getByText('云卡编号').waitFor()
  // An entry with an unknown type must lead to a message instead of a broken page.
  sandbox.next('cashFlowDetail', { data: { trade_type: '新类型' } })
  await open('退押人工')
  await main.getByText('暂无相关数据').waitFor()

  sandbox.next('cashFlowDetail', { data: payout })
  await open('退押人工')
  await main.getByRole('heading', { name: '成功' }).waitFor()
  // Line breaks and runs of spaces are reduced to single spaces first. The pattern covers the text
  // from start to end, so an additional or missing field at either end is noticed too.
  expect((await main.innerText()).replace(/\s+/g, ' ')).toMatch(
    /^成功 ￥48.50 流水号： FZ\d+ .* 分账渠道： 支付宝 分账账户： 滨江水务有限公司 订单总金额： 50.00 分账金额： 48.50$/,
  )

  await open('充值支付宝')
  // The label and the button are siblings, so the way leads through their common parent.
  const number = main.getByText('支付宝订单号：').locator('..').getByRole('button')
  await number.click()
  await app.toast('内容已复制')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe((await number.innerText()).trim())
  // Starts waiting before the tap, as the request could otherwise be over before anyone listens.
  const call = page.waitForRequest(/^tel:/)
  const { phone } = find('充值支付宝').entry.resident
  await main.getByRole('button', { name: phone }).click()
  expect((await call).url()).toBe(`tel:${phone}`)
})

test('the list uses the period of the overview, unless it is too long for the list', async ({ app }) => {
  const { page, sandbox } = app
  const top = page.locator('.open-page').last()
  const button = (name: string) => top.getByRole('button', { name, exact: true })
  // A function, because the requests grow during the test and have to be read anew for each check.
  const ranges = () => requestsTo(app, 'cashFlow').map(({ range }) => range)
  const listQueries = () => requestsTo(app, 'cashFlowList')
  const today = periodOf(0)
  const week = periodOf(2)
  await app.enter('南山职业技术学院')

  // If loading fails, the figures of the previous day must disappear.
  const on_line = {
    total_income: '12.50',
    total_expenditure: 3,
    items_income: [{ name: '微信', value: 12.5 }],
  }
  // Answers for three requests in turn: opening the page, choosing yesterday, and loading again.
  // The last has no figures at all, which must be shown as zero.
  sandbox.next('cashFlow', { data: { on_line } })
  sandbox.next('cashFlow', { status: 502, body: '' })
  sandbox.next('cashFlow', { data: '[]' })
  await app.open('/pages/CapitalFlow/CapitalFlow')
  for (const text of ['+￥12.5', '微信￥12.5', '-￥3']) await top.getByText(text, { exact: true }).waitFor()
  await button('昨天').click()
  await button('重新加载').waitFor()
  // None of the amounts from the first answer may be left next to the button for loading again.
  expect(await top.getByText('￥').count()).toBe(0)
  await button('重新加载').click()
  await top.getByText('-0.00').waitFor()

  // The list takes over a custom period, unless it is too long.
  const yesterday = periodOf(1)
  const lastYear = String(Number(yesterday.start.slice(0, 4)) - 1)
  // Turns only the wheel of the year and confirms, so month, day and time stay as they were.
  const chooseLastYear = async (field: string) => {
    await button('自定义').click()
    const dialog = page.getByRole('dialog', { name: '选择时间段' })
    await dialog.getByRole('group', { name: field }).getByRole('button').click()
    const wheel = page.getByRole('dialog', { name: field })
    await wheel.getByText(lastYear).click()
    await wheel.getByRole('button', { name: '确认' }).click()
    await dialog.getByRole('button', { name: '确定' }).click()
  }
  // Replaces the first four characters, the year: `2024-05-06` becomes `2023-05-06`.
  const inLastYear = (time: string) => time.replace(/^..../, lastYear)
  sandbox.next('cashFlow', { data: '[]' })
  await chooseLastYear('开始时间')
  // Opening, yesterday, loading again and the custom period make four. Waiting for the fourth
  // ensures that the period has been applied before the list is opened.
  await expect.poll(ranges).toHaveLength(4)
  await button('查看流水订单').click()
  await app.toast('不能跨月查询')
  await expect.poll(listQueries).toHaveLength(1)
  // The period now lasts more than a year, so the list falls back to today, while the overview
  // keeps the long period.
  expect(listQueries()[0]).toMatchObject({ start_time: today.start, end_time: today.end })
  await page.goBack()
  await top.getByText(`${inLastYear(yesterday.start)} 至 ${yesterday.end}`).waitFor()
  // With both ends in the last year, the period is a single day again, which the list accepts.
  await chooseLastYear('结束时间')
  await button('查看流水订单').click()
  await expect.poll(listQueries).toHaveLength(2)
  expect(listQueries()[1]).toMatchObject({
    start_time: inLastYear(yesterday.start),
    end_time: inLastYear(yesterday.end),
  })

  // Searching for the number of a refunded order finds both the payment and the refund.
  const project = app.project('南山职业技术学院')
  const flows = [...flowsOf(project, week)]
  // The refunded order must lie within the same week, or the search below would find the refund
  // alone.
  const refund = flows.find(
    ({ trade_type, entry }) =>
      trade_type === '消费退款' && entry.kind === 'refund' && flows.some(({ id }) => id === entry.order.id),
  )!
  const order = flows.find(({ id }) => refund.entry.kind === 'refund' && id === refund.entry.order.id)!
  await button('近7天').click()
  const search = top.getByLabel('订单号')
  // The spaces must be removed, as the request expected below has the bare number.
  await search.fill(` ${order.id} `)
  await search.press('Enter')
  await expect.poll(() => top.getByRole('article').count()).toBe(2)
  // Both amounts can be equal, so the exact match with the sign tells the refund from the payment.
  await top.getByText(`-${refund.money} 元`, { exact: true }).waitFor()
  await top.getByText(`${order.money} 元`, { exact: true }).waitFor()
  expect(listQueries()).toContainEqual({
    start_time: week.start,
    end_time: week.end,
    trade_type: '',
    channel: '',
    trade_no_or_out_trade_no: order.id,
    line_type: '线上',
    page_index: '1',
    page_size: '20',
  })
  await button('消费退款').click()
  await top.getByText('订单详情').waitFor()
  await page.goBack()

  // A month chosen in the list only applies there. The period that was chosen before also applies to the overview.
  await button('按月查询').click()
  // Confirms without turning the wheel, so the current month applies.
  await page.getByRole('dialog', { name: '选择月份' }).getByRole('button', { name: '确认' }).click()
  const { start, end } = monthOf(today.start.slice(0, 7))
  await top.getByText(`${start} 至 ${end}`).waitFor()
  // For a month, the list sends dates without a time, so only the first ten characters are
  // compared.
  await expect
    .poll(() => listQueries().at(-1))
    .toMatchObject({ start_time: start.slice(0, 10), end_time: end.slice(0, 10) })
  await page.goBack()
  await expect.poll(() => ranges().at(-1)).toBe(`${week.start} ~ ${week.end}`)
  expect(await button('近7天').getAttribute('aria-pressed')).toBe('true')
  // The first request, for today, starts one second after midnight, unlike the period sent to the
  // list. The week above is sent with its start unchanged.
  expect(ranges()[0]).toBe(`${today.start.replace('00:00:00', '00:00:01')} ~ ${today.end}`)
})
