/*
 * Checks the page with a project's payment accounts and the form for a new one, from loading
 * errors and empty lists to a link with made-up data. The first test compares the whole visible
 * text of the topmost page, so an account group too many fails it, too. Responses are prepared
 * with `sandbox.next` before the step that requests them.
 */
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { requestsTo, test } from './app'

test('the maintenance group sees the accounts for incoming and outgoing payments', async ({ app }) => {
  const { page, sandbox } = app
  const main = page.locator('.open-page').last().locator('main')
  const texts = async () => (await main.innerText()).replace(/\s+/g, ' ')
  await app.enter('南山职业技术学院', phones.maintainer)
  await page.getByRole('navigation').getByRole('button', { name: '功能' }).click()
  sandbox.next('getsystemaccount', { error: 'server_error' })
  await page.getByRole('button', { name: '账户信息' }).click()
  await main.getByRole('button', { name: '重新加载' }).click()
  await main.getByText('提现/付款账户').waitFor()
  expect(requestsTo(app, 'getFuncConfig').at(-1)).toEqual({ platform: '0' })
  // The response also contains other groups of accounts. The page must not show them.
  const holder = '清源校园服务有限公司'
  expect(await texts()).toMatch(
    new RegExp(
      `^收款账户 \\(充值描述：.+\\) ${holder} pay103@example.com ${holder} 1620240175 ` +
        `${holder} 6228 \\*{4} \\*{4} 0017 提现/付款账户 ${holder} 6228480120240175001$`,
    ),
  )

  await main.getByRole('button', { name: '6228 ****' }).click()
  await page.getByRole('heading', { name: '银行卡账户' }).waitFor()
  expect(await texts()).toBe(`姓名 ${holder} 银行卡号 6228 **** **** 0017`)
  // One group has no list and the other is missing. Both must lead to the message for an empty
  // section.
  sandbox.next('getsystemaccount', { data: [{ title: '付款账户', accountList: null }] })
  await app.open('/pages/AccountInfo/AccountInfo')
  await main.getByText('暂未设置收款账户').waitFor()
  await main.getByText('暂未设置提现付款账户').waitFor()
  // A link must not be able to show a fake account as the project's.
  await app.open('/pages/AccountInfo/AccountDetail/AccountDetail?account=%7B"name":"李四"%7D')
  // The address changes only some time after opening, so it is polled. It is decoded because the
  // browser percent-encodes Chinese characters.
  await expect.poll(() => decodeURI(page.url())).not.toMatch('李四')
  expect(await texts()).toMatch(/^收款账户 .*暂未设置收款账户/)
})

test("the new account form checks its fields, and says that it can't save them yet", async ({ app }) => {
  const { page } = app
  await app.enter('南山职业技术学院')
  await app.open('/pages/AccountInfo/AccountAdd/AccountAdd?type=1')
  const add = page.getByRole('button', { name: '确认添加' })
  // The fields keep their entries between the rows, so each row gets one step further: with only
  // the name filled in, the second one stops at the account.
  for (const [label, entry, message] of [
    ['姓名', '', '请输入姓名'],
    ['姓名', '王雪', '请输入正确的支付宝账号'],
    ['账号', 'xue@example.com', '请输入验证码'],
    ['验证码', '123456', '暂不支持添加账户'],
  ]) {
    await page.getByLabel(label).fill(entry)
    await add.click()
    await app.toast(message)
  }
})
