// The operators of a project, and what the signed-in one may do there.
import { answer } from '../answer'
import { operators, phones, userId, type Operator, type Project } from '../data'
import { flag, optional, text, word } from '../fields'
import { daysAgo, guid, perProject } from '../seed'

const colleagues: Omit<Operator, 'permissions'>[] = [
  ...operators.filter(({ phone }) => phone !== phones.newcomer),
  { phone: '13900000011', name: '刘会计', group: '财务' },
  { phone: '13900000012', name: '欧阳雨桐', group: '运维人员' },
  { phone: '13900000013', name: '马股东', group: '股东' },
  { phone: '13900000014', name: '自助充值机', group: '运维人员' },
]

const row = ({ phone, name, group }: Omit<Operator, 'permissions'>, project: Project, joined: number) => ({
  id: userId(phone, project),
  user_name: phone,
  true_name: name,
  phone,
  group_name: group,
  merchant_name: '',
  createat: daysAgo(joined),
  last_operating_time: daysAgo(joined % 7),
})

export const operatorsOf = perProject('operators', (dice, project) =>
  colleagues.map(colleague => row(colleague, project, 30 + dice(700))),
)

answer('getAdminList', { is_all: flag, is_permissions: text, name: optional(text) }, call => {
  const rows = operatorsOf(call.project)
  // Whoever signs in with a number of their own belongs to the project from then on.
  if (!rows.some(({ phone }) => phone === call.operator.phone)) rows.push(row(call.operator, call.project, 0))
  return rows.filter(({ true_name }) => true_name.includes(call.fields.name ?? ''))
})

answer('userinfo', { permissions: optional(word('True')) }, ({ fields, operator, project, env }) => ({
  id: userId(operator.phone, project),
  phone: operator.phone,
  true_name: operator.name,
  group_id: guid('group', operator.group),
  group_name: operator.group,
  role: operator.adminHome ? 1 : 2,
  app_settings: [guid('plain home'), ...(operator.adminHome ? [env.VITE_ADMIN_HOME_SETTING_ID] : [])].join(),
  permissions: fields.permissions && operator.permissions.map(code => ({ code })),
}))
