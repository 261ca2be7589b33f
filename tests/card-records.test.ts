/*
 * Opens the pages with card records in a browser and checks which rows each tab shows and what it
 * asks the sandbox server for. Expected names and amounts come from `createProjects`, called here
 * apart from the app, so they only match if it produces the same records both times. Responses
 * queued with `sandbox.next` are used up in order by later requests to the same endpoint, so they
 * must be queued before the action that triggers them. `requestsTo` accumulates during a test,
 * which is why the expected counts and positions depend on the steps before.
 */
import { expect } from 'vitest'
import { createProjects, operatorOf, phones, userId } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { cardEventsOf } from '../sandbox/features/cards'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
const project = createProjects().find(({ projectname }) => projectname === PROJECT)!
/**
 * `indexTab=2` opens 挂失 and `indexTab=4` opens 退卡.
 */
const RECORDS = '/pages/CloudCardSystem/CardRecords/CardRecords'

test('each tab only shows its own records, and can only be opened with its permission', async ({ app }) => {
  const { page, sandbox } = app
  const tab = (name: string) => page.getByRole('tab', { name })
  const cards = page.getByRole('article')
  // Without code 51, the operator may use the other tabs, but 退卡 has to be refused.
  const codes = operatorOf(phones.manager).permissions.filter(code => code !== 51)
  const operator = userId(phones.manager, project)
  await app.enter(PROJECT)
  // The permissions are loaded at the start, and again before a tap is rejected.
  for (let i = 0; i < 2; i++)
    sandbox.next('userinfo', { data: { id: operator, permissions: codes.map(code => ({ code })) } })
  await app.start(RECORDS + '?indexTab=2')
  await cards.first().getByText('挂失时间').waitFor()

  // Neither the rows of the previous tab nor its late response may appear on the next tab.
  const [lossResponse, recoveryResponse] = [holdResponse(), holdResponse()]
  // The first held response belongs to the search on 挂失, the second to the switch to 解挂. Both tabs
  // use this endpoint, so the order of these two lines decides which tab gets which response.
  sandbox.next('listreportlosscarddetail', { until: lossResponse.until })
  sandbox.next('listreportlosscarddetail', { until: recoveryResponse.until })
  await page.getByRole('searchbox').fill('王')
  await page.getByRole('searchbox').press('Enter')
  // The first request loaded the tab, the second is the search. Switching the tab before the
  // second one was sent would give it the wrong held response.
  await expect.poll(() => requestsTo(app, 'listreportlosscarddetail').length).toBe(2)
  await tab('解挂').click()
  await expect.poll(() => requestsTo(app, 'listreportlosscarddetail').length).toBe(3)
  // The wait has to start before the release, or the response could arrive unnoticed.
  const lateResponse = page.waitForResponse(/report_loss/)
  lossResponse.release()
  await (await lateResponse).finished()
  // The page needs a moment to process the late response. Without this pause, the count could be
  // zero just because nothing has been rendered yet.
  await page.waitForTimeout(200)
  expect(await cards.count()).toBe(0)
  recoveryResponse.release()
  await cards.first().getByText('解挂时间').waitFor()

  // A filter applies to all tabs, although some of the lists expect the operator's name instead of the id.
  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByRole('group', { name: '经办人' }).getByRole('button').click()
  await page.getByRole('button', { name: '陈晓岚' }).click()
  await page.getByRole('button', { name: '查询' }).click()
  await expect.poll(() => requestsTo(app, 'listreportlosscarddetail').length).toBe(4)
  // This empties the name search but keeps the operator filter, so 补卡 is queried with an empty
  // `staff_name` and still with 陈晓岚.
  await page.getByRole('button', { name: '清除' }).click()
  await tab('补卡').click()
  await cards.first().getByText('补卡时间').waitFor()
  await tab('退卡').click()
  await app.toast('权限不足')
  // The refused tap must leave the previous tab selected, with its rows.
  expect(await tab('补卡').getAttribute('aria-selected')).toBe('true')
  expect(await cards.first().textContent()).toContain('补卡时间')
  await app.open(RECORDS + '?indexTab=4')
  await app.toast('权限不足')
  // Neither the tap nor the direct address may request any refund records.
  expect(requestsTo(app, 'listrefundcardreport')).toEqual([])
  // The fourth request is the one sent after choosing the operator. This list gets the operator's
  // id in `createby_name`, while 补卡 gets the name in the field of the same name.
  const [, , , filteredQuery] = requestsTo(app, 'listreportlosscarddetail')
  expect(filteredQuery).toMatchObject({ type: '1', staff_name: '王', createby_name: operator })
  expect(requestsTo(app, 'realloccloudcardrecord')).toMatchObject([
    { staff_name: '', createby_name: '陈晓岚' },
  ])
})

test('a returned card is found by the name of its resident, and shows the refund', async ({ app }) => {
  const { page } = app
  // Events without a refund are skipped, so that the amount below isn't zero.
  const { resident, refund } = cardEventsOf(project).find(({ kind, refund }) => kind === 'return' && refund)!
  await app.enter(PROJECT)
  await app.open(RECORDS + '?indexTab=4')
  await page.getByRole('searchbox').fill(resident.name)
  await page.getByRole('searchbox').press('Enter')
  const card = page.getByRole('article').filter({ hasText: resident.name })
  await card.getByText(`￥${refund.toFixed(2)}`).waitFor()
})

test('records of binding and unbinding show who did it, for all cards or a single one', async ({ app }) => {
  const { page, sandbox } = app
  const emptyId = '00000000-0000-0000-0000-000000000000'
  const record = { create_at: '2026-03-01 08:00:00', staff_name: '欧阳小满', cloud_card_id: 'C1' }
  // Although this row has a `create_by_name`, the list of unbindings must show the resident, 欧阳小满,
  // as the operator.
  const recordByResident = { ...record, type: 2, create_by: emptyId, create_by_name: '无名' }
  const rows = [
    recordByResident,
    { ...record, type: 2, create_by: 'a', create_by_name: '林工', staff_name: 'NULL' },
  ]
  const cards = page.getByRole('article')
  await app.enter(PROJECT)
  sandbox.next('cloudcardbindrecord', { data: { rows, count: 2 } })
  await app.open('/pages/CloudCardSystem/BindUnbind/BindUnbind?indexTab=2')
  await page.getByText('解绑总数：2').waitFor()
  // Rows that were just rendered have no `innerText` before the browser considers them visible.
  expect(await cards.nth(0).textContent()).toMatch(/经办人\s*欧阳小满/)
  // The text 'NULL' as a name must appear as 无. `[^]*` also matches line breaks between the two
  // fields.
  expect(await cards.nth(1).textContent()).toMatch(/姓名\s*无[^]*经办人\s*林工/)

  // Only the first query gets this row. The one for 解绑次数 is answered from the sandbox's own data,
  // which has no records of card C1.
  sandbox.next('cloudcardbindrecord', { data: { rows: [{ ...recordByResident, type: 1 }], count: 1 } })
  await app.start('/pages/CloudCardSystem/TiedCardRecord/TiedCardRecord?cardId=C1')
  await page.getByText('总记录：1条').waitFor()
  await expect.poll(() => cards.innerText()).toMatch(/绑卡人\s*无/)
  await page.getByRole('tab', { name: '解绑次数' }).click()
  await page.getByText('暂无绑卡记录').waitFor()
  // The page for all cards sends an empty card id, the other one sends the id from its address
  // with both types.
  expect(requestsTo(app, 'cloudcardbindrecord')).toMatchObject([
    { type: '2', cloud_card_id: '' },
    { type: '1', cloud_card_id: 'C1' },
    { type: '2', cloud_card_id: 'C1' },
  ])
})
