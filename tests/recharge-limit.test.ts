/*
 * Drives the top-up limit page in a browser against a sandbox server, first with the maintainer's
 * account and then with the one that `enter` uses by default. The first test is one continuous
 * session: the maximum of 60 set early on decides which amounts are accepted later, so its steps
 * can't be reordered. Faults are planted with `sandbox.next` just before the tap that meets them,
 * and the logged requests at the end show which input got as far as the server.
 */
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { requestsTo, test } from './app'

test('the operations group can change the maximum, and add top-up amounts up to it', async ({ app }) => {
  const { page, sandbox } = app
  const amounts = () => page.getByRole('listitem').allInnerTexts()
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const confirm = () => page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  // A locator is looked up again at each use, so this one serves both the dialog for the maximum
  // and the one for a new amount.
  const amountField = page.getByRole('dialog').getByRole('textbox')
  await app.enter('东湖校区浴室', phones.maintainer)
  // If the maximum can't be loaded, the page has nothing to edit.
  sandbox.next('getrechargequotamax', { status: 502, body: '' })
  await app.open('/pages/RechargeLimit/RechargeLimit')
  await button('重新加载').click()

  await button('修改').click()
  expect(await amountField.inputValue()).toBe('500')
  // A rejected value leaves the dialog open, so the next value can be typed without tapping 修改
  // again.
  await amountField.fill('0.5')
  await confirm()
  await app.toast('最大充值面额必须大于0,且不能为小数！')
  await amountField.fill('12345')
  await confirm()
  await app.toast('最大充值面额最多4位数')
  await amountField.fill('60')
  await confirm()
  await page.getByText('最大充值面额 60 元').waitFor()

  await button('增加').click()
  for (const [text, message] of [
    ['', '充值金额必须大于0,且不能为小数！'],
    ['61', '充值金额不能大于最大充值额'],
    ['50', '充值额度已存在'],
  ]) {
    await amountField.fill(text)
    await confirm()
    await app.toast(message)
  }
  await amountField.fill('60')
  // The amount is added, but the response is lost.
  sandbox.next('addrechargequota', { drop: 'done' })
  await confirm()
  await app.toast('添加成功')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await button('删除￥10').click()
  await page.getByText('确定删除金额为10的充值金额吗？').waitFor()
  await confirm()
  await app.toast('删除成功')
  await expect.poll(amounts).toEqual(['￥20', '￥30', '￥50', '￥60', '￥100', '￥200'])
  // Of the rejected inputs, only the duplicate 50 appears here. 0.5, 12345, the empty text and 61
  // are stopped before a request is made.
  expect(requestsTo(app, 'setrechargequotamax', 'addrechargequota', 'deleterechargequota')).toEqual([
    { quota: '60' },
    { quota: '50', gift_value: '0' },
    { quota: '60', gift_value: '0' },
    { quota: '10' },
  ])
})

test('other operators can see the maximum, but not change it', async ({ app }) => {
  const { page } = app
  await app.enter('东湖校区浴室')
  await app.open('/pages/RechargeLimit/RechargeLimit')
  await page.getByRole('button', { name: '增加' }).waitFor()
  // `count` doesn't wait, so the line above first makes sure that the buttons have been drawn.
  // Otherwise 0 could just mean a page that is still loading.
  expect(await page.getByRole('button', { name: '修改' }).count()).toBe(0)
})
