import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { devicesOf } from '../sandbox/features/devices'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'
const devices = devicesOf(createProjects().find(({ projectname }) => projectname === PROJECT)!)
const [firstDevice, ...otherDevices] = devices.filter(({ place }) => place?.building.name === '1号楼')
const LOST_RESPONSE = '没有收到回复，操作可能已完成，请核对'

/**
 * Sets how long pages and dialogs ignore taps after they have opened. Other tests shorten that. Here it is long, so
 * that even on a slow machine, the second tap comes early enough.
 */
const ignoreTaps = ({ page }: App, time = '1.5s') =>
  page.evaluate(time => document.documentElement.style.setProperty('--second-tap', time, 'important'), time)

/** Opens the page, and lists the devices of a building that aren't in maintenance. */
async function openList(app: App) {
  const { page } = app
  const top = page.locator('.open-page').last()
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const list = {
    top,
    button,
    cards: top.getByRole('article'),
    selectedBoxes: page.locator('.selectable-row').getByRole('checkbox', { checked: true }),
    openTab: (name: string) => page.getByRole('tab', { name }).click(),
    confirm: (title: string) =>
      page.getByRole('dialog', { name: title, exact: true }).getByRole('button', { name: '确认' }).click(),
    async search(text: string) {
      await page.getByRole('searchbox').fill(text)
      await page.getByRole('searchbox').press('Enter')
    },
  }
  await app.enter(PROJECT)
  await app.open('/pages/DeviceMaintain/DeviceMaintain')
  await list.openTab('未维护')
  await button('批量操作').click()
  await app.toast('请选择楼栋后进行批量维护')
  await button('设备地址').click()
  await page.getByRole('dialog', { name: '选择楼栋' }).getByText('1号楼').click()
  await list.confirm('选择楼栋')
  await expect.poll(() => requestsTo(app, 'getdevicelist').at(-1)).toMatchObject({ maintain_status: '3' })
  await list.cards.filter({ hasText: String(firstDevice.device_id) }).waitFor()
  return list
}

test('after searching for a device in a building, a batch only maintains that device', async ({ app }) => {
  const { page, sandbox } = app
  const { button, cards, selectedBoxes, openTab, confirm, search } = await openList(app)
  const { device_id } = otherDevices[2]

  await button('批量操作').click()
  await expect.poll(() => selectedBoxes.count()).toBe(20)
  await search(`${device_id}a`)
  await app.toast('请输入正确的设备号')
  // Text in the search field is applied before a batch starts, or the batch would be for the whole building. If the
  // number is invalid, no batch starts.
  await button('一键维护').click()
  await expect.poll(() => page.getByRole('searchbox').inputValue()).toBe('')
  expect(await page.getByRole('dialog').count()).toBe(0)
  await page.getByRole('searchbox').fill(`${device_id}`)
  await button('一键维护').click()
  await expect.poll(() => cards.count()).toBe(1)
  await expect.poll(() => selectedBoxes.count()).toBe(1)
  await button('一键维护').click()
  await page.getByText('已选1台设备').waitFor()
  await confirm('提示')
  // After a lost response, the list reloads, and the operator can try again immediately.
  sandbox.next('deviceMaintain', { drop: true })
  await confirm('开始维护')
  await app.toast(LOST_RESPONSE)
  await button('一键维护').click()
  await confirm('提示')
  await confirm('开始维护')
  await app.toast('设置成功~')
  const normal_time = requestsTo(app, 'deviceMaintain')[0].normal_time as string
  expect(Date.parse(normal_time) - Date.now()).toBeGreaterThan(23 * 3_600_000)
  const maintenanceRequest = { device_ids: `${device_id}`, normal_time: expect.any(String) }
  expect(requestsTo(app, 'deviceMaintain')).toEqual([maintenanceRequest, maintenanceRequest])
  await page.getByText('暂无相关数据，可查看“维护中”').waitFor()

  await search('')
  await openTab('维护中')
  await expect.poll(() => cards.count()).toBe(1)
  expect(await cards.textContent()).toContain(`${device_id}`)
})

test('a whole building is put into maintenance, and a single device back, despite lost responses', async ({
  app,
}) => {
  const { page, sandbox } = app
  const { top, button, cards, selectedBoxes, openTab, confirm } = await openList(app)
  const card = ({ device_id }: typeof firstDevice) => cards.filter({ hasText: `${device_id}` })

  // The maintenance starts, but the response is lost. The list reloads, and shows it.
  sandbox.next('deviceMaintain', { drop: 'done' })
  await card(firstDevice).getByRole('button', { name: '立即维护' }).click()
  await confirm('提示')
  await app.toast(LOST_RESPONSE)
  await card(firstDevice).waitFor({ state: 'detached' })

  // The building has two pages of devices. As long as only the first one has loaded, and all of it is marked, the batch
  // is for the whole building. Rows of the second page aren't marked when they load.
  await button('批量操作').click()
  await expect.poll(() => selectedBoxes.count()).toBe(20)
  // If one of them is unmarked, the batch is only for the other 19.
  await selectedBoxes.first().click()
  await button('一键维护').click()
  await page.getByText('已选19台设备').waitFor()
  await page.getByRole('dialog', { name: '提示' }).getByRole('button', { name: '取消' }).click()
  await page.getByRole('checkbox', { name: '全选' }).click()
  await button('一键维护').click()
  await page.getByText('确定对 1号楼/全部 的设备进行一键维护吗?').waitFor()
  await page.getByText(`共${otherDevices.length}台设备`).waitFor()
  await confirm('提示')
  await page.getByText('已在维护中的设备，也改为此时结束').waitFor()
  await confirm('开始维护')
  await page.getByText('暂无相关数据').waitFor()
  expect(requestsTo(app, 'deviceMaintain').at(-1)).toMatchObject({
    device_ids: '',
    device_type: '-1',
    building_id: firstDevice.place!.building.id,
    floor_id: '',
    room_id: '',
  })

  await openTab('维护中')
  await button('批量操作').click()
  await expect.poll(() => selectedBoxes.count()).toBe(20)
  await cards.last().scrollIntoViewIfNeeded()
  await expect.poll(() => cards.count()).toBe(otherDevices.length + 1)
  expect(await selectedBoxes.count()).toBe(20)
  await button('结束操作').click()

  // The second tap of a double tap must not hit a button on the page that the first one has opened.
  await ignoreTaps(app)
  await card(otherDevices[0]).getByRole('button', { name: '查看详情' }).click()
  await page.waitForFunction(() => document.querySelector('.action-bar button'))
  await top.getByRole('button', { name: '结束维护' }).click({ force: true })
  await top.getByText('操作人').waitFor()
  await top.getByRole('button', { name: '结束维护' }).click()
  await app.toast('设置成功~')
  await top.getByText('最后活动时间').waitFor()
  expect(await top.getByRole('button', { name: '结束维护' }).count()).toBe(0)
  expect(requestsTo(app, 'deviceMaintain').at(-1)).toEqual({
    device_ids: `${otherDevices[0].device_id}`,
    system_id: expect.any(String),
    act: 'cancel',
  })
  await top.getByRole('button', { name: '维护记录' }).click()
  await expect.poll(() => cards.first().innerText()).toMatch(/结束操作人:\s*陈晓岚/)
  await page.goBack()
  await page.goBack()
  await card(otherDevices[0]).waitFor({ state: 'detached' })
  await card(firstDevice).waitFor()
})

test('a long list keeps its scroll position after a change, even if a response is lost', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('滨江大学城')
  await app.open('/pages/DeviceMaintain/DeviceMaintain')
  await page.getByRole('tab', { name: '未维护' }).click()
  const cards = page.getByRole('article')
  const numbers = async () => (await cards.allTextContents()).map(text => text.match(/\((\d+)\)/)?.[1])
  for (let rows = 20; rows <= 260; rows += 20) {
    await expect.poll(() => cards.count()).toBeGreaterThanOrEqual(rows)
    await cards.last().scrollIntoViewIfNeeded()
  }
  const rowAbove = cards.nth(219)
  await rowAbove.scrollIntoViewIfNeeded()
  const position = await rowAbove.boundingBox()
  const [first, second, third] = (await numbers()).slice(220)
  for (const [number, next] of [
    [first, second],
    [second, third],
  ]) {
    if (number === first) sandbox.next('deviceMaintain', { drop: 'done' })
    await cards.filter({ hasText: number }).getByRole('button', { name: '立即维护' }).click()
    await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
    await expect.poll(async () => (await numbers())[220]).toBe(next)
    expect(await rowAbove.boundingBox()).toEqual(position)
  }
})

test('an operator who ends the maintenance of one device after the other finds more of them below', async ({
  app,
}) => {
  const { page } = app
  await app.enter(PROJECT)
  for (const device of devicesOf(app.project(PROJECT))) device.status = 6
  await app.open('/pages/DeviceMaintain/DeviceMaintain')
  const cards = page.getByRole('article')
  for (let count = 0; count < 21; count++) {
    const [number] = (await cards.first().textContent())!.match(/\(\d+\)/)!
    const card = cards.filter({ hasText: number })
    await card.getByRole('button', { name: '结束维护' }).click()
    await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
    await card.waitFor({ state: 'detached' })
  }
})

test("a double tap doesn't confirm a dialog that has just opened", async ({ app }) => {
  const { page } = app
  const { button, confirm } = await openList(app)
  await ignoreTaps(app)
  const tapAgain = async (name: string) => {
    await page.waitForTimeout(400)
    const { x, y, width, height } = (await button(name).boundingBox())!
    await page.mouse.click(x + width / 2, y + height / 2)
  }
  await button('批量操作').click()
  await button('一键维护').click()
  await confirm('提示')
  await page.getByRole('dialog', { name: '开始维护' }).waitFor()
  await tapAgain('确认')
  await button('取消').click()

  await app.open(`/pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail?id=${firstDevice.device_id}`)
  await button('设备操作').click()
  await tapAgain('设备维护')
  expect(requestsTo(app, 'deviceMaintain')).toEqual([])
  // When the operator has had time to read the dialog, a tap works.
  await button('设备维护').click()
  await app.toast('设置成功~')
  expect(requestsTo(app, 'deviceMaintain')).toHaveLength(1)

  // A text field can be tapped immediately.
  await ignoreTaps(app, '60s')
  await app.open('/pages/DamageCenter/DamageCenter')
  await button('新增').click()
  await page.getByRole('dialog').getByRole('textbox').click()
})
