/*
 * Tests the permission checks on the real root store, while the server call for the operator's
 * record, the pages and the group ids are mocked. Before each test, the store and the mocked
 * server both hold the codes 71, 79 and 86, so a reload changes nothing unless a test queues
 * another reply. The time of the last reload is kept in the session module and outlasts a test, so
 * the clock has to move on between tests.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '@/api/failure'
import { GetUserInfo, type Operator } from '@/api/operator'
import { feedback } from '@/platform/feedback'
import { pinia, useRootStore } from '.'
import { checkPermission, withPermission, can, inOperationsGroup, checkLoadPermission } from './permission'

// `currentForm` returns undefined both before and after a reload, so `check` doesn't conclude that
// the operator has left the page.
vi.mock('@/platform/pages', () => ({
  relaunch: vi.fn(),
  openFirst: vi.fn(),
  currentForm: vi.fn(),
  topPage: {},
}))
vi.mock('@/api/operator', () => ({ GetUserInfo: vi.fn() }))
vi.mock('@/utils/settings', async original => ({ ...(await original<object>()), GROUP_IDS: {} }))

const root = useRootStore(pinia)

const getUserInfo = vi.mocked(GetUserInfo)
const operatorWith = (...codes: number[]) => ({ id: '5', permissions: codes.map(code => ({ code })) })

beforeEach(() => {
  // Permissions aren't reloaded again within a minute. So let a minute pass before each test.
  vi.setSystemTime(Date.now() + 60_000)
  getUserInfo.mockReset().mockResolvedValue(operatorWith(71, 79, 86) as Operator)
  vi.stubGlobal('localStorage', { setItem() {}, getItem: () => null })
  root.$patch({ isLaunched: true, operatorLoaded: true })
  root.userSystemInfo = { userinfo: { adminid: 1 } }
  root.userInfo = operatorWith(71, 79, 86)
})

// `every` is true for an empty list, so `can` has to reject `[]` by its length.
test.each([
  [71, true],
  [72, false],
  [[71, 79], true],
  [[71, 93], false],
  [[], false],
])('with the permissions 71, 79 and 86, an action that needs %j is allowed: %s', async (codes, passes) => {
  const action = vi.fn()
  expect(await withPermission(codes, action)).toBe(passes)
  expect(action).toHaveBeenCalledTimes(passes ? 1 : 0)
})

test("before a tap is rejected, the operator's permissions are reloaded, at most once a minute", async () => {
  getUserInfo.mockResolvedValueOnce(operatorWith(71, 72) as Operator)
  // Two taps at the same time only reload them once.
  expect(await Promise.all([checkPermission(72), checkPermission(72)])).toEqual([true, true])
  // The reload above was less than a minute ago, so its record is used again and 73 is rejected
  // without a request.
  expect(await checkPermission(73)).toBe(false)
  expect(getUserInfo).toHaveBeenCalledTimes(1)

  vi.setSystemTime(Date.now() + 60_000)
  // A reload would be due again, but data that a page loads by itself doesn't trigger one.
  expect(await checkLoadPermission(73)).toBe(false)
  expect(getUserInfo).toHaveBeenCalledTimes(1)
  getUserInfo.mockRejectedValueOnce(new Failure('网络错误', 'unanswered'))
  expect(await checkPermission(73)).toBe(false)
  // The failed reload leaves the previous record in place, with 72 in it.
  expect(can(72)).toBe(true)
  expect(feedback.toast?.text).toBe('权限不足')

  // After a failure, the next tap tries again.
  getUserInfo.mockResolvedValueOnce(operatorWith(73) as Operator)
  expect(await checkPermission(73)).toBe(true)
})

test("permissions in the previous project don't count while those in the new one are loading", () => {
  expect(can(71)).toBe(true)
  root.operatorLoaded = false
  expect(can(71)).toBe(false)
})

test('a record without permissions signs the operator out', async () => {
  vi.useFakeTimers()
  root.userInfo = { id: 5 }
  expect(await checkPermission(71)).toBe(false)
  // Signing out starts 100 ms after the toast, so the sign-in is still there.
  expect(root.userSystemInfo.userinfo).toBeDefined()
  await vi.advanceTimersByTimeAsync(100)
  expect(root.userSystemInfo).toEqual({})
  vi.useRealTimers()
})

test('if the build has no operations group, no operator belongs to it', () => {
  // Without the check for an empty setting, the missing `group_id` would equal the missing group
  // id, as both are undefined.
  root.userInfo = { id: 5 }
  expect(inOperationsGroup()).toBe(false)
})
