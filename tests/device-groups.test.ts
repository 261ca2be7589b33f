import { expect } from 'vitest'
import { deviceGroupsOf } from '../sandbox/features/device-groups'
import { ratesOf } from '../sandbox/features/rates'
import { test } from './app'

test('a device group is added, searched, edited, given another rate, and deleted', async ({ app }) => {
  const { page, sandbox } = app
  const button = (dialog: string, name: string) =>
    page.getByRole('dialog', { name: dialog }).getByRole('button', { name, exact: true })
  const cards = page.getByRole('article')
  const name = page.getByRole('textbox', { name: '分组名称' })
  sandbox.next('getDeviceModel', { status: 502, body: '' })
  await app.enter('东湖校区浴室')
  await app.open('/pages/DeviceAdmin/DeviceGroup/DeviceGroup')

  await page.getByRole('button', { name: '添加' }).click()
  await name.fill('洗衣标准')
  await button('添加分组', '请选择设备类型').click()
  await button('设备类型', '洗衣机').click()
  // The models couldn't be loaded before, so the picker loads them again.
  await button('添加分组', '通用洗衣机').click()
  await button('设备型号', '8公斤波轮洗衣机').click()
  await button('添加分组', '确定').click()
  await app.toast('设备分组名称已存在')
  await name.fill('毕业季')
  // If the server rejects the group, the form stays open, and can be sent again. A double tap sends it only once.
  sandbox.next('addDeviceGroup', { error: 'error_group_name_exists', after: 300 })
  await button('添加分组', '确定').dblclick()
  await app.toast('分组名称已存在')
  // The connection breaks, and the server only creates the group after that.
  sandbox.next('addDeviceGroup', { late: 500 })
  await button('添加分组', '确定').dblclick()
  await app.toast('添加成功')

  await page.getByRole('searchbox').fill('毕业季')
  await page.getByRole('button', { name: '搜索' }).click()
  await expect.poll(() => cards.count()).toBe(1)
  await cards.getByRole('button', { name: '编辑' }).click()
  // Somebody has changed the model since the list was loaded. Editing the remark must not undo that.
  const project = app.project('东湖校区浴室')
  const group = deviceGroupsOf(project).find(({ id }) => id === 1015)!
  group.device_model = 'KR-SP6-5'
  await page.getByLabel('备注').fill('七月起停用')
  await button('编辑分组', '确定').click()
  await cards.getByText('七月起停用').waitFor()

  await cards.getByRole('button', { name: '修改费率分组' }).click()
  await button('修改费率分组', '热水按量').waitFor()
  // A colleague has chosen another rate meanwhile. The operator only changes a switch, which must not restore the
  // previous rate.
  const rate = ratesOf(project).find(({ rate_name }) => rate_name === '洗衣标准')!
  group.rate_id = rate.id
  await page.getByRole('switch').click()
  await button('修改费率分组', '确定').click()
  await app.toast('费率刚被修改')
  await button('修改费率分组', '洗衣标准').waitFor()
  await button('修改费率分组', '确定').click()
  await app.toast('修改费率成功~')

  await cards.getByRole('button', { name: '编辑' }).click()
  await name.fill('别的')
  await button('编辑分组', '删除分组').click()
  // The dialog contains the stored name, not the one that was just typed.
  await page.getByText('确定要删除名称为毕业季的设备分组吗?').waitFor()
  await button('提示', '确定').click()
  await page.getByText('暂无相关数据').waitFor()

  const changes = sandbox.calls.filter(({ key }) => /^(add|update|delete)Device(Group|Rate)$/.test(key))
  const washers = { name: '毕业季', device_model: 'HAIER-SXB80-51UB' }
  expect(changes.map(({ fields }) => fields)).toEqual([
    { device_group: { ...washers, device_type: 3 } },
    { device_group: { ...washers, device_type: 3 } },
    { device_group: { ...washers, device_model: 'KR-SP6-5', description: '七月起停用', id: 1015 } },
    {
      group_id: '1015',
      rate_id: rate.id,
      system_user_id: expect.any(String),
      enable_ble_rate: '1',
    },
    { id: '1015' },
  ])
})
