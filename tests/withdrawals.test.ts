/*
 * Approves and rejects withdrawals in the browser, in batches and one by one, and checks that each
 * is answered at most once while connections break and colleagues interfere. Expected values come
 * from a separately created project, whereas changes to app.project() affect what the sandbox
 * serves. Held responses keep a batch running while the operator does something else. The recorded
 * depositApplyResult requests are the final proof, because the messages alone don't show what was
 * sent.
 */
import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { waitingOf, withdrawalsOf } from '../sandbox/features/withdrawals'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
const project = createProjects().find(({ projectname }) => projectname === PROJECT)!
/**
 * Taken from the test's own copy, so it still describes the initial state after the app has
 * answered some of them.
 */
const waitingWithdrawals = waitingOf(project)

test('a batch only approves withdrawals that are selected and visible, and reports those that have failed', async ({
  app,
}) => {
  const { page, sandbox } = app
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const question = page.getByRole('dialog', { name: '同意提现' })
  // Goes from each card to its parent, so checkboxes outside the rows aren't counted.
  const selectedBoxes = page.getByRole('article').locator('..').getByRole('checkbox', { checked: true })
  const search = page.getByRole('searchbox')
  // This resident has spent the money since applying for the withdrawal.
  const uncoveredWithdrawal = waitingWithdrawals.find(({ resident, money }) => money > resident.balance)!
  const [first, second, rejected] = waitingWithdrawals.filter(each => each !== uncoveredWithdrawal)
  // The phone number picks the row, and the name picks the checkbox in it.
  const checkbox = ({ resident }: typeof uncoveredWithdrawal) =>
    page
      .locator('.selectable-row')
      .filter({ hasText: resident.phone })
      .getByRole('checkbox', { name: resident.name })

  await app.enter(PROJECT)
  // The list also contains withdrawals that residents applied for a long time ago.
  waitingOf(app.project(PROJECT)).at(-1)!.create_at = '2026-01-05 09:00:00'
  await app.open(`/pages/UserAdmin/UserDetail/UserDetail?userId=${first.resident.id}`)
  const balance = page.getByRole('article').first().getByText('￥')
  // The balance must have loaded before the approval, because this page stays open below the
  // others and has to show ￥0.00 at the end.
  await expect.poll(() => balance.innerText()).toBe('￥' + first.resident.balance.toFixed(2))
  await app.open('/pages/DepositAdmin/DepositApplyList/DepositApplyList')
  // The rows of the previous tab stay visible while the next ones are loading. They must not be selected.
  await page.getByRole('tab', { name: '已拒绝' }).click()
  await page.getByText('没有更多数据了').last().waitFor()
  // The delay keeps the rejected rows on the screen while the batch mode is started.
  sandbox.next('getDepositList', { after: 500 })
  await page.getByRole('tab', { name: '待处理' }).click()
  await button('批量处理').click()
  // Starting the batch mode selects all waiting rows, but none of the rejected ones that were
  // still visible.
  await expect.poll(() => selectedBoxes.count()).toBe(waitingWithdrawals.length)

  // Rows that a search removes are no longer selected, not even when they are shown again.
  await search.fill(first.resident.phone)
  await search.press('Enter')
  await expect.poll(() => selectedBoxes.count()).toBe(1)
  await search.fill('')
  await expect.poll(() => page.getByRole('article').count()).toBeGreaterThan(9)
  // All rows are back, but only the one that matched the search is still selected.
  expect(await selectedBoxes.count()).toBe(1)

  await checkbox(second).click()
  await checkbox(rejected).click()
  await checkbox(uncoveredWithdrawal).click()
  await button('一键同意').click()
  // One row was left from the search and three were added, which makes 4.
  await question.getByText('4笔').waitFor()
  // The s flag lets the dots match line breaks. The names must appear in the order in which the
  // requests are sent later.
  expect((await question.getByRole('listitem').allInnerTexts()).join()).toMatch(
    new RegExp([first, second, uncoveredWithdrawal].map(({ resident }) => resident.name).join('.*'), 's'),
  )
  await button('提交').click()
  await app.toast('请输入备注')
  await question.getByLabel('备注').fill('毕业离校')
  // A colleague rejects a selected withdrawal. The server might pay it nevertheless if it were approved now.
  withdrawalsOf(app.project(PROJECT)).find(({ id }) => id === rejected.id)!.status = 3
  // A paid withdrawal must disappear from the list, even if the list can't be reloaded.
  sandbox.next('getDepositList', { status: 502, body: '' })
  // Holds the response to the first approval, so the batch is still running during the next steps.
  const { until, release } = holdResponse()
  sandbox.next('depositApplyResult', { until })
  // The second click must not start another batch. As long as the first response is held, exactly
  // one request may exist.
  await button('提交').dblclick()
  await expect.poll(() => requestsTo(app, 'depositApplyResult').length).toBe(1)
  // The operator doesn't wait, and approves the second withdrawal of the batch on its own page. The batch hasn't
  // reached it yet.
  await app.open(`/pages/DepositAdmin/DepositDetail/DepositDetail?deposit_id=${second.id}`)
  // Dispatched events reach the buttons without the checks of a normal click, for instance whether
  // something covers them.
  await button('同意提现').dispatchEvent('click')
  await button('提交').last().dispatchEvent('click')
  // While the batch is running, the app refuses a separate approval. The batch then approves this
  // withdrawal itself, so only one request for it is recorded.
  await app.toast('正在处理，请稍候')
  release()
  const results = page.getByRole('dialog', { name: '处理结果' })
  // The first and second succeed. The one that the colleague rejected and the one without enough
  // balance fail.
  await results.getByText('处理完成。成功2条，失败2条。').waitFor()
  await results.getByText('该申请已处理').waitFor()
  await results.getByText(uncoveredWithdrawal.resident.name).waitFor()
  await results.getByText('余额不足').waitFor()
  // The withdrawal rejected by the colleague is missing here: it is reported as failed without an
  // approval being sent.
  expect(requestsTo(app, 'depositApplyResult')).toEqual(
    [first, second, uncoveredWithdrawal].map(({ id }) => ({
      id,
      status: '2',
      type: '2',
      desc: '毕业离校',
      systemUserId: expect.any(String),
    })),
  )
  await results.getByRole('button').click()
  await button('取消').last().click()
  await page.goBack()
  await checkbox(first).waitFor({ state: 'detached' })
  // The two failed withdrawals stay selected, so the operator can deal with them next.
  expect(await selectedBoxes.count()).toBe(2)
  expect(await checkbox(uncoveredWithdrawal).isChecked()).toBe(true)
  // The remark of the approval isn't suggested for a rejection. If the connection breaks, the form keeps the remark for
  // the next attempt.
  await button('一键拒绝').click()
  expect(await page.getByLabel('备注').inputValue()).toBe('')
  await page.getByLabel('备注').fill('余额已用完')
  // The details are requested before the answer is sent. If the first request is lost, nothing was
  // sent; if the second one is lost, the result is unknown. The form must keep the remark in both
  // cases.
  for (const [endpoint, text] of [
    ['getDepositListDetail', '没有发出'],
    ['depositApplyResult', '没有收到回复'],
  ] as const) {
    sandbox.next(endpoint, { drop: true })
    await button('提交').click()
    await results.getByText(text).first().waitFor()
    await results.getByRole('button').click()
    await button('一键拒绝').click()
    expect(await page.getByLabel('备注').inputValue()).toBe('余额已用完')
  }
  await button('取消').click()

  await page.goBack()
  await expect.poll(() => balance.innerText()).toBe('￥0.00')
})

test('after a lost response, a withdrawal is only approved once, and the remark of a rejection is kept', async ({
  app,
}) => {
  const { page, sandbox } = app
  const open = ({ id }: { id: string }) =>
    app.open(`/pages/DepositAdmin/DepositDetail/DepositDetail?deposit_id=${id}`)
  // Pages that were opened earlier stay in the document, so the heading is taken from the last
  // one.
  const state = page.locator('.open-page').last().getByRole('heading', { level: 2 })
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const remark = page.getByLabel('备注')
  await app.enter(PROJECT)
  const { id, balance } = waitingWithdrawals[0].resident
  await app.open(`/pages/UserAdmin/UserDetail/UserDetail?userId=${id}`)
  const shownBalance = page.getByRole('article').first().getByText('￥')
  await expect.poll(() => shownBalance.innerText()).toBe('￥' + balance.toFixed(2))
  await app.open('/pages/DepositAdmin/DepositAdmin')
  const figures = page.getByRole('listitem').filter({ hasText: '待处理笔数' })
  await figures.getByText(`${waitingWithdrawals.length}`, { exact: true }).waitFor()
  await button('昨天').click()
  await expect.poll(() => requestsTo(app, 'getDepositData').at(-1)!.start_time).toMatch(/ 00:00:00$/)
  // Returns to the total, because the counts below refer to all waiting withdrawals and not to
  // those of yesterday.
  await button('总览').click()

  await open(waitingWithdrawals[0])
  await button('同意提现').click()
  await page.getByRole('group', { name: '提现类型' }).getByRole('button').click()
  await page.getByRole('dialog', { name: '提现类型' }).getByText('人工提现').click()
  await remark.fill('现金已当面付清')
  const manualQuestion = page.getByRole('dialog', { name: '提示' })
  await button('提交').click()
  await manualQuestion.getByText('无法线上直接退款').waitFor()
  // Cancelling the question must lead back to the form with the remark intact, and must not send
  // anything.
  await manualQuestion.getByRole('button', { name: '取消' }).click()
  await manualQuestion.waitFor({ state: 'hidden' })
  expect(await remark.inputValue()).toBe('现金已当面付清')
  // The server carries out the approval, but its response is lost. The app must find that out and
  // report success instead of sending it again.
  sandbox.next('depositApplyResult', { drop: 'done' })
  await button('提交').click()
  await manualQuestion.getByRole('button', { name: '确定' }).click()
  await app.toast('处理成功~')
  await figures.getByText(`${waitingWithdrawals.length - 1}`, { exact: true }).waitFor()
  // The array must match in length, too, so this also proves that there was only one request.
  expect(requestsTo(app, 'depositApplyResult')).toMatchObject([{ status: '2', type: '1' }])
  // The resident's page, which is still open below, shows the new balance.
  await page.goBack()
  await expect.poll(() => shownBalance.innerText()).toBe('￥0.00')
  await app.open('/pages/DepositAdmin/DepositAdmin')

  await open(waitingWithdrawals[1])
  await button('拒绝提现').click()
  await button('提交').click()
  await app.toast('请输入备注')
  await remark.fill('重复申请')
  // This time the request doesn't arrive at all, so the withdrawal is still waiting and can be
  // submitted again.
  sandbox.next('depositApplyResult', { drop: true })
  await button('提交').click()
  await app.toast('没有收到回复，操作可能已完成，请核对')
  // The remark isn't entered again. An empty one would be refused, so success shows that the form
  // has kept it.
  await button('提交').click()
  // One withdrawal has been approved and one rejected, so two fewer are waiting.
  await figures.getByText(`${waitingWithdrawals.length - 2}`, { exact: true }).waitFor()
  // Searches the test's own copy, which the rejection above hasn't changed, so this is a
  // withdrawal that was rejected from the start.
  const rejectedWithdrawal = withdrawalsOf(project).find(
    each => each.status === 3 && each.refund_method === 1,
  )!
  for (const each of [waitingWithdrawals[1], rejectedWithdrawal]) {
    await open(each)
    await expect.poll(() => state.first().innerText()).toBe('已拒绝')
  }
})

test('closing the dialog stops a running batch: the remaining withdrawals are not answered', async ({
  app,
}) => {
  const { page, sandbox } = app
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await app.enter(PROJECT)
  await app.open('/pages/DepositAdmin/DepositApplyList/DepositApplyList')
  await page.getByRole('tab', { name: '待处理' }).click()
  // All rows must have loaded before the batch mode starts, since it selects the rows that are
  // shown.
  await expect.poll(() => page.getByRole('article').count()).toBe(waitingWithdrawals.length)
  await button('批量处理').click()
  await button('一键同意').click()
  await page.getByLabel('备注').fill('毕业离校')
  const { until, release } = holdResponse()
  sandbox.next('depositApplyResult', { until })
  await button('提交').click()
  await expect.poll(() => requestsTo(app, 'depositApplyResult').length).toBe(1)
  // Going back closes the dialog while the first approval is still unanswered. The response is
  // released only after that, so the batch must notice that it should stop.
  await page.goBack()
  await page.getByRole('dialog', { name: '同意提现' }).waitFor({ state: 'hidden' })
  release()
  const results = page.getByRole('dialog', { name: '处理结果' })
  // With 5 waiting withdrawals, for example, the first would be answered and the other 4 listed as
  // not sent.
  await results.getByText(`其余${waitingWithdrawals.length - 1}条请核对`).waitFor()
  expect(await results.getByText('没有发出').count()).toBe(waitingWithdrawals.length - 1)
  expect(requestsTo(app, 'depositApplyResult')).toHaveLength(1)
})
