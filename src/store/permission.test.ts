import { beforeEach, expect, test, vi } from 'vitest'
import { pinia, useRootStore } from '.'
import { PermissionInterceptor, can, inOperationsGroup } from './permission'

vi.mock('@/platform/pages', () => ({ relaunch: vi.fn(), openFirst: vi.fn() }))
vi.mock('@/utils/settings', async original => ({ ...(await original<object>()), UserId: {} }))

const root = useRootStore(pinia)

beforeEach(() => {
  vi.stubGlobal('localStorage', { setItem() {}, getItem: () => null })
  root.$patch({ isLaunched: true, operatorLoaded: true })
  root.userSystemInfo = { userinfo: { adminid: 1 } }
  root.userInfo = { permissions: [{ code: 71 }, { code: 79 }, { code: 86 }] }
})

test.each([
  [71, true],
  [72, false],
  [[71, 79], true],
  [[71, 93], false],
  [[], false],
])('an operator with 71, 79 and 86 passes %j: %s', async (codes, passes) => {
  const action = vi.fn()
  expect(await PermissionInterceptor(codes, action)).toBe(passes)
  expect(action).toHaveBeenCalledTimes(passes ? 1 : 0)
})

test('what the former project allowed counts for nothing until the new one has answered', () => {
  expect(can(71)).toBe(true)
  root.operatorLoaded = false
  expect(can(71)).toBe(false)
})

test('a record without permissions signs out', async () => {
  vi.useFakeTimers()
  root.userInfo = { id: 5 }
  expect(await PermissionInterceptor(71)).toBe(false)
  expect(root.userSystemInfo.userinfo).toBeDefined()
  await vi.advanceTimersByTimeAsync(100)
  expect(root.userSystemInfo).toEqual({})
  vi.useRealTimers()
})

test('a build without an operations group lets nobody pass for one of it', () => {
  root.userInfo = { id: 5 }
  expect(inOperationsGroup()).toBe(false)
})
