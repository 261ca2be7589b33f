/*
 * Exercises the sandbox through signed requests, from the signature check up to the bookkeeping
 * behind the figures. `eachTest` hands over a sandbox and a starting time, `clientOf` gives `send`
 * for bare requests, and `signIn` gives `platform` and `project` for calls on behalf of an
 * operator. Some tests also reach past the requests into `sandbox.projects` to write orders or
 * top-ups, then ask the endpoints whether their figures followed. Time is part of the input: tests
 * move the clock with `vi.setSystemTime`, so the order of clock changes, sign-ins and requests
 * matters.
 */
import { expect, test, vi } from 'vitest'
import type { Endpoint } from '../src/api/paths'
import type { Sandbox } from '.'
import { clientOf, eachTest, signFields, type TextFields } from './client'
import { operatorOf, phones, smsCode } from './data'
import { holdResponse } from './faults'
import { changeEntry, entriesOf, findEntry, writeEntry } from './features/books'
import { devicesOf, isLaundry } from './features/devices'
import { refundOrder } from './features/orders'
import { usualOrder } from './features/past-entries'
import { residentsOf } from './features/residents'
import { userGroupsOf } from './features/user-groups'
import { urlSafe } from './protocol'

/**
 * In seconds, as the `timestamp` field needs it; `Date` and `vi.setSystemTime` take milliseconds,
 * hence the factor 1000 elsewhere. It is midnight UTC on 1 January 2026, which is 08:00 in China
 * time. The signature in `example` covers this time, so changing it means computing `sign` again.
 */
const now = 1767225600

/**
 * Assigned by the callback below. `clientOf` gets a function instead of the value, because
 * `sandbox` is still undefined when the module loads and is replaced later.
 */
let sandbox: Sandbox
eachTest(new Date(now * 1000), newSandbox => void (sandbox = newSandbox))
const { send, signIn } = clientOf(() => sandbox)

// The signature was made by hand, with md5sum. So this test doesn't depend on the project's own code for signing.
const example = {
  version: '2870',
  versionName: '2.8 "测试"\\版\n😀',
  type: 'android',
  base64_phone: 'bnVsbA==',
  timestamp: `${now}`,
  noncestr: 'Zx9Zx9Zx9Zx9Zx9Zx9Zx9Zx9Zx9Zx9Zx',
  sign: '3820C04E7008C37463117AD7B02A00FA',
}

test('accepts a correctly signed request, but not a second time', async () => {
  // `versionName` holds quotes, a backslash, Chinese characters, a line break and an emoji, so a
  // signature over wrongly escaped or wrongly encoded text would fail here.
  expect(await send('CheckAppVersion', example)).toEqual({ error: '', data: '' })
  const { version, versionName, type } = example
  // The recorded call holds the decoded fields: `base64_phone` has become `phone`, and the three
  // fields that only serve the signature are gone.
  expect(sandbox.calls[0].fields).toEqual({ version, versionName, type, phone: null })
  // Sends exactly the same fields again. The signature and the time are still valid, so only the
  // memory of earlier requests can refuse it.
  expect((await send('CheckAppVersion', example)).error).toMatch('used before')
})

/**
 * Without the old signature and nonce, `signFields` can sign each variant afresh. Otherwise the
 * rows below could fail for the signature instead of the one thing they change.
 */
const { sign: _, noncestr: __, ...unsignedFields } = example

// Each row holds a description, the fields, a part of the expected error and, optionally, headers.
// Apart from the first two rows, the signature is correct, so that the request gets as far as the
// check in question. The time limit is 600 seconds, so `now - 601` is just one second too old.
test.each<[string, TextFields, string, TextFields?]>([
  ['a value that was changed after signing', { ...example, version: '2871' }, 'sign_error: sign'],
  ['a signature made with another key', signFields(unsignedFields, 'another key'), 'sign_error: sign'],
  [
    'a time more than ten minutes ago',
    signFields({ ...unsignedFields, timestamp: `${now - 601}` }),
    'sign_error: timestamp',
  ],
  ['a nonce that is too short', signFields({ ...unsignedFields, noncestr: 'abc' }), 'sign_error: noncestr'],
  ['an unknown field', signFields({ ...unsignedFields, method: 'GET' }), 'error_args: method is not a field'],
  ['a missing field', signFields({ timestamp: `${now}` }), 'error_args: version is missing'],
  [
    "a Base64 field that isn't a record, a list or null",
    signFields({ ...unsignedFields, base64_phone: 'IjEi' }),
    'error_args: base64_phone holds no',
  ],
  ['no app version', example, 'error_args: header X-Client-Version', { 'x-client-version': '' }],
])('rejects a request with %s', async (_what, fields, error, headers) => {
  // `toMatch` with a string looks for it anywhere in the error, so the table can leave out the end
  // of a message.
  expect((await send('CheckAppVersion', fields, headers)).error).toMatch(error)
})

test('accepts a request only in the format of its endpoint, form or JSON', async () => {
  const login = signFields({ phone: phones.manager, code: smsCode })
  // Only the header is wrong here; the fields are signed correctly.
  expect((await send('login', login, { 'content-type': 'application/json' })).error).toMatch('error_args')
  // Sends the same signed fields as before. They are still accepted, so a request refused for its
  // format must not count as the first use of its nonce.
  expect((await send('login', login)).error).toBe('')
  const { platform } = await signIn(phones.manager)
  expect((await platform('getFaceServerSecret')).data.face_server_secret).toMatch(/^[0-9a-f]{32}$/)
})

test('an access token works for one operator and project until it expires, or 5 minutes after renewal', async () => {
  // This project has no `server_app_id`, so its requests are signed with the `appsecret`.
  const { session, platform, project } = await signIn(phones.manager, 103)
  // Reduces a call to its error, where '' means success. `fields` can replace what the client
  // sends by default, such as the token, and `appid` replaces the project's own.
  const userinfo = async (fields?: TextFields, appid?: string) =>
    (await project('userinfo', fields, appid)).error
  expect((await project('userinfo', { permissions: 'True' })).data.permissions).toHaveLength(177)
  // The list of permissions is only sent on demand; without the field, the property is absent
  // rather than empty.
  expect((await project('userinfo')).data).not.toHaveProperty('permissions')
  // The three errors tell apart another project's id, a token that belongs to another operator,
  // and a token that doesn't exist. The client reacts to an error code, so they must not be mixed
  // up.
  expect(await userinfo({}, '20240101')).toMatch('sign_error')
  expect(await userinfo({ user_id: 'someone' })).toMatch('access_token_error')
  expect(await userinfo({ token: 'unknown' })).toBe('login_timeout')

  // `project` keeps sending the token from the sign-in. The new one is only used where a call
  // passes `{ token }`, so both can be compared at the same moment.
  const { accesstoken: token } = (await platform('refresh_token')).data
  expect(token).not.toBe(session.accesstoken)
  // Counts from `now`, not from the previous call: `minutesLater(6)` after `minutesLater(4)` is 6
  // minutes after the start, not 10.
  const minutesLater = (minutes: number) => vi.setSystemTime((now + minutes * 60) * 1000)
  minutesLater(4)
  // The old token lives on for 5 minutes after the renewal, so requests already under way don't
  // fail: it works at 4 minutes and is refused at 6, while the new one still works.
  expect(await userinfo()).toBe('')
  minutesLater(6)
  expect(await userinfo()).toBe('login_timeout')
  expect(await userinfo({ token })).toBe('')
  // 25 * 60 minutes are 25 hours, enough for the renewed token to expire as well.
  minutesLater(25 * 60)
  expect(await userinfo({ token })).toBe('login_timeout')
  // The sign-in on the platform outlasts the project token, so a new token can be fetched without
  // another SMS code.
  expect((await platform('refresh_token')).error).toBe('')
})

test('rejects a wrong SMS code, calls without sign-in or permission, and unimplemented endpoints', async () => {
  const reboot = { device_id: '7', force: '0' }
  const inspector = await signIn(phones.inspector)
  const maintainer = await signIn(phones.maintainer)
  expect((await send('login', signFields({ phone: phones.manager, code: '654321' }))).error).toBe(
    '验证码错误',
  )
  // Both operators send the same fields, so the different outcome can only come from their
  // permissions.
  expect((await inspector.platform('rebootdevice', reboot)).error).toBe('error_permission_denied')
  expect((await maintainer.platform('rebootdevice', reboot)).error).toBe('')
  expect((await send('getGatewayLoadReport', signFields({}))).error).toBe('login_timeout')
  // Asked by a signed-in operator, so that the error comes from the endpoint and not from the
  // sign-in check.
  expect((await maintainer.project('getPandectDataInfo')).error).toMatch('not_built_yet')
})

/**
 * Adds up one field of all rows; no rows give 0. It doesn't round, so sums of money need
 * `toBeCloseTo`, while counts can be compared exactly.
 */
const total = (rows: Record<string, number>[], name: string) => rows.reduce((sum, row) => sum + row[name], 0)

test('the figures of the home page match those of the charts and statistics', async () => {
  const { project } = await signIn(phones.manager)
  const request = async (key: Endpoint, fields?: TextFields) => (await project(key, fields)).data
  const consumedMoney = async (start: string, end: string) =>
    (await request('financialOverview', { start, end })).total_consume_money

  // Both days count, so this is 22 to 28 December: seven rows in the trend, the last of which,
  // `days[6]`, is 28 December.
  const [start, end] = ['2025-12-22 00:00:00', '2025-12-28 23:59:59']
  const trend = { start, end, deviceType: '-1', business_mode: '5', consume_type: 'all' }
  const days = await request('getconsumetrend', trend)
  const channels = await request('consumepaychanneldistribution', { start, end, device_type: '-1' })
  expect(days).toHaveLength(7)
  expect(total(days, 'count')).toBe(total(channels, 'count'))
  expect(await consumedMoney(start, end)).toBeCloseTo(total(days, 'money'))

  // The figures of a day only include the orders up to now. At 5:00 none is running, so the parts of the day add up
  // exactly.
  const [firstEnd, secondStart] = ['2025-12-28 04:59:59', '2025-12-28 05:00:00']
  const [firstPart, secondPart] = [
    await consumedMoney('2025-12-28 00:00:00', firstEnd),
    await consumedMoney(secondStart, end),
  ]
  expect(firstPart + secondPart).toBeCloseTo(days[6].money)
  // Goes back to 05:00 on the day that was just split. The period still ends at 23:59:59, but
  // orders after the current time must not count, so the result has to equal `firstPart` instead
  // of the whole day.
  vi.setSystemTime(new Date('2025-12-28T05:00:00'))
  const manager = await signIn(phones.manager)
  const today = { start: '2025-12-28 00:00:00', end }
  expect((await manager.project('financialOverview', today)).data.total_consume_money).toBeCloseTo(firstPart)

  // Here '' and '-1' set no filter, so the device total covers the same devices as the sum over
  // the types.
  const allPlaces = { building_id: '', floor_id: '', room_id: '' }
  const allDevices = { status: '-1', consume_type: '-1', group_id: '-1', net_type: '0' }
  const devices = await manager.project('getDeviceStatistics', { ...allPlaces, ...allDevices })
  const types = await manager.project('getDeviceOverviewStatistics')
  expect(devices.data.total_count).toBe(total(types.data, 'device_total_count'))
  const { work_order } = (await manager.project('gethomecontent', { user_role: 'admin' })).data
  const repairs = await manager.project('device_repair_statistics', { type: '0' })
  expect(work_order.untreat_repair_count).toBe(total(repairs.data, 'untreat'))
})

test('a new resident, an order and a refund show in all lists and figures', async () => {
  vi.setSystemTime(new Date('2026-01-01T12:00:00'))
  const { project } = await signIn(phones.manager)
  const request = async (key: Endpoint, fields?: TextFields) => (await project(key, fields)).data
  const [projectRecord] = sandbox.projects
  const device = devicesOf(projectRecord).find(isLaundry)!
  const today = { start: '2026-01-01 00:00:00', end: '2026-01-01 23:59:59' }
  const trend = { ...today, deviceType: '-1', business_mode: '5', consume_type: 'all' }
  const { id } = await request('userinfo')
  // Reads eight figures from five endpoints. The trend covers a single day, so its first row is
  // today.
  async function figures(): Promise<Record<string, number>> {
    const money = await request('financialOverview', today)
    const [day] = await request('getconsumetrend', trend)
    const [usage] = await request('getDeviceListStatisticsConsume', { device_id: `${device.device_id}` })
    return {
      toppedUp: money.total_recharge_money,
      topUps: money.total_recharge_count,
      consumed: money.total_consume_money,
      ofDay: day.money,
      ofDevice: usage.total_consume_money,
      orders: usage.total_consume_count,
      balances: (await request('staffAnalysisBalance')).total_balance,
      quota: (await request('getOperatorDetail', { id })).recharged_amount,
    }
  }
  // The starting point for `changes`. It has to be read before anything is written, or the first
  // change would be missed.
  let before = await figures()
  /** Returns the figures that have changed since the last call, and by how much. */
  async function changes() {
    // Hides the `now` of the module inside this function.
    const now = await figures()
    // Three decimals are the finest amounts in use. Rounding removes floating-point remainders,
    // which would otherwise count as changes and break `toEqual`.
    const differences = Object.entries(now).map(([name, value]) => [name, +(value - before[name]).toFixed(3)])
    // Moves the starting point, so each call reports just the step before it. A step without a
    // check would show up in the next one.
    before = now
    return Object.fromEntries(differences.filter(([, value]) => value))
  }

  const [{ id: group_id }] = userGroupsOf(projectRecord)
  const staff = { name: 'Ann', phone: '16100000001', sex: 0, group_id, description: '' }
  const newcomer = { base64_staff: urlSafe(JSON.stringify(staff)), cloud_card_id: '', head_img: '' }
  // The deposit of 20 must not appear in any figure: only the 500 counts as a top-up, as balance
  // and towards the operator's quota.
  await request('adduserbyartificial', { ...newcomer, money: '500', deposit: '20' })
  expect(await changes()).toEqual({ toppedUp: 500, topUps: 1, balances: 500, quota: 500 })

  const [resident] = residentsOf(projectRecord)
  const recordQuery = { staff_id: resident.id, ...today, page_index: '1', page_size: '10' }
  // An empty list arrives as the text '[]', not as an array.
  expect(await request('getstaffconsumerecord', recordQuery)).toMatchObject({ rows: '[]', count: 0 })
  // A running order already counts for the device but has no amount yet, so `orders` rises by 1
  // and no sum of money moves.
  const runningOrder = { ...usualOrder(device), money: 0, status: 'consuming', channel: 0 }
  const order = writeEntry({ project: projectRecord }, { kind: 'order', resident, device, ...runningOrder })
  expect(await changes()).toEqual({ orders: 1 })
  // Finishing charges the resident: 12.5 is added to the three consumption figures and taken from
  // the balances. `orders` stays as it is, because the order was counted when it began.
  changeEntry(projectRecord, order, { status: 'finished', money: 12.5 })
  expect(await changes()).toEqual({ consumed: 12.5, ofDay: 12.5, ofDevice: 12.5, balances: -12.5 })

  // The refund has to work for an order from the sample data as well as for one written by a test.
  const [pastOrder] = entriesOf(projectRecord, 'order', { ...today, devices: [device] })
  for (const { id, resident, money } of [pastOrder, order]) {
    const call = { project: projectRecord, operator: operatorOf(phones.manager) }
    const refund = refundOrder(call, findEntry(projectRecord, 'order', id)!, money, 0)
    // A refund only gives the money back to the balance. Consumption keeps the full amount, so
    // `consumed`, `ofDay` and `ofDevice` must not fall.
    expect(await changes()).toEqual({ balances: money })
    const residentQuery = { ...recordQuery, staff_id: resident.id }
    const records = await request('getstaffconsumerecord', residentQuery)
    expect(records.rows).toContainEqual(expect.objectContaining({ id, status: 'refund' }))
    // With the order's id as a filter, one order remains. It keeps its amount in `totaldeclmal`
    // and shows the same amount again as `refund_money`.
    expect(await request('getstaffconsumerecord', { ...residentQuery, order_id: id })).toMatchObject({
      count: 1,
      totaldeclmal: money,
      refund_money: money,
      refund_count: 1,
    })
    const refunds = await request('staffrefundrecord', residentQuery)
    expect(refunds.rows).toContainEqual(expect.objectContaining({ id: refund.id, amount: money }))
    // The refund is looked up by its own id and date, but the detail names the order it belongs
    // to. The amount is text with two decimals, so 12.5 becomes '12.50'.
    const detail = await request('cashFlowDetail', { id: refund.id, date: refund.create_at })
    expect(detail).toMatchObject({ 订单号: id, amount: money.toFixed(2) })
  }
})

test('the top-ups of a month add up to the same amount in the list, the overview and the charts', async () => {
  vi.setSystemTime(new Date('2026-01-01T12:00:00'))
  const { project } = await signIn(phones.manager)
  const request = async (key: Endpoint, fields?: TextFields) => (await project(key, fields)).data
  const [projectRecord] = sandbox.projects
  // These amounts add up to 32.93, with a negative one among them. Binary fractions can't hold
  // them exactly, so the sums below would differ if one endpoint left out an entry or rounded each
  // one.
  for (const money of [0.1, 0.2, 33.33, -0.7])
    writeEntry(
      { project: projectRecord },
      { kind: 'topUp', resident: residentsOf(projectRecord)[0], money, channel: 1, status: 0 },
    )

  const month = { start: '2025-12-03 00:00:00', end: '2026-01-01 23:59:59' }
  const { recharge_money, recharge_count } = await request('getrechargeoverview', month)
  const listQuery = {
    ...month,
    staff_name: '',
    phone: '',
    type: '-1',
    createby: '',
    page_index: '1',
    page_size: '10',
  }
  const paidTopUps = await request('getRechargeRecord', { ...listQuery, status: '0' })
  const refundedTopUps = await request('getRechargeRecord', { ...listQuery, status: '11' })
  // The fraction .93 comes from the four entries above, which shows that they are included; the
  // other top-ups of the month add up to whole yuan.
  expect(recharge_money % 1).toBeCloseTo(0.93)
  // The overview covers both statuses, so the two lists together must give its amount. Their
  // totals count the whole result, not only the ten rows of the page.
  expect(paidTopUps.total_balance + refundedTopUps.total_balance).toBeCloseTo(recharge_money, 5)
  expect(paidTopUps.count + refundedTopUps.count).toBe(recharge_count)

  const days = await request('getrechargetrend', month)
  expect(total(days, 'money')).toBeCloseTo(recharge_money, 5)
  expect(total(days, 'count')).toBe(recharge_count)
  expect(total(await request('getrechargedistribution', month), 'total_count')).toBe(recharge_count)
  expect(total(await request('getrechargeType', month), 'count')).toBe(recharge_count)
})

test('a technician can load the faults and devices of the home page, but not its financial figures', async () => {
  const { project } = await signIn(phones.technician)
  const day = { start: '2025-12-28 00:00:00', end: '2025-12-28 23:59:59' }
  // The calls differ only in what the role may see: the first three succeed, while the two with
  // money are refused.
  const errors = [
    await project('listconsumeunusualorder', { page_index: '-1', page_size: '-1' }),
    await project('findDeviceAlarmCountByDeviceType', { base64_device_types: btoa('[3,8,9]') }),
    await project('getDeviceOverviewStatistics'),
    await project('financialOverview', day),
    await project('staffAnalysisBalance'),
  ].map(({ error }) => error)
  expect(errors).toEqual(['', '', '', 'error_permission_denied', 'error_permission_denied'])
})

test('`next` sets the responses to the next calls, in their order', async () => {
  const { project } = await signIn(phones.manager)
  const list = (name = '') => project('getAdminList', { is_all: 'false', is_permissions: '', name })
  // Responses wait in a queue for this endpoint, and each call takes one. They have to be set
  // before the calls they are meant for.
  sandbox.next('getAdminList', { error: 'server_error' })
  sandbox.next('getAdminList', { data: 'as told' })
  sandbox.next('getAdminList', { status: 502, body: '<html>' })
  sandbox.next('getAdminList', { drop: true })
  expect((await list()).error).toBe('server_error')
  expect((await list()).data).toBe('as told')
  // The HTML body reaches the JSON parser, which throws; a dropped connection instead fails in
  // `fetch` itself.
  await expect(list()).rejects.toThrow(SyntaxError)
  await expect(list()).rejects.toThrow('fetch failed')
  // The queue is empty now, so the real handler answers again and applies the filter by name.
  expect((await list('林工')).data).toHaveLength(1)
  expect((await list('nobody')).data).toBe('[]')
})

test('a delayed response contains the data from the time of its request', async () => {
  const list = { is_all: 'false', is_permissions: '' }
  const manager = await signIn(phones.manager)
  const colleague = await signIn('13712345678')
  const { until, release } = holdResponse()
  sandbox.next('getAdminList', { until })
  // Not awaited, because the response only comes after `release()`; waiting here would block the
  // test forever.
  const delayedResponse = manager.project('getAdminList', list)
  // The hold was used up by the manager's request, so this one is answered at once. The delayed
  // list must then be one entry shorter than this one, even though it arrives later.
  const { data: currentOperators } = await colleague.project('getAdminList', list)
  release()
  expect((await delayedResponse).data).toHaveLength(currentOperators.length - 1)
})
