/*
 * Takes the water times of one building through their whole life in the browser: adding, editing,
 * removing and deleting in a batch. Between the steps, the sandbox loses requests or responses and
 * its data is changed as if by a colleague, so the app has to find out what was really saved. The
 * steps build on each other, because later cards and requests depend on the times saved before.
 */
import dayjs from 'dayjs'
import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { buildingSettingsOf } from '../sandbox/features/building-settings'
import { buildingsOf } from '../sandbox/features/buildings'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
/**
 * This building needs existing times for the preselected device type but none for '烘干机', as the
 * duplicate message and the later success require.
 */
const building = buildingsOf(createProjects().find(({ projectname }) => projectname === PROJECT)!)[1]

test('the water times of a building can be added, edited and removed, and deleted together with others', async ({
  app,
}) => {
  const { page, sandbox } = app
  const dialog = (name: string) => page.getByRole('dialog', { name })
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const confirm = (name: string) => dialog(name).getByRole('button', { name: '确认' }).click()
  const card = (text: string) => page.getByRole('article').filter({ hasText: text })
  // Periods carry today's date: on 2 March 2026, slot('08:00', '19:00') starts at '2026-03-02
  // 08:00'.
  const slot = (start: string, end: string) => {
    const today = dayjs().format('YYYY-MM-DD')
    return { start_time: `${today} ${start}`, end_time: `${today} ${end}` }
  }
  const clock = await app.takeClock()
  await app.enter(PROJECT)
  await app.open('/pages/WaterSystem/WaterSystem')

  await button('新增').click()
  await dialog('新增').getByRole('button', { name: '全部' }).click()
  await dialog('选择楼栋').getByRole('button', { name: building.name }).click()
  // With this switch on, the request contains appointment_supply_time in addition to service_time.
  await dialog('新增').getByRole('switch', { name: '预约时段' }).click()
  await confirm('新增')
  await app.toast('该楼栋中此类设备已有时段设置')
  // The other selections are still there.
  await dialog('新增').getByRole('button', { name: '水控机' }).click()
  await dialog('选择设备类型').getByRole('button', { name: '烘干机' }).click()
  // The request never arrives. A colleague adds other times for the building, which must not be taken for these.
  const colleagueSettings = { id: '1', building_id: building.id, device_type: 9, service_time: '[]' }
  // The empty entry uses up one turn without changing the response, so the colleague's settings
  // arrive with the second request for the list.
  sandbox.next('buildingsettingslist', {})
  sandbox.next('buildingsettingslist', { data: { rows: [colleagueSettings] } })
  sandbox.next('addbuildingsettings', { drop: true })
  await confirm('新增')
  await page.getByText('正在核对…').waitFor()
  // Moves the clock on by ten seconds, so the test needn't really wait until the app gives up
  // checking.
  await clock.runFor(10_000)
  await app.toast('可再次提交')
  // The times are added, but the response is lost.
  sandbox.next('addbuildingsettings', { drop: 'done' })
  await confirm('新增')
  await app.toast('添加成功')
  // Times are sent as JSON text and compared as text, so the order of the keys matters, too.
  const defaultTimes = JSON.stringify([slot('08:00', '19:00')])
  expect(requestsTo(app, 'addbuildingsettings').at(-1)).toEqual({
    building_settings: {
      building_id: building.id,
      device_type: 9,
      service_time: defaultTimes,
      appointment_supply_time: defaultTimes,
    },
  })

  // A period that is opened and confirmed without a change must stay as it is, whatever was selected before.
  await card('09:00 ~ 12:00').first().click()
  await card('09:00 ~ 12:00').getByRole('button', { name: '修改' }).click()
  // The rejection may be due to a change on another phone, so the page reloads.
  sandbox.next('saveappointmentsupplytime', { error: 'info_not_exist' })
  await confirm('修改时间段')
  await app.toast('信息不存在')
  // The reload must come before the colleague's change below. Otherwise the page could load the
  // new end and would have no conflict to report.
  await expect.poll(() => requestsTo(app, 'buildingsettingsdetails').length).toBe(3)
  // A colleague has changed the end of the period meanwhile.
  const project = sandbox.projects.find(({ projectname }) => projectname === PROJECT)!
  // These are the sandbox's own objects, not copies, so changing one changes what the server
  // returns next.
  const bookingTimes = buildingSettingsOf(project).flatMap(each => each.appointment_supply_time)
  bookingTimes.find(({ start_time }) => start_time.endsWith('09:00'))!.end_time = '2026-03-02 12:30'
  // The first attempt only reports the conflict. The second one saves the period with the
  // colleague's end, 12:30.
  await confirm('修改时间段')
  await app.toast('预约时段刚被修改')
  await confirm('修改时间段')
  await app.toast('修改成功~')
  await card('06:00 ~ 08:30').getByRole('button', { name: '删除' }).click()
  await confirm('提示')
  await app.toast('删除成功~')
  await expect.poll(() => card('06:00 ~ 08:30').count()).toBe(0)
  await button('添加时间段').click()
  sandbox.next('saveservicetime', { drop: 'done' })
  await confirm('添加时间段')
  await app.toast('添加成功~')
  await card('08:00 ~ 19:00').waitFor()
  const changedTime = requestsTo(app, 'saveappointmentsupplytime').at(-1)!
  // Removing a period sends its supply_id with an empty list, while adding one sends the new
  // period without a supply_id.
  const [removal, addition] = requestsTo(app, 'saveservicetime')
  const { id, supply_id } = changedTime
  expect(changedTime.appointment_supply_time).toBe(
    JSON.stringify([{ ...slot('09:00', '12:30'), id: supply_id }]),
  )
  expect(removal).toEqual({ id, supply_id: expect.any(String), service_time: '[]' })
  expect(addition).toEqual({ id, service_time: defaultTimes })

  // The list below already shows the changes. One of the two marked entries can't be deleted.
  await page.goBack()
  const firstCard = page.getByRole('article').nth(1)
  // [^]* also matches line breaks, which a dot wouldn't.
  await expect.poll(() => firstCard.innerText()).toMatch(/11:00 ~ 13:30[^]*08:00 ~ 19:00[^]*09:00 ~ 12:30/)
  await button('管理').click()
  // The entries are already marked when this mode starts, so this click unmarks them all and the
  // deletion is refused.
  await page.getByRole('checkbox', { name: '全选' }).click()
  await button('删除').click()
  await app.toast('至少选择一个删除')
  for (const type of ['烘干机', '开水机'])
    await page.getByRole('checkbox', { name: `${building.name} ${type}` }).click()
  // Applies to whichever deletion arrives first, so one of the two fails and the other succeeds.
  sandbox.next('deletebuildingsettings', { error: 'error_permission_denied' })
  await button('删除').click()
  await dialog('提示').getByText('共2条').waitFor()
  await confirm('提示')
  await dialog('删除失败').getByText('成功1条，失败1条').waitFor()
  await dialog('删除失败').getByText('权限不足').waitFor()
  expect(requestsTo(app, 'deletebuildingsettings')).toHaveLength(2)
})
