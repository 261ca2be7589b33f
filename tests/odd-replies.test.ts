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
  /** Does what makes the app ask for something. */
  const asks = async (key: Endpoint, action: () => Promise<unknown>) => {
    const count = () => sandbox.calls.filter(call => call.key === key).length
    const before = count()
    await action()
    await expect.poll(count).toBeGreaterThan(before)
  }
  const notBlank = async () => {
    await page.waitForTimeout(200)
    expect((await page.locator('.open-page').last().innerText()).trim()).not.toBe('')
  }

  await page.getByLabel('手机号').first().fill('13800000001')
  await page.getByLabel('验证码').first().fill('123456')
  for (const data of [...odd, { userinfo: [] }]) {
    sandbox.next('login', { data })
    await asks('login', () => page.getByRole('button', { name: '登录' }).click())
  }
  await app.toast('服务器开小差了!')
  await app.signIn()
  for (const data of odd) {
    sandbox.next('getUserProjects', { data })
    await asks('getUserProjects', () => app.start('/views/Login/CutProject/CutProject'))
    await notBlank()
  }
  await app.start('/views/Login/CutProject/CutProject')
  await app.chooseProject('南山职业技术学院')
  for (const data of odd) {
    answerAll(['CheckAppVersion', 'userinfo', 'getAdminList', 'refresh_token'], data)
    await asks('refresh_token', () => page.reload())
    await notBlank()
  }
})
