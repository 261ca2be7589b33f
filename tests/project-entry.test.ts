import type { Page } from 'playwright-core'
import { toBuffer } from 'qrcode'
import { expect } from 'vitest'
import { operatorOf, phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { merchantsOf } from '../sandbox/features/merchants'
import { requestsTo, test, type App } from './app'

const ENTRY = '/pages/PaymentServer/ProjectEntry?'

/** The manager's merchant that is registered with the payment service, with its projects. */
const registeredMerchant = ({ sandbox }: App) =>
  merchantsOf(operatorOf(phones.manager), sandbox.projects).find(({ projects }) => projects.length)!

async function drag(page: Page, right: number, down: number) {
  await page.mouse.move(200, 400)
  await page.mouse.down()
  await page.mouse.move(200 + right, 400 + down, { steps: 4 })
  await page.mouse.up()
}

/**
 * Holds back the first response to a map search. Returns a function that releases it, and waits until the page has read
 * it.
 */
async function delayFirstResponse(page: Page, search: string) {
  const { until, release } = holdResponse()
  let first = true
  await page.route(new RegExp(search), async route => {
    if (first) {
      first = false
      await until
    }
    await route.continue()
  })
  return async () => {
    const response = page.waitForResponse(new RegExp(search))
    release()
    await (await response).finished()
    await page.waitForTimeout(50)
  }
}

/** Swipes up with a finger, from this height on. */
async function swipeUp(page: Page, startY: number) {
  const devtools = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...heights: number[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: heights.map(y => ({ x: 150, y })) })
  await touch('touchStart', startY)
  for (let distance = 15; distance <= 150; distance += 15) await touch('touchMove', startY - distance)
  await touch('touchEnd')
}

test('a new project is sent with the typed data, and the place that was selected last', async ({ app }) => {
  const { page, sandbox } = app
  const merchant = registeredMerchant(app)
  await app.takeClock()
  await app.enter('南山职业技术学院')
  await app.open('/pages/PaymentServer/ProjectList?merchantId=' + merchant.merchant_id)
  await page.getByRole('button', { name: '新项目入驻' }).click()
  const name = '启明学院学生公寓'
  for (const [label, text] of Object.entries({
    项目名称: name,
    超级管理员姓名: '孙经理',
    客服电话: '400 800-1234',
  }))
    await page.getByRole('textbox', { name: label }).fill(text)
  await page.getByRole('textbox', { name: '联系人电话' }).fill('13800000001')

  // The results for the first search text only arrive after a place was selected, and must be ignored.
  const releaseSearch = await delayFirstResponse(page, 'inputtips')
  const address = page.getByRole('textbox', { name: '项目地址' })
  const search = page.waitForRequest(/inputtips/)
  await address.fill('滨江')
  await search
  await address.fill('东湖')
  await page.getByRole('button', { name: '东湖师范学院学生公寓' }).click()
  await releaseSearch()
  expect(await address.inputValue()).toBe('浙江省杭州市滨江区人民路123号东湖师范学院学生公寓')
  expect(await page.getByRole('button', { name: '滨江理工大学' }).isVisible()).toBe(false)

  // Scrolling the form with a finger on the map preview must not move the place.
  const preview = page.getByRole('button', { name: '在地图上调整' })
  const { y } = (await preview.boundingBox())!
  await swipeUp(page, y + 150)
  await expect.poll(async () => (await preview.boundingBox())!.y).toBeLessThan(y - 100)

  // The phone's position has to be converted to the coordinates of Chinese maps. Its address arrives late, when the map
  // was already dragged further, and must be ignored.
  const releaseAddress = await delayFirstResponse(page, 'regeo')
  const addressRequest = page.waitForRequest(/regeo.*=120.124779%2C30.247718/)
  await page.context().grantPermissions(['geolocation'])
  await page.context().setGeolocation({ longitude: 120.12, latitude: 30.25 })
  await preview.click()
  await page.getByRole('button', { name: '定位到当前位置' }).click()
  await addressRequest
  for (const right of [-120, -60, 30]) await drag(page, right, 0)
  const markedAddress = '浙江省杭州市西湖区清源路81号'
  await page.getByRole('status').filter({ hasText: markedAddress }).waitFor()
  await releaseAddress()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()

  // The operator moves the start of the period behind its end, so the end moves to the same day.
  await page.getByRole('radio', { name: '是' }).click()
  await page.getByRole('group', { name: '时段', exact: true }).getByRole('button').click()
  const start = page.getByRole('dialog', { name: '开始时间' })
  await start.getByText('3月').click()
  await start.getByRole('button', { name: '确认' }).click()
  for (const scope of ['饮水', '洗浴']) await page.getByRole('button', { name: scope }).click()
  await page.getByRole('textbox', { name: '预计用户数量' }).fill('1200')
  const letter = { name: 'letter.png', mimeType: 'image/png', buffer: await toBuffer('letter') }
  await page.locator('input[type=file]').setInputFiles([letter, letter])

  // The connection breaks. The project only reaches the server after the app has stopped searching for it.
  const before = merchant.projects.length
  const submit = page.getByRole('button', { name: '提交入驻' })
  const { until, release } = holdResponse()
  sandbox.next('projectEnterInfo', { late: until })
  await submit.dblclick()
  await app.waitUntilNotFound()
  release()
  await expect.poll(() => merchant.projects.length).toBe(before + 1)
  // Meanwhile, the operator has corrected the name. The app must not claim that this name was saved.
  const [correctedName, successMessage] = ['启明学院学生公寓一期', page.getByText('提交成功，待审核~')]
  await page.getByRole('textbox', { name: '项目名称' }).fill(correctedName)
  const answer = async (button: string) => {
    await submit.click()
    const question = page.getByRole('dialog').filter({ hasText: `项目“${name}”已于` })
    await question.getByRole('button', { name: button }).click()
  }
  await answer('取消')
  await submit.and(page.locator(':not(.van-button--loading)')).waitFor()
  expect(await successMessage.count()).toBe(0)
  expect(requestsTo(app, 'projectEnterInfo')).toHaveLength(1)
  await answer('确定')
  await successMessage.waitFor()
  expect(merchant.projects.slice(0, -before).map(entry => entry.project_name)).toEqual([correctedName, name])
  expect(merchant.projects[0]).toMatchObject({
    admin_phone: '13800000001',
    service_phone: '4008001234',
    address: markedAddress,
    // The place has moved east by the distance of the three drags.
    gps_position: expect.stringMatching(/^120\.1279\d+,30\.2477\d+$/),
    staff_count: 1200,
    recharge_enable: 1,
    withdraw_timespan: '[{"start":"03-01","end":"03-01"}]',
    business_range: '饮水,洗浴',
    audit_status: 1,
  })
  await page.getByRole('dialog').filter({ has: successMessage }).getByRole('button', { name: '确定' }).click()
  await page.getByRole('navigation').waitFor()
})

test('a rejected project can be corrected after it has loaded, one under review can only be viewed', async ({
  app,
}) => {
  const { page, sandbox } = app
  const { projects } = registeredMerchant(app)
  const open = (status: number) =>
    app.open(ENTRY + 'entryId=' + projects.find(({ audit_status }) => audit_status === status)!.entry_id)
  const submit = page.getByRole('button', { name: '提交入驻' })
  await app.enter('南山职业技术学院')
  await app.open('/pages/PaymentServer/EntryList')
  await page.getByRole('heading', { name: '进件管理' }).waitFor()

  sandbox.next('projectEntryDetail', { error: '系统繁忙' })
  await open(4)
  await page.getByText('系统繁忙').waitFor()
  expect(await submit.isVisible()).toBe(false)
  const storedProject = { ...projects[4] }
  await page.getByRole('button', { name: '重新加载' }).click()
  await page.getByText('待补充!').waitFor()
  await page.getByRole('textbox', { name: '项目名称' }).fill('海棠苑')
  // The operator goes back to check something. That must not discard the form without a question, even if two quick taps
  // on a slow phone go back over two pages at once.
  await page.evaluate(() => history.go(-2))
  const question = page.getByRole('dialog').filter({ hasText: '还没有提交' })
  await question.getByRole('button', { name: '取消' }).click()
  // The operator leaves before the response arrives, and is still told the result. If the server rejected the project,
  // the form would be lost, so that needs a question, too.
  const { until, release } = holdResponse()
  sandbox.next('projectEnterInfo', { until })
  await submit.click()
  await expect.poll(() => requestsTo(app, 'projectEnterInfo').length).toBe(1)
  await page.goBack()
  await page.getByRole('dialog').filter({ hasText: '正在提交' }).getByRole('button', { name: '确定' }).click()
  release()
  await app.toast('项目“海棠苑”提交成功，待审核~')
  expect(projects[4]).toEqual({ ...storedProject, project_name: '海棠苑', audit_status: 1, audit_desc: '' })

  await open(2)
  await page.getByRole('heading', { name: '项目详情' }).waitFor()
  await page.getByRole('button', { name: '查看图片2' }).waitFor()
  expect(await submit.isVisible()).toBe(false)
})
