import { beforeEach, expect, test, vi } from 'vitest'
import { openAddress } from '@/platform/pages'
import { MAINTENANCE_GROUP } from '@/utils/settings'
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

const every = Array.from({ length: 250 }, (_, code) => code)

test.each([
  { codes: [], group: '财务', search: '', groups: '基本管理 1' },
  { codes: [36, 66], group: '财务', search: '', groups: '基本管理 1, 财务管理 1, 运营管理 1' },
  {
    codes: every,
    group: '超级管理员',
    search: '',
    groups: '基本管理 7, 现场管理 11, 运营管理 10, 财务管理 11, 系统设置 5, 云卡管理 16',
  },
  { codes: every, group: '超级管理员', search: '记录', groups: '基本管理 1, 财务管理 1, 云卡管理 7' },
  { codes: every, group: '超级管理员', search: 'sim', groups: '财务管理 1' },
  { codes: every, group: '超级管理员', search: '没有', groups: '' },
  { codes: [], group: MAINTENANCE_GROUP, search: 'PM', groups: '' },
  { codes: [], group: MAINTENANCE_GROUP, is_pm: 1, search: 'PM', groups: '内部管理 1' },
  { codes: [], group: MAINTENANCE_GROUP, search: '设备仓库', groups: '现场管理 1' },
])(
  '$group with $codes.length codes, searching "$search": $groups',
  ({ codes, group, is_pm, search, groups }) => {
    root.userSystemInfo = { userinfo: { adminid: 1, is_pm } }
    root.userInfo = { group_name: group, permissions: codes.map(code => ({ code })) }
    const offered = offeredGroups(search).map(({ title, list }) => `${title} ${list.length}`)
    expect(offered.join(', ')).toBe(groups)
  },
)

test('a tile needs its own permission, even if its page is open to everybody', () => {
  const clock = vi.spyOn(performance, 'now')
  for (const [at, codes] of [[], [103]].entries()) {
    clock.mockReturnValue(at * 1000)
    root.userInfo = { permissions: codes.map(code => ({ code })) }
    openFunction('故障订单')
    expect(openAddress).toHaveBeenCalledTimes(at)
  }
})
