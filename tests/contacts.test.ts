/*
 * Edits two contacts in the same dialog and compares the requests with what was typed. The first
 * contact passes through the form's own checks, then a rejected save, then a successful one. The
 * second shows that missing times stay missing.
 */
import { expect } from 'vitest'
import { requestsTo, test } from './app'

test('if the server rejects a change to a contact, the form keeps what was typed', async ({ app }) => {
  const { page, sandbox } = app
  const cards = page.getByRole('article')
  const dialog = page.getByRole('dialog', { name: '修改客服' })
  const field = (name: string) => dialog.getByLabel(name)
  const confirm = dialog.getByRole('button', { name: '确定' })
  await app.enter('南山职业技术学院')
  await app.open('/pages/CustomerService/CustomerService')

  const search = page.getByRole('searchbox')
  await search.fill('400a')
  await search.press('Enter')
  await app.toast('请输入正确的手机号')
  await cards.nth(2).waitFor()
  // The single request stems from opening the page: the invalid search text was stopped before it
  // reached the server.
  expect(requestsTo(app, 'getCoutomerServiceList')).toEqual([{ search: '' }])

  // This contact has no weekdays yet.
  await cards.filter({ hasText: '欧阳师傅' }).getByRole('button', { name: '修改' }).click()
  // An entry with a message must be refused on confirming. One without stays in the form for the
  // final save, so each field ends on a valid value: 101 characters fail, 100 pass.
  for (const [name, text, message] of [
    ['备注', '长'.repeat(101), '备注最大字符长度为100'],
    ['备注', '长'.repeat(100)],
    ['客服电话', '1380000.001', '请输入正确的手机号'],
    ['客服电话', ' +86 138-0000-0009 '],
    ['客服名称', '欧', '客服名字长度只能是2-5位'],
    ['客服名称', ' 欧阳 '],
  ]) {
    await field(name).fill(text)
    if (!message) continue
    await confirm.click()
    await app.toast(message)
  }
  // Wednesday is tapped before Monday. The request keeps that order as `3,1`, while the card sorts
  // the days.
  await dialog.getByRole('button', { name: '周三' }).click()
  await dialog.getByRole('button', { name: '周一' }).click()
  // The error applies to the next call alone, so the second tap on "确定" succeeds with unchanged
  // input.
  sandbox.next('updateCoutomerService', { error: 'error_server' })
  await confirm.click()
  await page.getByRole('alert').waitFor()
  expect(await field('客服名称').inputValue()).toBe('欧阳')
  await confirm.click()
  await app.toast('修改成功~')
  await dialog.waitFor({ state: 'hidden' })
  await cards.filter({ hasText: '13800000009' }).getByText('(周一、周三)-08:00 ~ 20:00').waitFor()

  const [rejectedRequest, savedRequest] = requestsTo(app, 'updateCoutomerService')
  // Equal requests prove that the failure changed nothing in the form.
  expect(rejectedRequest).toEqual(savedRequest)
  expect(savedRequest.data).toMatchObject({
    name: '欧阳',
    weeks: '3,1',
    start_time: '08:00:00',
    end_time: '20:00:00',
  })

  // This contact has no times yet, and must be saved without them.
  await cards.filter({ hasText: '报修热线' }).getByRole('button', { name: '修改' }).click()
  await field('客服电话').fill('4000000000')
  await confirm.click()
  await cards.filter({ hasText: '4000000000' }).waitFor()
  expect(requestsTo(app, 'updateCoutomerService').at(-1)!.data).toMatchObject({
    start_time: null,
    end_time: null,
  })
})
