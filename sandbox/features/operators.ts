// The operators of a project, and what the signed-in one may do there.
import { answer, type Caller } from '../answer'
import { operators, phones, userId, type Operator, type Project } from '../data'
import { flag, optional, text, word } from '../fields'
import { daysAgo, guid, perProject } from '../seed'
import { refuse } from '../wire'
import { roleId, rolesOf } from './roles'

const colleagues: Omit<Operator, 'permissions'>[] = [
  ...operators.filter(({ phone }) => phone !== phones.newcomer),
  { phone: '13900000013', name: '马股东', group: '股东' },
  { phone: '13900000014', name: '自助充值机', group: '运维人员' },
]

const record = (
  { phone, name, group }: Omit<Operator, 'permissions'>,
  project: Project,
  joined: number,
  recharged_amount = 0,
) => ({
  id: userId(phone, project),
  user_name: phone,
  true_name: name,
  phone,
  group_id: roleId(group),
  merchant_id: group === '股东' ? '2' : '',
  merchant_name: group === '股东' ? '滨江水务有限公司' : '',
  max_recharge: 500,
  recharged_amount,
  create_name: joined ? '陈晓岚' : '',
  createby: joined ? userId(phones.manager, project) : '',
  createat: daysAgo(joined),
  last_operating_time: daysAgo(joined % 7),
})

export const operatorsOf = perProject('operators', (dice, project) =>
  colleagues.map(colleague => record(colleague, project, 30 + dice(700), dice(50_000) / 100)),
)

/** Whoever signs in with a number of their own belongs to the project from then on. */
function withCaller({ operator, project }: Pick<Caller, 'operator' | 'project'>) {
  const all = operatorsOf(project)
  if (!all.some(({ phone }) => phone === operator.phone)) all.push(record(operator, project, 0))
  return all.map(one => ({
    ...one,
    group_name: rolesOf(project).find(({ id }) => id === one.group_id)?.name ?? '',
  }))
}

answer('getAdminList', { is_all: flag, is_permissions: text, name: optional(text) }, call =>
  withCaller(call)
    .filter(({ true_name }) => true_name.includes(call.fields.name ?? ''))
    // Their money is told one by one.
    .map(one => ({ ...one, max_recharge: undefined, recharged_amount: undefined })),
)

answer('getOperatorDetail', { id: text }, call => {
  const found = withCaller(call).find(({ id }) => id === call.fields.id)
  const own = found?.phone === call.operator.phone
  if (!own && !call.operator.permissions.includes(42)) refuse('error_permission_denied')
  return found ?? refuse('error_systemuser_not_exists')
})

answer('userinfo', { permissions: optional(word('True')) }, ({ fields, operator, project, env }) => ({
  id: userId(operator.phone, project),
  phone: operator.phone,
  true_name: operator.name,
  group_id: operator.maintains ? env.VITE_OPERATIONS_GROUP_ID : roleId(operator.group),
  group_name: operator.group,
  role: operator.adminHome ? 1 : 2,
  app_settings: [guid('plain home'), ...(operator.adminHome ? [env.VITE_ADMIN_HOME_SETTING_ID] : [])].join(),
  permissions: fields.permissions && operator.permissions.map(code => ({ code })),
}))
