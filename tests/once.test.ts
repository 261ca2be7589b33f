import type { Locator } from 'playwright-core'
import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { heldBack } from '../sandbox/faults'
import { residentsOf } from '../sandbox/features/residents'
import type { Endpoint } from '../src/api/paths'
import { pause } from '../src/utils/timing'
import { asked, test, type App } from './app'

const PROJECT = '南山职业技术学院'
const [resident] = residentsOf(createProjects().find(({ projectname }) => projectname === PROJECT)!)

interface Thing {
  /** What must arrive once. */
  key: Endpoint
  path: string
  /** Opens its form, and gives the field of what tells one from another. */
  begin(app: App): Promise<Locator>
  texts: string[]
  button: string | RegExp
  done: string
}

const things: Record<string, Thing> = {
  money: {
    key: 'artificialrecharge',
    path: '/pages/ArtificialTopUp/ArtificialTopUp',
    async begin({ page }) {
      await page.getByLabel('手机号').fill(resident.phone)
      await page.getByRole('button', { name: '查询' }).click()
      await page.getByRole('button', { name: '确定' }).click()
      return page.getByLabel('输入金额')
    },
    texts: ['1', '2', '3', '4', '5'],
    // It tells the amount, too.
    button: /^充值/,
    done: '充值成功~',
  },
  'a role, made in a dialog,': {
    key: 'addRoleInfo',
    path: '/pages/RoleAdmin/RoleAdmin',
    async begin({ page }) {
      await page.getByRole('button', { name: '添加' }).click()
      return page.getByLabel('角色名称')
    },
    texts: ['保洁', '巡检', '维修', '值班', '客服'],
    button: '确定',
    done: '添加成功~',
  },
  'a notice': {
    key: 'savenotice',
    path: '/pages/NoticeAdmin/AddNotice/AddNotice',
    async begin({ page }) {
      await page.getByRole('textbox', { name: '内容' }).click()
      await page.keyboard.type('周五')
      return page.getByLabel('标题')
    },
    texts: ['停水', '停电', '停气', '停网', '停课'],
    button: '立即保存',
    done: '新增成功~',
  },
}

test.for(Object.entries(things))(
  '%s arrives once, whatever becomes of the answer',
  async ([, thing], { app }) => {
    const { page, sandbox } = app
    const { key, path, begin, texts, button, done } = thing
    const question = page.getByRole('dialog', { name: '提示' })
    const send = () => page.getByRole('button', { name: button, exact: true }).click()
    const isThere = (count: number) => expect.poll(() => asked(app, key).length).toBe(count)
    const fill = async (text: string) => {
      const field = await begin(app)
      await field.fill(text)
      return field
    }
    /** It arrives only once nobody looks for it any more. */
    const lose = async () => {
      const { until, release } = heldBack()
      sandbox.next(key, { late: until })
      await send()
      await app.lookInVain()
      release()
    }
    const decline = async (text: string) => {
      await question.getByText(text).waitFor()
      await question.getByRole('button', { name: '取消' }).click()
      await question.waitFor({ state: 'hidden' })
    }
    const clock = await app.takeClock()
    await app.enter(PROJECT)

    // The answer is lost, or the request is late: then the first look comes too early.
    for (const [at, fault] of [{ drop: 'done' as const }, { late: 200 }].entries()) {
      await app.open(path)
      await fill(texts[at])
      sandbox.next(key, fault)
      await send()
      await isThere(at + 1)
      await clock.runFor(1500)
      await app.toast(done)
    }

    // The text is corrected before the second tap.
    await app.open(path)
    const field = await fill(texts[2])
    await lose()
    await isThere(3)
    await field.fill(texts[3])
    await send()
    await decline(texts[2])
    expect(await field.inputValue()).toBe(texts[3])

    // The app is started anew.
    await app.start(path)
    await fill(texts[3])
    await lose()
    await isThere(4)
    await app.start(path)
    await fill(texts[3])
    await send()
    await decline(texts[3])

    // Another project is chosen, and this one again.
    await app.start(path)
    await fill(texts[4])
    const late = heldBack()
    sandbox.next(key, { until: late.until })
    await send()
    await isThere(5)
    await clock.runFor(10_000)
    for (const project of ['北辰', PROJECT]) {
      await app.open('/views/Login/CutProject/CutProject')
      await app.chooseProject(project)
    }
    await app.open(path)
    await fill(texts[4])
    await send()
    await app.toast('正在处理，请稍候')
    late.release()
    await pause(100)
    await send()
    await decline(texts[4])
    expect(asked(app, key)).toHaveLength(5)
  },
)
