// Sample data for `RoleAdminAll` and `RoleDetail`, because no server provides any yet. The phone numbers don't belong
// to anybody: real ones never begin with 161.
import type { InfoRow } from '@/components/record'

interface Member {
  name: string
  phone: string
  /** The quota for topping up residents' accounts by hand, in yuan. Missing if the operator may not do that. */
  quota?: { limit: number; used: number }
}

export const allRoleInfo: { title: string; members: Member[] }[] = [
  {
    title: '超级管理员(1)',
    members: [{ name: '示例一', phone: '16100000001', quota: { limit: 5000, used: 1200 } }],
  },
  {
    title: '楼栋管理员(2)',
    members: [
      { name: '示例二', phone: '16100000002', quota: { limit: 1000, used: 0 } },
      { name: '示例三', phone: '16100000003' },
    ],
  },
  { title: '维修员(1)', members: [{ name: '示例四', phone: '16100000004' }] },
]

export const roleDetail: InfoRow[] = [
  { label: '姓名', value: '示例二' },
  { label: '手机号', value: '16100000002', kind: 'phone' },
  { label: '角色名称', value: '楼栋管理员' },
  { label: '人工充值总额度', value: '1000元' },
  { label: '已充值额度', value: '0元' },
  { label: '注册时间', value: '2024-03-18 09:30:00', icon: 'time' },
  { label: '注册时间', value: '2024-03-18 09:30:00', icon: 'time' },
]
