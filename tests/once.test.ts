/*
 * Checks that payments and new records aren't made twice when requests or responses are lost or
 * late. `createdRecords` describes each form: its endpoint, its page, how to open it and what to
 * enter. One scenario runs through the same steps for each of them, and the expected number of
 * requests grows with each step, so the steps can't be reordered freely. The app recognises a
 * repeated request by its content, which is why the steps use different texts. The last test
 * covers two tabs that share one session.
 */
import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { holdResponse, type Fault } from '../sandbox/faults'
import { residentsOf } from '../sandbox/features/residents'
import { endpoint, type Endpoint } from '../src/api/paths'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'
/**
 * The table below needs a phone number before any app is running, so it is read from a separate
 * copy of the data. The project in the app must contain the same resident.
 */
const project = createProjects().find(({ projectname }) => projectname === PROJECT)!
/**
 * The deductions use the amounts 1 to 5, at most 15 in total even if each succeeds, so a balance
 * above 20 is enough.
 */
const resident = residentsOf(project).find(
  ({ phone, balance, status, card_status }) => phone && balance > 20 && !status && !card_status,
)!

interface CreatedRecord {
  /** The request that must only be made once. */
  key: Endpoint
  path: string
  /** Opens the form. Returns the field that distinguishes this request from others. */
  openForm(app: App): Promise<Locator>
  /**
   * The scenario needs five different texts. The fourth one is used twice: as the correction of
   * the third, and again after a restart.
   */
  texts: string[]
  /**
   * A string must match the whole label. For a regular expression, Playwright ignores `exact`, so
   * a label with a changing part can be matched by its beginning.
   */
  button: string | RegExp
  successText: string
}

const balanceChange = (key: Endpoint, operation: string): CreatedRecord => ({
  key,
  path: '/pages/ArtificialTopUp/ArtificialTopUp',
  // The resident has to be looked up and confirmed before the amount can be entered. As the
  // resident is the same each time, the amount is what tells two requests apart.
  async openForm({ page }) {
    await page.getByLabel('手机号').fill(resident.phone)
    await page.getByRole('button', { name: '查询' }).click()
    await page.getByRole('button', { name: '确定' }).click()
    return page.getByLabel('输入金额')
  },
  texts: ['1', '2', '3', '4', '5'],
  // The label of the button also contains the amount.
  button: RegExp('^' + operation),
  successText: operation + '成功~',
})

const createdRecords: Record<string, CreatedRecord> = {
  'a top-up': balanceChange('artificialrecharge', '充值'),
  'a deduction': balanceChange('deductionBalance', '扣款'),
  'a role created in a dialog': {
    key: 'addRoleInfo',
    path: '/pages/RoleAdmin/RoleAdmin',
    async openForm({ page }) {
      await page.getByRole('button', { name: '添加' }).click()
      return page.getByLabel('角色名称')
    },
    texts: ['保洁', '巡检', '维修', '值班', '客服'],
    button: '确定',
    successText: '添加成功~',
  },
  'a notice': {
    key: 'savenotice',
    path: '/pages/NoticeAdmin/AddNotice/AddNotice',
    // The text is the same in each step, so the title alone distinguishes the notices.
    async openForm({ page }) {
      await page.getByRole('textbox', { name: '内容' }).click()
      await page.keyboard.type('周五')
      return page.getByLabel('标题')
    },
    texts: ['停水', '停电', '停气', '停网', '停课'],
    button: '立即保存',
    successText: '新增成功~',
  },
}

test.for(Object.entries(createdRecords))(
  '%s reaches the server only once, even if its request is late or its response is lost',
  async ([, record], { app }) => {
    const { page, sandbox } = app
    const { key, path, openForm, texts, button, successText } = record
    const question = page.getByRole('dialog', { name: '提示' })
    const send = () => page.getByRole('button', { name: button, exact: true }).click()
    // Counts the requests since the start of the test, including those that were dropped.
    const waitForRequests = (count: number) => expect.poll(() => requestsTo(app, key).length).toBe(count)
    const fill = async (text: string) => {
      const field = await openForm(app)
      await field.fill(text)
      return field
    }
    const sendAndExpectSuccess = async (fault: Fault, count: number) => {
      sandbox.next(key, fault)
      await send()
      await waitForRequests(count)
      // Moves the app's timers on, so that it can search for the record whose response is missing
      // or whose request was late.
      await clock.runFor(1500)
      await app.toast(successText)
    }
    /** Sends a request that only reaches the server after the app has stopped searching for it. */
    const sendTooLate = async () => {
      const { until, release } = holdResponse()
      sandbox.next(key, { late: until })
      await send()
      await app.waitUntilNotFound()
      release()
    }
    // The question must name the earlier request. Declining it closes the dialog and sends
    // nothing, as the counts in the following steps show.
    const declineQuestion = async (text: string) => {
      await question.getByText(text).waitFor()
      await question.getByRole('button', { name: '取消' }).click()
      await question.waitFor({ state: 'hidden' })
    }
    const clock = await app.takeClock()
    await app.enter(PROJECT)

    // The first request is lost, so the operator taps again. This time, only the response is lost.
    await app.open(path)
    await fill(texts[0])
    sandbox.next(key, { drop: true })
    await send()
    // Nothing was created, so the second tap may send the same content again. That makes 2
    // requests for one record.
    await app.waitUntilNotFound()
    await sendAndExpectSuccess({ drop: 'done' }, 2)

    // The request reaches the server late, after the app has searched for it once.
    await app.open(path)
    await fill(texts[1])
    await sendAndExpectSuccess({ late: 200 }, 3)

    // The operator corrects the text before the second tap.
    await app.open(path)
    const field = await fill(texts[2])
    await sendTooLate()
    await waitForRequests(4)
    await field.fill(texts[3])
    await send()
    // The question shows the text that was sent before, not the corrected one in the field, which
    // must survive the answer.
    await declineQuestion(texts[2])
    expect(await field.inputValue()).toBe(texts[3])

    // The app restarts.
    await app.start(path)
    await fill(texts[3])
    await sendTooLate()
    await waitForRequests(5)
    // The form is empty after the restart, so the warning has to come from something the app kept
    // beyond it.
    await app.start(path)
    await fill(texts[3])
    await send()
    await declineQuestion(texts[3])

    // The operator switches to another project and back.
    await app.start(path)
    await fill(texts[4])
    const delayedResponse = holdResponse()
    sandbox.next(key, { until: delayedResponse.until })
    await send()
    await waitForRequests(6)
    await clock.runFor(10_000)
    for (const project of ['北辰', PROJECT]) {
      await app.open('/views/Login/CutProject/CutProject')
      await app.chooseProject(project)
    }
    await app.open(path)
    await fill(texts[4])
    await send()
    await app.toast('正在处理，请稍候')
    // Starts listening before the response is released. Otherwise the response could arrive
    // unnoticed, and the test would wait in vain.
    const lateResponse = page.waitForResponse(RegExp(endpoint(key).path))
    delayedResponse.release()
    await (await lateResponse).finished()
    // When this request is answered, the app has processed the response before it.
    await page.evaluate(() => fetch('.').then(reply => reply.text()))
    await send()
    await declineQuestion(texts[4])
    // The first step made 2 requests, and each of the other four made 1. The declined questions
    // and the tap during processing added none.
    expect(requestsTo(app, key)).toHaveLength(6)
  },
)

test("a payment can't be made in a second tab while it is waiting for a lookup in the first", async ({
  app,
}) => {
  const { page, sandbox } = app
  const path = '/pages/ArtificialTopUp/ArtificialTopUp'
  await app.enter(PROJECT)
  await app.open(path)
  // A page in the same context shares its storage with the first tab, so both tabs have the same
  // sign-in.
  const otherTab = await page.context().newPage()
  await otherTab.goto(`${app.address}#${path}`)
  const { until, release } = holdResponse()
  const pay = async (tab: Page) => {
    await tab.bringToFront()
    // `openForm` uses just the `page` of the app, so replacing that is enough to fill in the form
    // in either tab.
    const field = await createdRecords['a top-up'].openForm({ ...app, page: tab })
    await field.fill('1')
    if (tab === page) sandbox.next('getUserWhiteListDetail', { until })
    await tab.getByRole('button', { name: /^充值/ }).click()
  }
  const toast = (tab: Page, text: string) => tab.getByRole('alert').filter({ hasText: text }).waitFor()

  await pay(page)
  // The first payment must have reached its lookup before the second tab starts. Otherwise the
  // second could be the one to go first.
  await expect.poll(() => requestsTo(app, 'getUserWhiteListDetail').length).toBe(1)
  await pay(otherTab)
  await toast(otherTab, '正在处理，请稍候')
  release()
  await toast(page, '充值成功~')
  // The second tab shows the new balance before it lets the operator pay again.
  await otherTab.getByRole('button', { name: /^充值/ }).click()
  await toast(otherTab, '数据已更新，请核对后再操作')
  expect(requestsTo(app, 'artificialrecharge')).toHaveLength(1)
})
