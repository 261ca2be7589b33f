/*
 * Checks which functions are offered to different operators, and that a tile's own permission
 * decides whether it opens. The tests write the operator straight into the root store, which
 * `offeredGroups` reads anew at each call. Navigation is mocked, so opening a page only counts as
 * a call.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openAddress } from '@/platform/pages'
import { MAINTENANCE_GROUP } from '@/utils/settings'
import { pause } from '@/utils/timing'
import { pinia, useRootStore } from '.'
import { offeredGroups, openFunction } from './functions'

vi.mock('@/platform/pages', () => ({
  relaunch: vi.fn(),
  openFirst: vi.fn(),
  openAddress: vi.fn(),
  currentForm: vi.fn(),
  topPage: {},
}))
vi.mock('@/api/operator', () => ({ GetUserInfo: async () => ({ permissions: [] }) }))

const root = useRootStore(pinia)
beforeEach(() => {
  vi.stubGlobal('localStorage', { setItem() {} })
  root.operatorLoaded = true
})

const allCodes = Array.from({ length: 250 }, (_, code) => code)

// The expected text lists the categories in the order of their first offered function, each with
// its number of matches. An empty text means that no group is left. "sim" also matches capitals,
// since both sides are converted to upper case.
test.each<[who: string, search: string, groups: string, group: string, codes: number[], is_pm?: number]>([
  ['an accountant without permissions', '', '基本管理 1', '财务', []],
  ['an accountant with two permissions', '', '基本管理 1, 财务管理 1, 运营管理 1', '财务', [36, 66]],
  [
    'a manager',
    '',
    '基本管理 7, 现场管理 11, 运营管理 10, 财务管理 11, 系统设置 5, 云卡管理 16',
    '超级管理员',
    allCodes,
  ],
  ['a manager', '记录', '基本管理 1, 财务管理 1, 云卡管理 7', '超级管理员', allCodes],
  ['a manager', 'sim', '财务管理 1', '超级管理员', allCodes],
  ['a manager', '没有', '', '超级管理员', allCodes],
  ['a member of the maintenance group', 'PM', '', MAINTENANCE_GROUP, []],
  ['a platform manager in the maintenance group', 'PM', '内部管理 1', MAINTENANCE_GROUP, [], 1],
  ['a member of the maintenance group', '设备仓库', '现场管理 1', MAINTENANCE_GROUP, []],
])(
  '%s who searches for "%s" finds this many functions per group: %s',
  (_, search, groups, group, codes, is_pm) => {
    root.userSystemInfo = { userinfo: { adminid: 1, is_pm } }
    root.userInfo = { group_name: group, permissions: codes.map(code => ({ code })) }
    const groupTexts = offeredGroups(search).map(({ title, list }) => `${title} ${list.length}`)
    expect(groupTexts.join(', ')).toBe(groups)
  },
)

test('a tile needs its own permission, even if its page is open to everybody', async () => {
  const clock = vi.spyOn(performance, 'now')
  // The index is also the expected total of calls: 0 after the tap without codes, 1 after the tap
  // with code 103.
  for (const [index, codes] of [[], [103]].entries()) {
    // The taps are 1000 ms apart on this clock, beyond the 500 ms throttle.
    clock.mockReturnValue(index * 1000)
    root.userInfo = { permissions: codes.map(code => ({ code })) }
    openFunction('故障订单')
    // Lets the asynchronous permission check finish before the calls are counted.
    await pause(0)
    expect(openAddress).toHaveBeenCalledTimes(index)
  }
})
