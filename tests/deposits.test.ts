/*
 * Refunds the card deposits of two residents in one long run, and checks that each refund is sent
 * once, whatever happens to the responses. The residents are picked from a separately created copy
 * of the projects, so the sandbox must create the same people each time. The steps build on each
 * other: the refunds of `second` and then `first` are compared with the request log, and the one
 * of `second` is then searched for in the records.
 */
import { expect } from 'vitest'
import { createProjects, phones, userId } from '../sandbox/data'
import { residentsOf, staffOf } from '../sandbox/features/residents'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
const project = createProjects().find(({ projectname }) => projectname === PROJECT)!
const residentsWithDeposit = residentsOf(project).filter(({ card_deposit }) => card_deposit)
/**
 * A resident with a cloud card is refused a refund, so this one serves for the refusal. The two
 * below have a deposit but no cloud card.
 */
const cardHolder = residentsWithDeposit.find(({ cloud_card_id, phone }) => cloud_card_id && phone)!
const [first, second] = residentsWithDeposit.filter(({ cloud_card_id }) => !cloud_card_id)

test('a deposit is refunded once to the selected resident, and listed in the records', async ({ app }) => {
  const { page, sandbox } = app
  const phone = page.getByLabel('手机号', { exact: true })
  const find = () => page.getByRole('button', { name: '查询' }).click()
  const startRefund = () => page.getByRole('button', { name: '确认退押' }).click()
  const dialog = page.getByRole('dialog', { name: '确认退押' })
  await app.enter(PROJECT)
  await app.open('/pages/ArtificialReturnDeposit/ArtificialReturnDeposit')
  await find()
  await app.toast('请先输入手机号')

  // One phone number yields three residents here, so the page has to offer a choice. The card
  // holder comes first and is refused before another one is selected.
  const rows = [cardHolder, first, second].map(resident => staffOf(project, resident))
  // The residents are loaded again at each tap.
  for (let times = 0; times < 3; times++)
    sandbox.next('queryuserinfobyphoneorname', { data: { rows, count: 3 } })
  await phone.fill(second.phone)
  await find()
  await startRefund()
  await app.toast('已绑定云卡用户无法退押金')
  await page.getByRole('radio', { name: second.name }).last().click()
  // The deposit is refunded, but the response is lost. The app finds the refund in the records, and doesn't send it
  // again.
  sandbox.next('refunddeposit', { drop: 'done' })
  await startRefund()
  await dialog.getByText(second.phone).waitFor()
  // The double click must not refund twice. The complete list of requests below would show a
  // second one.
  await dialog.getByRole('button', { name: '确定' }).dblclick()
  await app.toast('退押成功~')
  await dialog.waitFor({ state: 'hidden' })
  await page.getByRole('article').getByText('¥0', { exact: true }).waitFor()
  await startRefund()
  await app.toast('当前用户无押金')

  // The deposit is refunded, but the resident can't be reloaded. The page offers to try again.
  await phone.fill(first.phone)
  await find()
  await startRefund()
  await dialog.getByText(first.phone).waitFor()
  // Queue this only when the dialog is open. The taps on 查询 and 确认退押 load the residents too, and
  // would use up the fault.
  sandbox.next('queryuserinfobyphoneorname', { status: 502, body: '' })
  await dialog.getByRole('button', { name: '确定' }).click()
  await app.toast(`${first.name}退押20.00元：退押成功~`)
  await dialog.waitFor({ state: 'hidden' })
  await page.getByRole('button', { name: '用户信息未更新，点击重试' }).click()
  await page.getByRole('article').getByText('¥0', { exact: true }).waitFor()
  const system_user_id = userId(phones.manager, project)
  // The order is that of the refunds, and the lost response has not caused a third request.
  expect(requestsTo(app, 'refunddeposit')).toEqual(
    [second, first].map(({ id }) => ({ staff_id: id, system_user_id, refund_deposit: '20' })),
  )
  await page.getByRole('button', { name: '清除' }).click()
  await page.getByRole('article').waitFor({ state: 'hidden' })

  await page.getByRole('button', { name: '退押记录' }).click()
  await page.getByRole('article').first().waitFor()
  const search = page.getByRole('searchbox')
  // Groups the digits as people write them: 12345678901 becomes "123 4567 8901". The request must
  // contain the number without spaces.
  await search.fill(second.phone.replace(/(...)(....)/, '$1 $2 '))
  await search.press('Enter')
  await expect
    .poll(() => page.getByRole('article').allInnerTexts())
    .toEqual([expect.stringContaining('￥20')])
  expect(await page.getByRole('listitem').first().innerText()).toMatch(/20\.00\s*退押总额/)
  await search.fill('没有这个人')
  await search.press('Enter')
  await page.getByRole('paragraph').filter({ hasText: '暂无数据' }).waitFor()
  expect(await page.getByRole('listitem').first().innerText()).toMatch(/0\.00\s*退押总额/)
  // Digits are sent as the phone number and other text as the name, while the field that isn't
  // used stays empty.
  expect(requestsTo(app, 'refunddepositrecords').slice(-2)).toMatchObject([
    { staff_name: '', staff_phone: second.phone },
    { staff_name: '没有这个人', staff_phone: '' },
  ])
})
