/*
 * Adds entries to two lists, test results and damage symptoms, deletes one of them again, and
 * compares the requests that were sent with what the page showed. Some input is rejected by the
 * page and some by the server, and the request log at the end tells the two apart.
 */
import { expect } from 'vitest'
import { requestsTo, test } from './app'

test('symptoms and test results are added, rejected if they exist already, and deleted', async ({ app }) => {
  const { page, sandbox } = app
  const dialog = page.getByRole('dialog')
  const confirm = dialog.getByRole('button', { name: '确认' })
  const remove = (name: string) => page.getByRole('button', { name: '删除' + name })
  await app.enter('东湖校区浴室')
  await app.open('/pages/DamageCenter/DamageCenter')
  await remove('不出水').waitFor()

  await page.getByRole('button', { name: '新增' }).click()
  for (const [text, message] of [
    ['null', '请输入正确的内容'],
    ['  ', '添加内容不能为空'],
    [' 不出水 ', '添加内容已存在'],
  ]) {
    await dialog.getByRole('textbox').fill(text)
    await confirm.click()
    await app.toast(message)
  }
  await dialog.getByRole('textbox').fill('漏电')
  // A colleague has added the same name meanwhile. What was typed must stay.
  sandbox.next('addTestResult', { error: 'record_exists' })
  await confirm.click()
  await app.toast('记录已存在')
  await confirm.click()
  await app.toast('添加成功~')
  await remove('漏电').waitFor()

  // Both lists can contain the same name.
  await page.getByRole('tab', { name: '损坏症状' }).click()
  await remove('花洒不出水').waitFor()
  await page.getByRole('button', { name: '新增' }).click()
  await dialog.getByRole('textbox').fill('漏电')
  await confirm.click()
  // The button for the same name in the other list matches too. The last match belongs to the
  // symptoms, which the empty log of deleteTestResult confirms below.
  await remove('漏电').last().click()
  await dialog.getByText('确定删除此症状吗?').waitFor()
  await confirm.click()
  await app.toast('删除成功~')
  await expect.poll(() => remove('漏电').count()).toBe(1)
  await page.getByRole('tab', { name: '测试状况' }).click()
  await remove('漏电').waitFor()

  // The rejected attempt, its repetition and the added symptom make three requests. The three
  // inputs rejected in the loop sent none.
  expect(requestsTo(app, 'addTestResult', 'addDamage')).toEqual([
    { name: '漏电' },
    { name: '漏电' },
    { name: '漏电' },
  ])
  expect(requestsTo(app, 'deleteTestResult')).toEqual([])
  expect(requestsTo(app, 'deleteDamage')).toHaveLength(1)
})
