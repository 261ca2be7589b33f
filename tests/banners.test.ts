/*
 * Drives the banner pages through a browser, while a sandbox plays the server. Each test enters
 * the same school, opens the banner list and works with the form or a switch. Answers queued with
 * `sandbox.next` are used up in order by the next requests of that name, so each has to be queued
 * before the step that sends the request. The outcome is checked twice: in what the operator sees,
 * and in the recorded `create` and `modify` requests.
 */
import { toBuffer } from 'qrcode'
import { expect } from 'vitest'
import { bannersOf } from '../sandbox/features/banners'
import { requestsTo, test, type App } from './app'

const LIST = '/pages/RotationManagement/RotationManagement'

/** Returns the banners that were sent to the server. */
const sentBanners = (app: App, key: 'create' | 'modify') =>
  requestsTo(app, key).map(({ slider }) => slider as Record<string, string>)

// Goes through the life of one banner, so each step builds on the state that the former ones left,
// and the numbers of `modify` requests add up over the whole test.
test('a banner is created with a link, then changed to a text, without losing what was typed before', async ({
  app,
}) => {
  const { page, sandbox } = app
  // Locators are looked up again at each use, so these can be defined before the form exists, and
  // also serve when it is opened again for editing.
  const [save, linkSwitch] = [page.getByRole('button', { name: '保存' }), page.getByRole('switch')]
  const [link, text] = ['链接地址', '内容'].map(name => page.getByRole('textbox', { name }))
  // Name and type are the same for each picture, so the content alone decides whether it is
  // accepted.
  const choosePicture = (buffer: Buffer) =>
    page
      .getByRole('group', { name: '图片' })
      .locator('input[type=file]')
      .setInputFiles({ name: 'banner.png', mimeType: 'image/png', buffer })
  // Has to be in place before the preview loads the address. The answer comes from here, so the
  // test needs no network.
  await page.route('https://campus.example/**', route =>
    route.fulfill({
      contentType: 'text/html; charset=utf-8',
      // The web page tries to replace the app, which must fail.
      body: '<h1>迎新指南</h1><script>try { top.location = "about:blank" } catch {}</script>',
    }),
  )
  await app.enter('南山职业技术学院')
  await app.open(LIST)
  await page.getByRole('button', { name: '新增' }).click()
  await page.getByRole('textbox', { name: '标题' }).fill('迎新')
  await text.fill('九月一日报到')
  await linkSwitch.click()
  // These bytes claim to be a PNG but can't be decoded. The form complains about the address
  // first, so this mistake shows up once the address is valid.
  await choosePicture(Buffer.from('no picture'))
  await link.fill('javascript:alert(1)')
  await save.click()
  await app.toast('请输入正确的URL地址!')
  // The spaces around the address must be gone in the request, as the expected `detail` below has
  // none.
  await link.fill(' https://campus.example/welcome ')
  await save.click()
  await app.toast('第1张图片格式格式错误，请重新上传~')
  // Neither of the two rejected attempts may have sent anything.
  expect(sentBanners(app, 'create')).toEqual([])
  await page.getByRole('button', { name: '删除图片1' }).click()
  await choosePicture(await toBuffer('banner'))
  // Switching to the text and back shows that both inputs survive: the text is visible here, and
  // the link is in the request below.
  await linkSwitch.click()
  await text.getByText('九月一日报到').waitFor()
  await linkSwitch.click()
  // The banner is created, but the response is lost. It must not be created a second time.
  sandbox.next('create', { drop: 'done' })
  // The double click adds a second risk of a duplicate. The list below has exactly one entry, so
  // neither the second click nor the lost response may cause another request.
  await save.dblclick()
  await app.toast('新增成功')
  expect(sentBanners(app, 'create')).toEqual([
    {
      title: '迎新',
      image: expect.stringMatching(/^data:image\/png;base64,/),
      detail: 'https://campus.example/welcome',
      description: '',
      image_storage_location: 1,
      detail_storage_location: 3,
      creater: expect.any(String),
      status: 0,
    },
  ])

  const card = page.getByRole('article').filter({ hasText: '迎新' })
  await card.getByRole('button', { name: '点击预览' }).click()
  await page.getByRole('heading', { name: '预览' }).waitFor()
  await page.getByRole('button', { name: '点击预览' }).click()
  // The heading can only be found if the app is still there around the frame, so this also shows
  // that the script in the web page has failed.
  await page.frameLocator('iframe').getByText('迎新指南').waitFor()
  await page.getByRole('button', { name: '关闭' }).click()
  await page.getByRole('button', { name: '编辑' }).click()

  // The field is filled after the page has opened, so its value is polled instead of read once.
  await expect.poll(() => link.inputValue()).toBe('https://campus.example/welcome')
  await linkSwitch.click()
  await text.fill('九月二日报到')
  // When the banner gets a text, the server drops the link. That must not be taken for a colleague's change.
  sandbox.next('modify', { drop: 'done' })
  // The change is stored but its response is lost, so the operator is told and saves again. The
  // second attempt meets data that the first has already changed.
  await save.click()
  await app.toast('没有收到回复')
  await save.click()
  await app.toast('编辑成功')
  // One request is taken apart and one is left in `more`, which makes two: the unanswered one and
  // its repetition.
  const [{ image, detail }, ...more] = sentBanners(app, 'modify')
  expect(more).toHaveLength(1)
  // The picture wasn't touched, so its stored address is sent instead of the data URL used when
  // creating.
  expect(image).toMatch(/^http.+\/sandbox\/pictures\//)
  // The `s` flag lets the dots match line breaks within the generated page.
  expect(detail).toMatch(/^<!DOCTYPE html>.+<p>九月二日报到<\/p>.+<\/html>$/s)
  await card.getByText('待审核').waitFor()

  // Compressing a large picture takes a while on a phone. The banner must be saved even if the operator leaves
  // meanwhile.
  await card.getByRole('button', { name: '编辑' }).click()
  await page.getByRole('button', { name: '删除图片1' }).click()
  await choosePicture(await toBuffer('autumn'))
  await page.evaluate(() => {
    // `source` keeps the getter and the flags of the property, so that reading `src` works as
    // before.
    const { set, ...source } = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')!
    // Has to be a `function`, because `this` is the image whose address is set. The delay of 500
    // ms keeps the picture unfinished while the test leaves the page.
    const setWithDelay = function (this: HTMLImageElement, address: string) {
      setTimeout(() => set!.call(this, address), 500)
    }
    Object.defineProperty(HTMLImageElement.prototype, 'src', { ...source, set: setWithDelay })
  })
  await save.click()
  await page.goBack()
  await page.getByRole('dialog', { name: '提示' }).getByRole('button', { name: '确定' }).click()
  // Two requests were sent above, so the third is the one that was still being prepared when the
  // page was left.
  await expect.poll(() => sentBanners(app, 'modify').length).toBe(3)
})

// The sandbox already has a banner with this title. If the app took it for the new one, it would
// report success without sending the banner again.
test("a banner that wasn't saved isn't confused with an older one of the same title", async ({ app }) => {
  const { page, sandbox } = app
  const save = page.getByRole('button', { name: '保存' })
  await app.takeClock()
  await app.enter('南山职业技术学院')
  await app.open(LIST)
  await page.getByRole('button', { name: '新增' }).click()
  await page.getByRole('textbox', { name: '标题' }).fill('节水小知识')
  await page
    .locator('input[type=file]')
    .first()
    .setInputFiles({ name: 'banner.png', mimeType: 'image/png', buffer: await toBuffer('banner') })
  // The older banner is on the second page at first. It moves to the first page when a colleague deletes others.
  sandbox.next('list', { data: { rows: [] } })
  // Unlike `'done'`, `true` loses the request before the server has carried it out, so no new
  // banner exists yet.
  sandbox.next('create', { drop: true })
  await save.click()
  await app.waitUntilNotFound()
  await save.click()
  await app.toast('新增成功')
  await page.getByRole('heading', { name: '轮播图列表' }).waitFor()
  // The older banner and the new one. A count of 1 would mean that the second attempt sent
  // nothing, 3 that it was stored twice.
  await expect.poll(() => page.getByRole('article').filter({ hasText: '节水小知识' }).count()).toBe(2)
})

test('changing the title keeps the stored picture and text, and waits until they load', async ({ app }) => {
  const { page, sandbox } = app
  // The cell and the row aren't closed, so parsing this and writing it out again would change it.
  // Only the untouched string can pass the comparison at the end.
  const storedHtml = '<html><body><marquee>{旧}</marquee><table><tr><td>价</table></body></html>'
  await app.enter('南山职业技术学院')
  await app.open(LIST)
  // The first load fails, which brings up the button for loading again. The two answers after it
  // serve that button and the load before saving.
  sandbox.next('contentbyid', { status: 502, body: '' })
  // The text is loaded again right before the banner is saved.
  for (const _ of [1, 2]) sandbox.next('contentbyid', { data: storedHtml })
  await page.getByRole('button', { name: '编辑' }).first().click()
  await page.getByRole('button', { name: '重新加载' }).click()
  await page.getByRole('textbox', { name: '标题' }).fill('新标题')
  // Switching to the link and back must not count as a change of the text.
  await page.getByRole('switch').click()
  await page.getByRole('switch').click()
  await page.getByRole('button', { name: '保存' }).click()
  await app.toast('编辑成功')
  const image = expect.stringMatching(/^http.+\/sandbox\/pictures\//)
  // `toMatchObject` also compares the length of an array, so exactly one request was sent.
  expect(sentBanners(app, 'modify')).toMatchObject([{ title: '新标题', image, detail: storedHtml }])
})

test("a banner with a link can be edited even if its text can't be loaded", async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  await app.open(LIST)
  // Two failures, so that a second attempt to load the text, right before saving, can't succeed
  // either.
  for (const _ of [1, 2]) sandbox.next('contentbyid', { status: 502, body: '' })
  const card = page.getByRole('article').filter({ hasText: '节水小知识' })
  await card.getByRole('button', { name: '编辑' }).click()
  await page.getByRole('textbox', { name: '标题' }).fill('节水')
  await page.getByRole('button', { name: '保存' }).click()
  await app.toast('编辑成功')
  expect(sentBanners(app, 'modify')).toMatchObject([
    { title: '节水', detail: expect.stringMatching(/ecology.tips$/) },
  ])
})

test('the switch of a banner stays on if the server rejects switching it off', async ({ app }) => {
  const { page, sandbox } = app
  const visibilitySwitch = page.getByRole('switch', { name: '国庆值班' })
  // Reads the attribute once, without waiting. That suits the check after the rejection, while the
  // last check has to poll until the switch has changed.
  const isOn = () => visibilitySwitch.getAttribute('aria-checked')
  await app.enter('南山职业技术学院')
  await app.open(LIST)
  sandbox.next('modify', { error: '审核中' })
  await visibilitySwitch.click()
  await app.toast('审核中')
  expect(await isOn()).toBe('true')
  // A colleague has changed the remark meanwhile.
  const project = app.project('南山')
  // Changes the sandbox's data directly, so the list on the screen still has the former remark
  // when the switch is tapped again.
  bannersOf(project)[0].description = '十月九日撤下'
  await visibilitySwitch.click()
  await app.toast('状态关闭成功')
  await expect.poll(isOn).toBe('false')
})
