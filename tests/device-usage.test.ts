import { expect } from 'vitest'
import { test, type App } from './app'

const PAGE = '/pages/DeviceAdmin/DeviceDosage/DeviceDosage'

/** The fields of all requests for the ranking, in their order. */
const queries = ({ sandbox }: App) =>
  sandbox.calls.filter(({ key }) => key === 'deviceconsume').map(({ fields }) => fields)

test('changes in the filters only apply after a tap on "查询"', async ({ app }) => {
  const { page } = app
  await app.enter('东湖校区浴室')
  await app.open(PAGE)
  await expect.poll(() => queries(app).length).toBe(1)

  const filterButton = page.getByRole('button', { name: '筛选' })
  const sheet = page.getByRole('dialog', { name: '筛选' })
  const choose = async (title: string, currentOption: string, option: string) => {
    await sheet.getByRole('button', { name: currentOption }).click()
    await page.getByRole('dialog', { name: title }).getByRole('button', { name: option }).click()
  }
  await filterButton.click()
  await choose('排序', '订单个数降序', '设备名升序')
  await sheet.getByLabel('最低订单数').fill(' 3 ')
  await filterButton.click()
  await page.getByRole('button', { name: '昨天' }).click()
  await expect.poll(() => queries(app).length).toBe(2)
  expect(queries(app)[1]).toMatchObject({
    total_consume_count_gt: '',
    order_by_column_desc: 'col_consume_count',
    order_by_column_asc: '',
  })

  // The filters still contain the changes, and the period that was chosen on the page meanwhile.
  await filterButton.click()
  await sheet.getByRole('button', { name: queries(app)[1].start as string }).waitFor()
  await sheet.getByRole('button', { name: '查询' }).click()
  await expect.poll(() => queries(app).length).toBe(3)
  expect(queries(app)[2]).toMatchObject({
    ...queries(app)[1],
    total_consume_count_gt: '3',
    order_by_column_asc: 'col_device_name',
    order_by_column_desc: '',
  })

  await page.getByRole('button', { name: '水控机' }).click()
  await page.getByRole('button', { name: '洗衣机' }).click()
  await expect.poll(() => queries(app).length).toBe(4)

  // "重置" only clears the filters. The list stays filtered until the next tap on "查询".
  await filterButton.click()
  await sheet.getByRole('button', { name: '重置' }).click()
  expect(await sheet.getByLabel('最低订单数').inputValue()).toBe('')
  await filterButton.click()
  await page.getByRole('button', { name: '近7天' }).click()
  await expect.poll(() => queries(app).length).toBe(5)
  expect(queries(app)[4]).toMatchObject({ total_consume_count_gt: '3' })
  // If the rows don't fill the screen, nobody can scroll, so the next page has to load automatically.
  await page.setViewportSize({ width: 390, height: 4000 })
  await filterButton.click()
  await sheet.getByRole('button', { name: '查询' }).click()
  // The device type was not chosen in the filters, so "重置" must keep it.
  const washers = { device_type: '3', total_consume_count_gt: '' }
  await expect
    .poll(() => queries(app).slice(-2))
    .toMatchObject([
      { ...washers, page_index: '1' },
      { ...washers, page_index: '2' },
    ])
})

test('buildings that failed to load are loaded again when the operator chooses one', async ({ app }) => {
  const { page, sandbox } = app
  sandbox.next('listsimplifybuilding', { status: 502, body: '' })
  sandbox.next('listsimplifybuilding', { status: 502, body: '' })
  await app.signIn()
  await app.chooseProject('东湖校区浴室')
  await app.open(PAGE)

  const place = page.getByRole('button', { name: '所属楼栋' })
  await place.click()
  await app.toast('暂无楼栋信息,请刷新重试~')
  await place.click()
  const wheel = page.getByRole('dialog', { name: '选择楼栋' })
  await wheel.getByText('2号楼').click()
  await wheel.getByText('1层').click()
  await wheel.getByRole('button', { name: '确认' }).click()
  await page.getByRole('button', { name: '2号楼/1层', exact: true }).waitFor()
  await expect
    .poll(() => queries(app).at(-1))
    .toMatchObject({ room_id: '', building_id: expect.stringMatching(/./) })
})
