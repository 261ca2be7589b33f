/*
 * Runs the session code and the API calls against a sandbox server behind a stubbed `fetch`, with
 * pages, locks and browser storage replaced. Each test starts with the manager signed in and
 * project 101 chosen. Tests queue faults for the next calls, then check how the calls end, how
 * often the sign-in is renewed and what is stored. Another browser tab is simulated by writing to
 * `storedItems` directly, so this tab's copy in `root` stays behind until the session code reads
 * the storage again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createSandbox } from '../../sandbox'
import { phones, smsCode } from '../../sandbox/data'
import { holdResponse, type Fault } from '../../sandbox/faults'
import { issueToken } from '../../sandbox/tokens'
import { Failure } from '@/api/failure'
import { GetAdminList } from '@/api/operator'
import { ProjectQuery } from '@/api/payment'
import { GetUserProjects, SelectProject } from '@/api/platform'
import { relaunch } from '@/platform/pages'
import { pinia, useRootStore } from '.'
import { chooseProject, CUT_PROJECT, launch, LOGIN, signIn, signOut } from './session'

vi.mock('@/platform/pages', () => ({
  relaunch: vi.fn(async () => true),
  openFirst: vi.fn(),
  currentForm: vi.fn(),
  topPage: {},
}))
// `chooseProject` preloads the buildings without waiting for them. With the real store, those
// requests could turn up in the middle of a test.
vi.mock('./device-admin', () => ({ useDeviceAdmin: () => ({ GetBuildingInfo() {} }) }))

const root = useRootStore(pinia)
const storedItems = new Map<string, string>()
const reload = vi.fn()
/** Runs while this tab waits for another one to unlock the renewal of the sign-in. */
const onLocked = vi.fn()
/**
 * Stands in for `navigator.locks`. `onLocked` runs before the lock is granted, and `replaceSignIn`
 * reads the stored sign-in after that, so it sees what `onLocked` has written.
 */
const locks = {
  async request(_name: string, _options: object, hold: (lock: object) => Promise<void>) {
    onLocked()
    return hold({})
  },
}
let sandbox: ReturnType<typeof createSandbox>

beforeEach(async () => {
  storedItems.clear()
  // Also removes the implementation that a case with `during` has set, which would otherwise run
  // in later tests.
  onLocked.mockReset()
  vi.mocked(relaunch).mockClear()
  sandbox = createSandbox({ warn() {} })
  vi.stubGlobal('navigator', { userAgent: 'Android', locks })
  vi.stubGlobal('location', { reload })
  const storage = {
    getItem: (key: string) => storedItems.get(key) ?? null,
    setItem: (key: string, value: string) => void storedItems.set(key, value),
  }
  vi.stubGlobal('localStorage', storage)
  vi.stubGlobal('sessionStorage', storage)
  vi.stubGlobal('fetch', (url: string, options: RequestInit) =>
    sandbox.fetch(new Request(new URL(url, 'http://sandbox.test'), options)),
  )
  // Signing in through the real functions keeps `root`, the storage and the module's own `stored`
  // in agreement. Filling only one of them would look like a change in another tab.
  await signIn(phones.manager, smsCode)
  await chooseProject(101)
  // Drops the calls made by the setup, so that `count` starts at 0 in the test.
  sandbox.calls.length = 0
})
afterEach(async () => {
  // The module state outlasts a test, so the session is ended here. This comes before the stubs
  // are removed, because signing out still writes to the storage.
  await signOut()
  vi.unstubAllGlobals()
})

const count = (key: string) => sandbox.calls.filter(call => call.key === key).length
/**
 * Turns a result into text that can be compared. A cancelled call has an empty message, so
 * 'cancelled ' is trimmed to 'cancelled'.
 */
const outcomeOf = (response: Promise<unknown>) =>
  response.then(
    () => 'answered',
    (failure: Failure) => `${failure.kind} ${failure.message}`.trim(),
  )

/** Simulates another browser tab that renews the sign-in. It is stored on the device for all tabs. */
function renewElsewhere(more = {}) {
  const accesstoken = issueToken('access', phones.manager)
  // `more` comes last, so it can replace the fresh token or the project.
  storedItems.set('userSystemInfo', JSON.stringify({ ...root.userSystemInfo, accesstoken, ...more }))
}

const expired = { error: 'login_timeout' }
const frozen = { error: 'error_user_frozen' }

/**
 * One case of the table below. With nothing set, the calls are answered after one renewal, and no
 * page opens.
 */
interface Renewal {
  /** The response when the calls are sent again after the renewal. */
  next?: Fault
  /** The response to the renewal. */
  renewal?: Fault
  /** Runs before the calls are sent. */
  before?: () => void
  /** Runs while this tab waits for another one that is renewing the sign-in. */
  during?: () => void
  /** How the calls end. */
  outcome?: string
  /** How often this tab renews the sign-in. */
  renewals?: number
  /** The page that opens then. */
  opens?: string
}

// In the case of the older stored sign-in, this tab's token differs from the stored one.
// `readStored` compares the storage with what this tab last read there, not with `root`, so it
// finds nothing new and the server renews the sign-in.
test.each<[string, Renewal]>([
  ['an expired sign-in is renewed once for all requests', {}],
  ['if another tab has renewed the sign-in, this tab uses it', { before: renewElsewhere, renewals: 0 }],
  [
    "an expired sign-in isn't replaced by an older one that the phone still stores",
    { before: () => (root.userSystemInfo.accesstoken = issueToken('access', phones.manager)) },
  ],
  [
    'if the sign-in of another tab has expired as well, it is renewed',
    { before: () => renewElsewhere({ accesstoken: 'expired' }) },
  ],
  [
    'if another tab renews the sign-in at the same moment, this tab waits for it',
    { during: renewElsewhere, renewals: 0 },
  ],
  [
    'if the renewal gets no response, the operator stays signed in',
    { renewal: { drop: true }, outcome: 'unsent 网络错误,请检查网络' },
  ],
  [
    "if the renewal fails because of the phone's wrong clock, the operator stays signed in",
    { renewal: { error: 'sign_error' }, outcome: 'refused 通讯错误，请检查手机时间' },
  ],
  [
    'if the server rejects the renewal, the sign-in page opens',
    { renewal: frozen, outcome: 'cancelled', opens: LOGIN },
  ],
  [
    'if the sign-in is too old to be renewed, the sign-in page opens',
    { renewal: expired, outcome: 'cancelled', opens: LOGIN },
  ],
  [
    'if the operator has lost access to the project, the list of projects opens',
    { renewal: { error: '无权限,请联系管理员' }, outcome: 'cancelled', opens: CUT_PROJECT },
  ],
  [
    'if the renewed sign-in is rejected as well, the sign-in page opens',
    { next: expired, outcome: 'cancelled', opens: LOGIN },
  ],
])('%s', async (_, { next, renewal, before, during, outcome, renewals = 1, opens }) => {
  const keys = ['getUserProjects', 'selected_project', 'getAdminList'] as const
  // Faults are used up in order: the first attempt of each call gets `expired`, and the repeated
  // one gets `next`, or the normal response if there is none.
  for (const fault of next ? [expired, next] : [expired]) for (const key of keys) sandbox.next(key, fault)
  if (renewal) sandbox.next('refresh_token', renewal)
  if (during) onLocked.mockImplementation(during)
  // Runs before anything is sent, whereas `during` only runs once a rejected call has asked for
  // the lock.
  before?.()
  // The three calls are rejected together, so they have to share one renewal. If the server
  // refuses it, this takes over a second, because `replaceSignIn` pauses before it looks for newer
  // tokens a last time.
  const answers = await Promise.all([
    outcomeOf(GetUserProjects()),
    outcomeOf(SelectProject({ projectid: 101 })),
    outcomeOf(GetAdminList({ is_all: false, is_permissions: '' })),
  ])
  // The set leaves one entry only if all three calls end alike.
  expect(new Set(answers)).toEqual(new Set([outcome ?? 'answered']))
  expect(count('refresh_token')).toBe(renewals)
  // Compares the whole list, so a page that opened once per failed call would be noticed.
  expect(vi.mocked(relaunch).mock.calls.map(([path]) => path)).toEqual(opens ? [opens] : [])
  // Opening the list of projects ends the session too, but the operator stays signed in.
  expect(!!root.userSystemInfo.userinfo).toBe(opens !== LOGIN)
})

test('signing out cancels the calls that wait for a renewal of the sign-in', async () => {
  const { until, release } = holdResponse()
  sandbox.next('selected_project', expired)
  sandbox.next('refresh_token', { until })
  const response = outcomeOf(SelectProject({ projectid: 101 }))
  // Signing out before the renewal was sent would test a different case.
  await vi.waitFor(() => expect(count('refresh_token')).toBe(1))
  await signOut()
  // The renewal is still held back here, so it is signing out that ends the call, not a response.
  expect(await response).toBe('cancelled')
  release()
  // Gives the late response time to do damage: to send the call again or to store the new tokens
  // over the cleared sign-in.
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(count('selected_project')).toBe(1)
  expect(storedItems.get('userSystemInfo')).toBe('{}')
})

test('a call that is rejected after another one has renewed the sign-in is sent again with the new token', async () => {
  const { until, release } = holdResponse()
  // This call leaves with the old token, but its rejection is held back until the other call has
  // had the sign-in renewed.
  sandbox.next('getAdminList', { ...expired, until })
  const late = outcomeOf(GetAdminList({ is_all: false, is_permissions: '' }))
  sandbox.next('getUserProjects', expired)
  expect(await outcomeOf(GetUserProjects())).toBe('answered')
  release()
  // The token it was sent with is no longer the one in `root`, so `replaceToken` returns at once
  // and the count of renewals stays at 1.
  expect(await late).toBe('answered')
  expect(count('refresh_token')).toBe(1)
})

test('if another tab has switched projects, renewing the sign-in keeps the project of each tab', async () => {
  const own = root.userSystemInfo.project
  const another = { projectappid: 'another' }
  renewElsewhere({ project: another })
  // The first time, this tab uses the tokens of the other one. The second time, it renews them itself.
  for (const renewals of [0, 1]) {
    // In the first round the storage holds a newer token, which is taken over. In the second it
    // holds nothing new, so the server is asked, and the total goes from 0 to 1.
    sandbox.next('selected_project', expired)
    sandbox.next('selected_project', { error: 'sign_error' })
    // How the call ends doesn't matter here. `outcomeOf` keeps a rejection from failing the test.
    await outcomeOf(SelectProject({ projectid: 101 }))
    expect(count('refresh_token')).toBe(renewals)
    expect(root.userSystemInfo.project).toEqual(own)
    const { accesstoken } = root.userSystemInfo
    // The storage has this tab's current token next to the other tab's project, because
    // `storeChanges` merges the reply into the stored record and not into this tab's copy.
    expect(JSON.parse(storedItems.get('userSystemInfo')!)).toMatchObject({ accesstoken, project: another })
  }
  // The app is only reloaded for a change of operator, and here both tabs have the same one.
  expect(reload).not.toHaveBeenCalled()
})

test('choosing a project keeps the tokens that another tab has renewed', async () => {
  renewElsewhere()
  const { accesstoken } = JSON.parse(storedItems.get('userSystemInfo')!)
  // `storeChanges` reads the storage again before it merges the reply. Otherwise this tab's older
  // tokens would be written back.
  await chooseProject(102)
  const { project } = root.userSystemInfo
  expect(JSON.parse(storedItems.get('userSystemInfo')!)).toMatchObject({ accesstoken, project })
})

test("if another tab signs out while this one renews the sign-in, the renewed one isn't stored", async () => {
  // Receives the listener that `launch` registers, so that the test can send it a storage event.
  const page = new EventTarget()
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  const { until, release } = holdResponse()
  sandbox.next('refresh_token', { until })
  // Not awaited, because the launch waits for the renewal that is held back.
  void launch(() => {})
  await vi.waitFor(() => expect(count('refresh_token')).toBe(1))
  storedItems.set('userSystemInfo', '{}')
  // Writing to the map fires no event, so it is sent by hand. A plain `Event` has no `key`, hence
  // `Object.assign`.
  page.dispatchEvent(Object.assign(new Event('storage'), { key: 'userSystemInfo' }))
  // The session is aborted before the reload, so the response released next finds it ended.
  await vi.waitFor(() => expect(reload).toHaveBeenCalled())
  release()
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(storedItems.get('userSystemInfo')).toBe('{}')
})

test("an error of the payment service doesn't lead to a renewal of the sign-in", async () => {
  sandbox.next('projectQuery', expired)
  // The error code is the same as for an expired sign-in, but from this service it ends as an
  // ordinary refusal.
  expect(await outcomeOf(ProjectQuery({ project_id: '1' }))).toBe('refused 登录超时')
  expect(count('refresh_token')).toBe(0)
})
