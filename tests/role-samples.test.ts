/*
 * Clicks through the sample pages for roles with a technician's account, which may open an account
 * but not edit it.
 */
import { phones } from '../sandbox/data'
import { test } from './app'

test('the sample pages for roles link to each other, and editing an account needs permission', async ({
  app,
}) => {
  const { page } = app
  await app.enter('东湖校区浴室', phones.technician)
  await app.open('/pages/RoleAdmin/RoleAdminAll/RoleAdminAll')
  await page.getByRole('tab', { name: '未分配' }).click()
  await page.getByRole('button', { name: '注销' }).first().click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await page.getByRole('article').first().click()
  await page.getByRole('button', { name: '编辑' }).click()
  await app.toast('权限不足')
  // The edit page is opened by its path here, since the button was refused. Its options are
  // toggles, so a tap must leave 洗衣 pressed.
  await app.open('/pages/RoleAdmin/RoleEditAccount/RoleEditAccount')
  await page.getByRole('button', { name: '洗衣' }).click()
  await page.getByRole('button', { name: '洗衣', pressed: true }).waitFor()
})
