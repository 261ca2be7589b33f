/*
 * Drives two gateway pages through a browser: the platform-wide admin list and the list of a
 * single project. Prepared answers steer each case, since sandbox.next sets what the next request
 * to an endpoint gets: data, an error, a delay or a lost response. The tests then compare what the
 * page shows with the requests that were sent, and partly with the sandbox's own records. Answers
 * are used up in order, so each must be prepared just before the action that triggers its request.
 */
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { gatewaysOf } from '../sandbox/features/gateways'
import { ratesOf } from '../sandbox/features/rates'
import { daysAgo } from '../sandbox/seed'
import { dateText } from '../src/utils/times'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'

test('only operators who manage the platform can search gateways and reboot them', async ({ app }) => {
  const { page, sandbox } = app
  // Locators are evaluated anew at each use, so this follows whichever page was opened last.
  const top = page.locator('.open-page').last()
  const cards = top.getByRole('article')
  const confirm = page.getByRole('dialog').getByRole('button', { name: '确定' })
  const search = async (text: string) => {
    await top.getByRole('searchbox').fill(text)
    await top.getByRole('button', { name: '搜索' }).click()
  }
  // The test needs a gateway without power, from whichever project has one. If there were none,
  // the destructuring would throw here, before the app is even opened.
  const [{ row }] = sandbox.projects.flatMap(gatewaysOf).filter(({ row }) => row.powerfail)
  await app.enter(PROJECT)
  await app.open('/pages/GatewayAdmin/GatewayAdmin')
  await top.getByText('权限不足').waitFor()
  // The message alone would not prove that the page kept from asking the server, so the requests
  // are checked too.
  expect(requestsTo(app, 'getGatewayList')).toEqual([])

  await app.enter(PROJECT, phones.maintainer)
  await app.open('/pages/GatewayAdmin/GatewayAdmin')
  await expect.poll(() => cards.count()).toBe(10)
  // One search box serves two fields. Going by the requests checked below, "1001" is sent as
  // gateway_id and "2.1" as version, each with the other field empty.
  await search('1001')
  await top.getByText('暂无相关数据').waitFor()
  await search('2.1')
  // The previous search left no cards, so ten cards can only come from the new answer.
  await expect.poll(() => cards.count()).toBe(10)
  await search(String(row.gatewayid))
  await cards.getByText('掉电').waitFor()
  // Opening the page has already requested the list, so only the last three requests belong to the
  // searches.
  expect(requestsTo(app, 'getGatewayList').slice(-3)).toMatchObject([
    { gateway_id: '1001', version: '' },
    { gateway_id: '', version: '2.1' },
    { gateway_id: String(row.gatewayid), version: '' },
  ])

  // Some servers send all numbers as strings.
  const gatewayWithStrings = { gatewayid: '7', powerfail: '0', lastheartbeattime: String(Date.now()) }
  // The string "0" is truthy in JavaScript. A plain truth check of powerfail would show this
  // gateway as having lost power, but the page must say "正常".
  sandbox.next('getGatewayList', { data: { gateways: [gatewayWithStrings], total_count: '1' } })
  await search('7')
  await cards.getByText('正常').waitFor()
  // The prepared answer is used up, so this search finds the real gateway again, which the reboot
  // below needs.
  await search(String(row.gatewayid))
  await cards.getByText('掉电').waitFor()

  await cards.getByRole('button', { name: '重启网关' }).click()
  await page.getByRole('dialog').getByText(String(row.gatewayid)).waitFor()
  // If the server rejects the reboot, the operator can try again. A double tap sends it only once.
  sandbox.next('rebootGateway', { error: 'error_permission_denied', after: 300 })
  // The rejection takes 300 ms, so the second tap arrives while the first request is still
  // pending.
  await confirm.dblclick()
  await app.toast('权限不足')
  await confirm.click()
  await app.toast('重启成功~')
  await confirm.waitFor({ state: 'hidden' })
  const reboot = { gateway_id: String(row.gatewayid) }
  // One request was rejected and one succeeded. If the double tap had counted twice, there would
  // be three.
  expect(requestsTo(app, 'rebootGateway')).toEqual([reboot, reboot])

  // The response is lost, and the list can't reload either. The operator can reboot the gateway again immediately.
  sandbox.next('rebootGateway', { drop: 'done' })
  sandbox.next('getGatewayList', { drop: true })
  // The first pass gets the warning about the lost response, the second one succeeds. The dialog
  // must close both times, or the next pass couldn't reach the button on the card.
  for (const message of ['没有收到回复，操作可能已完成，请核对', '重启成功~']) {
    await cards.getByRole('button', { name: '重启网关' }).click()
    await confirm.click()
    await app.toast(message)
    await confirm.waitFor({ state: 'hidden' })
  }
  // Two reboots from above and one for each pass. A fifth would mean that the app had repeated a
  // lost request by itself.
  expect(requestsTo(app, 'rebootGateway')).toEqual([reboot, reboot, reboot, reboot])
})

test('changing the rate or name of a gateway updates its row without reloading the list', async ({ app }) => {
  const { page, sandbox } = app
  const project = app.project(PROJECT)
  const top = page.locator('.open-page').last()
  const card = top.getByRole('article').first()
  const dialog = page.getByRole('dialog')
  // Without exact, a name also matches any longer one that contains it, so "费率10" could find
  // several buttons.
  const button = (name: string) => dialog.getByRole('button', { name, exact: true })
  const rates = ratesOf(project).filter(({ net_type }) => net_type === 1)
  const { until, release } = holdResponse()
  // The copy of the second rate has the same name but another id, which makes that name ambiguous.
  // The answer is held back so that the dialog opens before any rate is known.
  sandbox.next('deviceratelist', { until, data: [...rates, { ...rates[1], id: 'namesake' }] })
  await app.enter(PROJECT)
  await app.open('/pages/GatewayInfo/GatewayInfo')

  // The rates only load after the dialog was opened. Then it shows the current one.
  await card.getByRole('button', { name: '编辑费率信息' }).click()
  // No rate can be selected yet, so confirming must ask for one instead of sending an empty
  // choice.
  await button('确定').click()
  await app.toast('请选择费率')
  release()
  // The button carries the name of the current rate, which shows that the open dialog has picked
  // up the late answer.
  await button('一号楼淋浴').click()
  await button('费率10').click()
  await button('确定').click()
  await app.toast('修改成功')
  await card.getByText('费率10').waitFor()
  // Two rates have the same name as that of this gateway. The app can't tell which one it is, so none is selected.
  await top.getByRole('article').nth(2).getByRole('button', { name: '编辑费率信息' }).click()
  await button('请选择费率').waitFor()
  await button('取消').click()

  await card.getByRole('button', { name: '编辑网关信息' }).click()
  const name = dialog.getByLabel('网关名称')
  await name.fill('楼'.repeat(51))
  await button('确定').click()
  await app.toast('网关名称过长！！！')
  await name.fill('一号楼值班室')
  await button('确定').click()
  await app.toast('编辑成功')
  await card.getByText('一号楼值班室').waitFor()
  // Confirming a change looks the gateway up through this endpoint as well, so the page size
  // singles out the requests of the list itself. A reload after either change would add another
  // "1" to the page indexes.
  const pages = requestsTo(app, 'gatewayslist').filter(({ page_size }) => page_size === '10')
  expect(pages.map(query => query.page_index)).toEqual(['1', '2'])

  // Reads the sandbox's own record, to prove that both changes were saved and not just displayed.
  const [{ row, name: savedName, rate_id }] = gatewaysOf(project)
  const rate = rates.find(({ rate_name }) => rate_name === '费率10')!
  expect({ savedName, rate_id }).toEqual({ savedName: '一号楼值班室', rate_id: rate.id })

  // A colleague has chosen another rate meanwhile. The operator confirms without changing anything, which must not
  // restore the previous one.
  await card.getByRole('button', { name: '编辑费率信息' }).click()
  const currentRow = { gateway_addr: String(row.gatewayid), name: savedName, rate_name: '一号楼淋浴' }
  // The search also finds another gateway whose number contains this one.
  const otherRow = { ...currentRow, gateway_addr: `1${currentRow.gateway_addr}`, rate_name: '费率10' }
  // The other gateway comes first and has the rate that the operator still sees. For a gateway 70
  // it would be 170. If the app took the first row instead of comparing the whole number, it would
  // miss the colleague's change.
  sandbox.next('gatewayslist', { data: { rows: [otherRow, currentRow], total_count: 2 } })
  await button('确定').click()
  await app.toast('费率刚被修改')
  // The dialog stays open and now shows the colleague's rate.
  await button('一号楼淋浴').waitFor()
  await button('取消').click()
  // The only request is the one from the first change, so the conflict was noticed before anything
  // was sent.
  expect(requestsTo(app, 'gatewaymodifyrate')).toHaveLength(1)

  // Rows that were requested before a change must not undo it on the screen.
  const delayedList = holdResponse()
  sandbox.next('gatewayslist', { until: delayedList.until })
  // Starts a reload whose answer is held back until the name has been changed.
  await top.getByRole('searchbox').press('Enter')
  await card.getByRole('button', { name: '编辑网关信息' }).click()
  await name.fill('东门值班室')
  await button('确定').click()
  await app.toast('编辑成功')
  // The wait has to begin before the release, or the response could arrive unnoticed and the test
  // would hang.
  const lateResponse = page.waitForResponse(/gateway\/list/)
  delayedList.release()
  await lateResponse
  // Checked only after the old rows have arrived, as they could have overwritten the name.
  await card.getByText('东门值班室').waitFor()

  // The response is lost, so the list reloads and shows the change.
  await card.getByRole('button', { name: '编辑网关信息' }).click()
  await dialog.getByLabel('备注').fill('天线松了')
  sandbox.next('modifygateway', { drop: 'done' })
  await button('确定').click()
  await card.getByText('天线松了').waitFor()
  // The name is sent along although only the remark was changed.
  expect(requestsTo(app, 'modifygateway').at(-1)).toEqual({
    gateway_addr: String(row.gatewayid),
    name: '东门值班室',
    desc: '天线松了',
  })
})

test("a gateway that goes offline is shown within a minute, and typed text isn't lost", async ({ app }) => {
  const { page, sandbox } = app
  const top = page.locator('.open-page').last()
  const clock = await app.takeClock()
  const serveUpdateTime = (last_update_time: string) =>
    sandbox.next('gatewayslist', {
      data: { rows: [{ gateway_addr: '7', name: '值班室', last_update_time }], total_count: 1 },
    })
  await app.enter(PROJECT)
  // The same gateway is served twice: updated just now, it counts as online, and with a time one
  // day back, as offline.
  serveUpdateTime(dateText(Date.now(), true))
  await app.open('/pages/GatewayInfo/GatewayInfo')
  // The home page also contains "在线".
  await top.getByText('值班室').waitFor()
  await top.getByText('在线').waitFor()
  // The text is typed but not submitted, so the refresh must neither clear it nor need it.
  await top.getByRole('searchbox').fill('12')
  serveUpdateTime(daysAgo(1))
  await clock.runFor(60_000)
  await top.getByText('掉线').waitFor()
  expect(await top.getByRole('searchbox').inputValue()).toBe('12')
})

test('the list loads as many gateways per page as the operator has set, and refreshes every minute', async ({
  app,
}) => {
  const { page } = app
  const top = page.locator('.open-page').last()
  const pageSizes = () => requestsTo(app, 'getGatewayList').map(({ page_size }) => page_size)
  const clock = await app.takeClock()
  await app.enter(PROJECT, phones.maintainer)
  await app.open('/pages/GatewayAdmin/GatewayAdmin')
  await top.getByRole('article').first().waitFor()
  await top.getByRole('button', { name: '筛选' }).click()
  await clock.runFor(600)
  await page.getByLabel('每页显示').fill('20')
  await page.getByRole('button', { name: '查询' }).click()
  await expect.poll(() => top.getByRole('article').count()).toBe(20)
  // Requests up to here used other settings or belong to the filter. Counting them lets the check
  // below look at later ones only.
  const before = pageSizes().length
  // A short visit to another page doesn't reload the list.
  await app.open('/pages/CommonEmpty/CommonEmpty?title=别的')
  await top.getByRole('heading', { name: '别的' }).waitFor()
  await page.goBack()
  await top.getByRole('article').first().waitFor()
  await clock.runFor(60_000)
  // Exactly one request may follow, that of the minute's refresh. A second would come from
  // returning to the page, and another size would mean that the setting was lost.
  await expect.poll(() => pageSizes().slice(before)).toEqual(['20'])
  expect(await top.getByRole('article').count()).toBe(20)
})
