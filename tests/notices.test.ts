/*
 * Drives the notice pages in a browser against the sandbox server, and compares what the operator
 * sees with what was sent to `savenotice`. Each test enters a project, opens the list of notices
 * and works on from there, so later steps depend on the records and requests that earlier steps
 * have left behind. A fault is queued with `sandbox.next` before the action whose request should
 * meet it. `savedNotices` reads the recorded requests since the start of the test, so its lengths
 * and indexes grow from step to step.
 */
import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { texts } from '../sandbox/features/notice-texts'
import { noticesOf } from '../sandbox/features/notices'
import { daysAgo } from '../sandbox/seed'
import { requestsTo, test, type App } from './app'

/**
 * Waits for the heading of the details page, but not for the text of the notice. Tests can
 * therefore use it while that text is held back or fails to load.
 */
const openNotice = async ({ page }: App, title: string) => {
  await page.getByRole('button', { name: title }).click()
  await page.getByRole('heading', { name: '公告详情' }).waitFor()
}
/**
 * Lists the `notice` of each save request in the order of sending. Requests whose response was
 * dropped are included, so an unwanted second attempt shows up in the length.
 */
const savedNotices = (app: App) =>
  requestsTo(app, 'savenotice').map(({ notice }) => notice as Record<string, unknown>)

test('a notice is published with its own text, even if another one is still loading', async ({ app }) => {
  const { page, sandbox } = app
  const publish = page.getByRole('button', { name: '立即发布' })
  await app.enter('南山')
  await app.open('/pages/NoticeAdmin/NoticeAdmin')

  // The text of the first notice stays on its way until `release()` is called, when another notice
  // is already on screen.
  const { until, release } = holdResponse()
  sandbox.next('noticecontentbyid', { until })
  await openNotice(app, '停水通知')
  // The request must have been made before the test goes back. Otherwise the request of the second
  // notice could take the held response.
  await expect.poll(() => requestsTo(app, 'noticecontentbyid').length).toBe(1)
  await page.goBack()
  await page.getByRole('tab', { name: '草稿' }).click()
  await openNotice(app, '开学须知')
  await publish.waitFor()
  // The late text of the first notice arrives while the second one is open. If it replaced the
  // second text, the check for `值班表` below would fail.
  release()
  // A colleague has changed the text meanwhile.
  sandbox.next('noticecontentbyid', { data: '<p>新</p>' })
  // The queued text differs from the one on screen, so this click must end with a toast. That it
  // sends nothing is proved below, where `more` is empty.
  await publish.click()
  await app.toast('内容刚被修改')
  await publish.dblclick()
  await app.toast('发布成功~')
  await publish.waitFor({ state: 'detached' })
  const [notice, ...more] = savedNotices(app)
  expect(more).toEqual([])
  expect(notice).toMatchObject({ title: '开学须知', status: 1, display_page: '22', display_times: '-1' })
  // The anchors require a whole HTML document, not just a fragment. The `s` flag lets `.` match
  // line breaks too.
  expect(notice.content).toMatch(/^<!DOCTYPE html>.*值班表.*<\/html>$/s)

  // This notice has expired, so nobody would see it.
  await page.goBack()
  await page.getByText('开学须知').waitFor({ state: 'detached' })
  await openNotice(app, '寒假安排')
  await publish.click()
  await app.toast('有效期已过，请先编辑公告')
  // Still the one request from the first part: the expired notice was refused before anything was
  // sent.
  expect(savedNotices(app)).toHaveLength(1)

  // A new notice has the same title, and its response is lost. The app must not take the existing notice for the new
  // one.
  await page.goBack()
  await page.getByRole('button', { name: '新增公告' }).click()
  await page.getByLabel('标题').fill('寒假安排')
  // A scripted paste event inserts nothing by itself, so the text appears in the field only if the
  // app's own handler puts it there. `cancelable` lets that handler suppress the browser's
  // default.
  await page.getByRole('textbox', { name: '内容' }).evaluate(text => {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/html', '照常开放<img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=">')
    text.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  })
  await app.toast('图片请用“选择图片”添加')
  // An accidental back action must not discard the text.
  await page.goBack()
  const question = page.getByRole('dialog').filter({ hasText: '填写的内容还没有提交' })
  await question.getByRole('button', { name: '取消' }).click()
  sandbox.next('savenotice', { drop: 'done' })
  await page.getByRole('button', { name: '立即保存' }).click()
  await app.toast('新增成功~')
  // The existing notice and the new one share their title, so success means two cards. A count of
  // 1 would mean that the new one is missing.
  await expect.poll(() => page.getByRole('article').filter({ hasText: '寒假安排' }).count()).toBe(2)
  expect(savedNotices(app)).toHaveLength(2)
  // The lookahead rejects a picture anywhere after the pasted words, even on a later line.
  expect(savedNotices(app)[1].content).toMatch(/照常开放(?!.*<img)/s)
})

test("a notice whose text can't be loaded can be deleted, but neither edited nor published", async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter('南山')
  await app.open('/pages/NoticeAdmin/NoticeAdmin')
  await page.getByRole('tab', { name: '草稿' }).click()
  sandbox.next('noticecontentbyid', { error: '公告内容审核中' })
  await openNotice(app, '开学须知')
  await page.getByRole('button', { name: '公告内容审核中重新加载' }).waitFor()
  // `count()` doesn't wait. The check has a meaning only because the reload button was awaited
  // first, which shows that the failed state is on screen.
  expect(await page.getByRole('button', { name: /编辑公告|立即发布/ }).count()).toBe(0)
  await page.getByRole('button', { name: '删除' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await app.toast('删除成功~')
})

test("a colleague's changes to a notice are shown before it is saved, and kept", async ({ app }) => {
  const { page } = app
  const text = page.getByRole('textbox', { name: '内容' })
  await app.enter('南山')
  await app.open('/pages/NoticeAdmin/NoticeAdmin')
  await page.getByRole('tab', { name: '草稿' }).click()
  await openNotice(app, '开学须知')
  await page.getByRole('button', { name: '编辑公告' }).click()
  await text.getByText('值班表').waitFor()
  await page.getByLabel('标题').fill('新生须知')
  // The `<` must be treated as a character, not as the start of a tag. The clipboard check below
  // expects it unchanged, and the Enter key as a single line break.
  await text.fill('水温<40度时，请到值班室报修。')
  await page.keyboard.press('Enter')
  await page.keyboard.type('谢谢配合！')

  const project = app.project('南山')
  const notice = noticesOf(project).find(({ title }) => title === '开学须知')!
  const building_id = '[{"text":"3号楼","id":"3"}]'
  // Changes the sandbox's own record, so the app meets the new values when it next asks the
  // server, just as after a colleague's save.
  Object.assign(notice, { status: 1, content: texts.plain, building_id })
  const save = page.getByRole('button', { name: '立即保存' })
  await save.click()
  await app.toast('状态（已发布）、内容刚被修改，请核对后再保存')
  // The operator can copy the text that was replaced.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const replacedText = page.getByRole('dialog', { name: '内容刚被修改，您填写的是' })
  await replacedText.getByRole('button', { name: '复制' }).click()
  await app.toast('内容已复制')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(
    '水温<40度时，请到值班室报修。\n谢谢配合！',
  )
  await replacedText.getByRole('button', { name: '确定' }).click()
  await text.getByText('因管网检修').waitFor()
  // The first tap led to a comparison but not to a save, so nothing has been sent yet.
  expect(savedNotices(app)).toEqual([])
  // The colleague has published the notice. Saving it as a draft would withdraw it, so the
  // operator now uses the other button to keep status 1.
  await page.getByRole('button', { name: '立即发布' }).click()
  await app.toast('编辑成功~')
  // The result is a merge: the title comes from the operator; the status, the text and the
  // buildings come from the colleague.
  expect(savedNotices(app)).toMatchObject([
    { title: '新生须知', status: 1, content: texts.plain, building_id },
  ])
})

test("a script in a stored notice never runs, and changing the notice's title doesn't change its text", async ({
  app,
}) => {
  const { page } = app
  await app.enter('南山')
  await app.open('/pages/NoticeAdmin/NoticeAdmin')
  await openNotice(app, '关于学生')
  await page.getByRole('button', { name: '点击预览' }).click()
  await page.frameLocator('iframe').getByText('请走东门').waitFor()
  await page.getByRole('button', { name: '关闭' }).click()
  const title = await page.title()

  const text = page.getByRole('textbox', { name: '内容' })
  const save = page.getByRole('button', { name: '立即保存' })
  await page.getByRole('button', { name: '编辑公告' }).click()
  await text.getByText('请走东门').waitFor()
  // Placing the cursor in the text must not count as an edit. The save below still has to send the
  // stored text, including its script.
  await text.click()
  // This title has 11 characters, one more than the limit of 10.
  await page.getByLabel('标题').fill('学生浴室临时开放时间表')
  await save.click()
  await app.toast('标题长度不能超过 10 个字符')
  await page.getByLabel('标题').fill('临时开放')
  await save.click()
  // Saving a published notice as a draft hides it from residents, so the app asks first.
  await page.getByRole('dialog').getByText('公告将撤回').waitFor()
  expect(savedNotices(app)).toEqual([])
  await page.getByRole('button', { name: '确定' }).click()
  await app.toast('编辑成功~')
  // The text wasn't edited, so it is saved as it was stored.
  expect(savedNotices(app)[0].content).toContain('<script>parent.document.title')

  // `exact` is needed because the text of the notice also contains these words, within `浴室临时开放`.
  // The new title shows that the page is up to date before it is edited again.
  await page.getByRole('main').getByText('临时开放', { exact: true }).waitFor()
  await page.getByRole('button', { name: '编辑公告' }).click()
  // The click puts the cursor somewhere inside the words, so the pattern below accepts the typed
  // character at any position after `浴室`.
  await text.getByText('浴室临时开放').click()
  await page.keyboard.type('！')
  await save.click()
  await app.toast('编辑成功~')
  // After a real edit, the content is written anew. The pattern leaves no room for a script
  // between the paragraphs, or for any attribute of the picture besides `src`.
  expect(savedNotices(app)[1].content).toMatch(
    /<div id="content"> \n<p>浴室.*！.*<\/p><p><img src="x"><\/p><p>请走东门。<\/p><\/div>/,
  )
  expect(await page.title()).toBe(title)
})

test('a picture is inserted at the cursor, and the notice is only saved once despite a lost response', async ({
  app,
}) => {
  const { page, sandbox } = app
  const publish = page.getByRole('button', { name: '立即发布' })
  const text = page.getByRole('textbox', { name: '内容' })
  await app.enter('新校区')
  await app.open('/pages/NoticeAdmin/NoticeAdmin')
  await page.getByRole('button', { name: '新增公告' }).click()

  await publish.click()
  await app.toast('请输入公告标题~')
  await page.getByLabel('标题').fill('停水')
  await page.getByRole('radio', { name: '否' }).click()
  // Each row has an input and the message it leads to. The last count, 3, is valid, so the check
  // moves on to the next gap, the missing text.
  for (const [count, message] of [
    ['', '请输入正确的显示次数'],
    ['-3', '请输入大于0的整数'],
    ['2.5', '请输入大于0的整数'],
    ['3', '请输入公告内容~'],
  ]) {
    await page.getByLabel('显示次数').fill(count)
    await publish.click()
    await app.toast(message)
  }

  await text.click()
  await page.keyboard.type('上午下午')
  // Two steps to the left of the end put the cursor between `上午` and `下午`, where the picture is
  // expected later.
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('ArrowLeft')
  const { until, release } = holdResponse()
  sandbox.next('noticefileimage', { until })
  // A screenshot serves as a real PNG file, so the test needs no picture of its own.
  const picture = await page.screenshot()
  await page
    .locator('input[type=file]')
    .setInputFiles({ name: '1.png', mimeType: 'image/png', buffer: picture })
  await expect.poll(() => requestsTo(app, 'noticefileimage').length).toBe(1)
  // Calls `click()` in the page, which skips Playwright's checks. The click thus arrives even if
  // something covers the button during the upload.
  await publish.evaluate((button: HTMLElement) => button.click())
  await app.toast('图片上传中，请稍候')
  release()
  // If the operator taps the picture and types a letter, it must not replace the picture.
  await text.locator('img[src]').tap()
  await page.keyboard.type('！')

  sandbox.next('savenotice', { drop: 'done' })
  await publish.dblclick()
  await app.toast('新增成功~')
  await page.getByRole('article').waitFor()
  expect(await page.getByRole('article').count()).toBe(1)
  const [first, ...more] = savedNotices(app)
  expect(more).toEqual([])
  // `toMatchObject` compares types too: the count was typed as text, but must be sent as the
  // number 3. The validity and the buildings weren't touched, so these are the defaults of the
  // form.
  expect(first).toMatchObject({
    title: '停水',
    valid_date: daysAgo(-1).slice(0, 10) + ' 23:59:59',
    display_times: 3,
    building_id: '[{"text":"全部","id":""}]',
  })
  expect(first.content).toMatch(
    /<p>上午<img src="http[^"]+" width="100%" height="100%">！下午<\/p><\/div><\/body>/,
  )
})
