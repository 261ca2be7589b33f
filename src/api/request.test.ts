/*
 * Tests a request's way from an API call through signing to the decoded reply or `Failure`, with a
 * sandbox server behind a stubbed `fetch`. Each test starts with a new sandbox, an empty sign-in
 * and a new session. These are module variables that the identity callback reads, so a test
 * changes who is signed in by assigning them. After `enter`, tests typically queue a reply with
 * `sandbox.next` and then check the result, or what the sandbox recorded in `calls` and `logs`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createSandbox } from '../../sandbox'
import { phones, smsCode } from '../../sandbox/data'
import { call } from './call'
import { allDevicesQuery, GetDeviceList } from './device'
import { GetHomeContent } from './home'
import { provideIdentity, type SignIn } from './identity'
import { GetAdminList, GetUserInfo } from './operator'
import { GetUserProjects, Login, RequestAppVersionInfo, SelectProject } from './platform'
import { request, send } from './request'

let sandbox: ReturnType<typeof createSandbox>
let signIn: SignIn
let session: AbortController
const onTokenExpired = vi.fn(async () => 'stored' as const)

beforeEach(() => {
  sandbox = createSandbox({ warn() {} })
  signIn = {}
  session = new AbortController()
  onTokenExpired.mockClear()
  // The identity is passed as a function so that assignments to `signIn` and `session` during a
  // test take effect. A plain object would keep the empty sign-in.
  provideIdentity(
    () => ({ signIn, version: '2.8.70', session: session.signal }),
    async () => {},
    onTokenExpired,
  )
  vi.stubGlobal('navigator', { userAgent: 'Android' })
  // The base makes relative URLs such as "/refuses" absolute, which `Request` may require outside
  // a browser. An absolute URL ignores it.
  vi.stubGlobal('fetch', (url: string, options: RequestInit) =>
    sandbox.fetch(new Request(new URL(url, 'http://sandbox.test'), options)),
  )
})
afterEach(() => vi.unstubAllGlobals())

/**
 * The order matters: `signFields` takes the operator and tokens from `signIn`, so the result of
 * `Login` must be stored before `SelectProject` is sent. The spread then keeps the sign-in and
 * adds the project.
 */
async function enter(projectid: number) {
  await call('getcode')({ phone: phones.manager })
  signIn = await Login({ phone: phones.manager, code: smsCode })
  signIn = { ...signIn, ...(await SelectProject({ projectid })) }
}

test.each([101, 103])('project %i accepts signed requests with all kinds of text', async project => {
  await enter(project)
  // Quotes, backslashes, line breaks, reserved URL characters, an emoji and JSON text: each is
  // changed by some encoding, and the signature fails if client and server encode it differently.
  const texts = ['', ' a b ', '"引号" \'单\'', '路径\\n\n\t', '+/=&?#%', '热水😀', '{"json": [1, 2]}']
  for (const name of texts) await GetAdminList({ is_all: false, is_permissions: '', name })
  // The sandbox doesn't implement these endpoints. It only says so if the signature is valid.
  for (const value of [...texts, 0, false, 12.5, null, undefined, [], { 名: '值 "x"' }])
    await expect(call('addSystemUser')({ Value_1: value, value_1: 1 })).rejects.not.toThrow('通讯错误')
  // The call must still reject, only with another message. If it resolved, `rejects` would fail
  // the test.
  for (const name of texts) await expect(call('merchantEntryList')({ name })).rejects.not.toThrow('通讯错误')
})

test("sends null values, and doesn't change the object that it is given", async () => {
  await enter(101)
  const fields = { version: '1', versionName: '1.0', type: 'ios', phone: null }
  await RequestAppVersionInfo(fields)
  expect(fields).toEqual({ version: '1', versionName: '1.0', type: 'ios', phone: null })
  // `signFields` drops only undefined fields, so `phone: null` has to arrive.
  expect(sandbox.calls.at(-1)).toMatchObject({ key: 'CheckAppVersion', fields })
})

test('converts numbers that a server sends as strings, but not ids and names', async () => {
  await enter(101)
  // These look like numbers but are names or texts. Converted, "0201" would become 201 and lose
  // its zero.
  const device = { group_name: '7', room_name: '0201', unit_value: '12' }
  sandbox.next('getdevicelist', {
    data: { rows: [{ ...device, device_id: '9', status: '3' }], count: '319' },
  })
  const query = { ...allDevicesQuery, page_index: 1, page_size: 10, device_addr: '' }
  expect(await GetDeviceList(query)).toEqual({ rows: [{ ...device, device_id: 9, status: 3 }], count: 319 })

  // Left as strings, 6 and 3 would add up to "63" instead of 9.
  const counts = { untreat_repair_count: '6', untreat_complaint_count: '3' }
  sandbox.next('gethomecontent', { data: { work_order: counts } })
  const { work_order } = await GetHomeContent({ user_role: 'admin' })
  expect(work_order.untreat_repair_count + work_order.untreat_complaint_count).toBe(9)

  // Conversion depends on the call, not on the look of a value: `id` stays "12" here, while the
  // nested `code` becomes 42.
  sandbox.next('userinfo', { data: { id: '12', phone: '16100000000', permissions: [{ code: '42' }] } })
  const operator = { id: '12', phone: '16100000000', permissions: [{ code: 42 }] }
  expect(await GetUserInfo({ permissions: 'True' })).toEqual(operator)
})

test('ignores a response that arrives after the session has ended', async () => {
  await enter(101)
  let sendResponse = () => {}
  // `login_timeout` is the code on which `withTokenRenewal` asks for a new token, so a late reply
  // that got through would show up in `onTokenExpired`. The reply is held back until
  // `sendResponse` is called.
  sandbox.next('getAdminList', {
    error: 'login_timeout',
    until: new Promise<void>(resolve => (sendResponse = resolve)),
  })
  const pendingCall = GetAdminList({ is_all: false, is_permissions: '' })
  session.abort()
  await expect(pendingCall).rejects.toMatchObject({ kind: 'cancelled' })
  sendResponse()
  // Gives the late reply time to be processed. Checked at once, the expectation would pass too
  // early.
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(onTokenExpired).not.toHaveBeenCalled()
})

test("loads the face server's key once per session, and again if the face server rejects it", async () => {
  await enter(101)
  const { fetch } = globalThis
  // The stub reads this variable at each request, so assigning it changes the following replies.
  let reply = { result: true, err_msg: '' }
  vi.stubGlobal('fetch', (url: string, options: RequestInit) =>
    url.includes('/face/') ? Promise.resolve(Response.json(reply)) : fetch(url, options),
  )
  const requestFace = () => send('queryFace').catch(() => {})
  const countKeyRequests = () => sandbox.calls.filter(({ key }) => key === 'getFaceServerSecret').length
  await requestFace()
  await requestFace()
  expect(countKeyRequests()).toBe(1)
  reply = { result: false, err_msg: 'sign_error' }
  await requestFace()
  await requestFace()
  // The third request still uses the stored key, and its rejection deletes it. The fourth
  // therefore loads the key a second time.
  expect(countKeyRequests()).toBe(2)
  session = new AbortController()
  await requestFace()
  expect(countKeyRequests()).toBe(3)
})

test('distinguishes between a rejected request and a missing or broken response', async () => {
  await enter(101)
  sandbox.next('getUserProjects', { error: 'error_permission_denied' })
  await expect(GetUserProjects()).rejects.toMatchObject({ kind: 'refused', message: '权限不足' })
  // HTML holds no error code, so `request` can't tell whether the server did the work, and throws
  // `unanswered` instead of `refused`.
  sandbox.next('getUserProjects', { status: 502, body: '<html>' })
  await expect(GetUserProjects()).rejects.toMatchObject({ kind: 'unanswered', message: '服务器开小差了!' })
  sandbox.next('getUserProjects', { drop: true })
  await expect(GetUserProjects()).rejects.toMatchObject({
    kind: 'unanswered',
    message: '网络错误,请检查网络',
  })
})

test('logs a failed call with the names of its fields, but without personal data', async () => {
  await enter(101)
  const reply = {
    result: false,
    err_msg: 'error_code',
    msg: '王小明 13800000001 已停用',
    data: { staff: { name: '王小明' }, status: 3 },
  }
  const { fetch } = globalThis
  // Only this exact URL is answered here. Everything else, including the log entry, still goes to
  // the sandbox.
  vi.stubGlobal('fetch', (url: string, options: RequestInit) =>
    url === '/refuses' ? Promise.resolve(Response.json(reply)) : fetch(url, options),
  )
  const fields = {
    page_index: 1,
    start: '2025-12-28 00:00:00',
    status: '王小明',
    phone: 13800000001,
    id_number: '11010519491231002X',
    mail: 'wang@mail.example',
    anything: 'wang',
    cards: [{ cloud_card_id: '0a1b2c3d', is_lost: true, ticket: null }],
    json: '{"token":"5a4d7b0c"}',
  }
  await expect(
    request({ server: 'project', method: 'POST', path: '', json: false }, '/refuses', fields),
  ).rejects.toThrow()
  // `request` doesn't wait for the log to be written, so the entry may arrive after the rejection.
  await vi.waitFor(() => expect(sandbox.logs).toHaveLength(1))
  const [{ ajaxParameter, errorObj, ...entry }] = sandbox.logs
  expect(entry).toMatchObject({
    Level: 'ajaxerror',
    methodName: 'Request',
    userprojectname: signIn.project!.projectname,
  })
  // A value is kept only if both its field and its form are harmless: `status` keeps 3 in the
  // reply below, but a name in it becomes "text of 3". `toEqual` also fails if fields added for
  // signing, such as `token` or `sign`, get into the log.
  expect(JSON.parse(ajaxParameter)).toEqual({
    page_index: 1,
    start: '2025-12-28 00:00:00',
    status: 'text of 3',
    phone: 'number',
    id_number: 'text of 18',
    mail: 'text of 17',
    anything: 'text of 4',
    cards: [{ cloud_card_id: 'text of 8', is_lost: 'boolean', ticket: null }],
    json: 'text of 20',
  })
  expect(JSON.parse(errorObj)).toEqual({
    result: 'boolean',
    err_msg: 'error_code',
    msg: 'text of 19',
    data: { staff: { name: 'text of 3' }, status: 3 },
  })
})
