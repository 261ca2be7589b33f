import type { Endpoint } from '../src/api/paths'
import { expect } from 'vitest'
import { test } from './app'

const odd = [
  true,
  7,
  '',
  '热水',
  [],
  [null, 3, {}],
  {},
  { data: [null, {}, { project_name: 7 }] },
  { project: 'x' },
]

test('no reply, whatever it holds, leaves a blank page or an error', async ({ app }) => {
  const { page, sandbox } = app
  const answerAll = (keys: Endpoint[], data: unknown) => keys.forEach(key => sandbox.next(key, { data }))
  const notBlank = async () =>
    expect((await page.locator('.open-page').last().innerText()).trim()).not.toBe('')

  await page.getByLabel('手机号').first().fill('13800000001')
  await page.getByLabel('验证码').first().fill('123456')
  const tries = () => sandbox.calls.filter(({ key }) => key === 'login').length
  for (const data of [...odd, { userinfo: [] }]) {
    const before = tries()
    sandbox.next('login', { data })
    await page.getByRole('button', { name: '登录' }).click()
    await expect.poll(tries).toBe(before + 1)
  }
  await app.toast('服务器开小差了!')
  await app.signIn()
  for (const data of odd) {
    sandbox.next('getUserProjects', { data })
    await app.start('/views/Login/CutProject/CutProject')
    await page.waitForTimeout(200)
    await notBlank()
  }
  await app.start('/views/Login/CutProject/CutProject')
  await app.chooseProject('南山职业技术学院')
  for (const data of odd) {
    answerAll(['CheckAppVersion', 'userinfo', 'getAdminList', 'refresh_token'], data)
    await page.reload()
    await page.waitForTimeout(300)
    await notBlank()
  }
})
