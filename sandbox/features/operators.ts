// The operators of a project, and the record of the signed-in one, which contains their permissions.
import type {
  AddSystemUser,
  DeleteOperator,
  GetAdminList,
  GetOperatorDetail,
  GetUserInfo,
  ResetOperatorRecharge,
  UpdateOperatorMerchant,
  UpdateOperatorName,
  UpdateOperatorRecharge,
  UpdateOperatorRole,
} from '../../src/api/operator'
import { answer, needs, type Caller } from '../answer'
import { operators, phones, userId, type Operator, type Project } from '../data'
import { flag, matching, number, oneOf, optional, phone, text } from '../fields'
import { refuse } from '../protocol'
import { daysAgo, exactYuan, guid, perProject, update } from '../seed'
import { roleId, roleOf, rolesOf } from './roles'

/**
 * Keeps the operators of each project and answers the calls that list, add, change and delete
 * them. The stored list holds a role only by its id, and rows for answers are copies with the
 * role's name added. Changes therefore have to go to the stored objects, never to the rows.
 * Whoever calls is put on the list first if they aren't there, so that their own record can be
 * found. The newcomer is left out of the initial list and gets on it in just this way.
 */
const colleagues: Omit<Operator, 'permissions'>[] = [
  ...operators.filter(({ phone }) => phone !== phones.newcomer),
  { phone: '13900000013', name: '马股东', group: '股东' },
  { phone: '13900000014', name: '自助充值机', group: '运维人员' },
]

/** The merchants by their ids. The empty id is that of the default merchant. */
const merchants: Record<string, string | undefined> = { '': '', 2: '滨江水务有限公司' }

/**
 * With joinedDaysAgo 0 the operator has no creator, and both times are the present. Otherwise the
 * last activity is the remainder by 7, so it is at most 6 days ago and never before the operator
 * joined: 30 gives 2.
 */
const record = (
  { phone, name, group }: Omit<Operator, 'permissions'>,
  project: Project,
  joinedDaysAgo: number,
  recharged_amount = 0,
) => ({
  id: userId(phone, project),
  user_name: phone,
  true_name: name,
  phone,
  group_id: roleId(group),
  merchant_id: group === '股东' ? '2' : '',
  merchant_name: merchants[group === '股东' ? 2 : '']!,
  max_recharge: 5000,
  recharged_amount,
  create_name: joinedDaysAgo ? '陈晓岚' : '',
  createby: joinedDaysAgo ? userId(phones.manager, project) : '',
  createat: daysAgo(joinedDaysAgo),
  last_operating_time: daysAgo(joinedDaysAgo % 7),
})

export const operatorsOf = perProject('operators', (dice, project) =>
  colleagues.map(colleague => record(colleague, project, 30 + dice(700), dice(50_000) / 100)),
)

type OperatorCall = Pick<Caller, 'operator' | 'project'>

/** The phone numbers of deleted operators. They can no longer use the project. */
export const deletedOperatorsOf = perProject('former operators', () => new Set<string>())

/**
 * Returns all operators. If the signed-in one is new, they are added first, because the sandbox lets any phone number
 * sign in.
 */
export function allOperatorsOf({ operator, project }: OperatorCall) {
  // This is the stored array, so an operator who is added here stays on it, and callers can change
  // or remove its elements.
  const all = operatorsOf(project)
  if (!all.some(({ phone }) => phone === operator.phone)) all.push(record(operator, project, 0))
  return all
}

/**
 * The role's name is looked up for each answer, so that it follows changes of the roles. A role
 * that can't be found gives an empty name.
 */
const operatorRows = (call: OperatorCall) =>
  allOperatorsOf(call).map(one => ({
    ...one,
    group_name: rolesOf(call.project).find(({ id }) => id === one.group_id)?.name ?? '',
  }))

/**
 * Can't come back empty, because allOperatorsOf has just made sure that the caller is on the list.
 */
const ownRecord = (call: OperatorCall) =>
  operatorRows(call).find(({ phone }) => phone === call.operator.phone)!

/**
 * Adds a top-up to what the operator has used of their quota since its last reset. Throws if it would exceed the
 * quota.
 */
export function countTopUp(call: OperatorCall, money: number) {
  const one = allOperatorsOf(call).find(({ phone }) => phone === call.operator.phone)!
  // Reaching the quota exactly is allowed: with a quota of 5000, 4900 + 100 passes, and 4900 + 101
  // is refused. The sum is stored only after the check, so a refused top-up uses up nothing.
  const sum = exactYuan(one.recharged_amount + money)
  if (sum > one.max_recharge) refuse('error_exceed_max_recharge')
  one.recharged_amount = sum
}

answer<typeof GetAdminList>()(
  'getAdminList',
  { is_all: flag, is_permissions: text, name: optional(text) },
  call =>
    operatorRows(call)
      .filter(({ true_name }) => true_name.includes(call.fields.name ?? ''))
      // The quotas are only returned for a single operator.
      .map(one => ({ ...one, max_recharge: undefined, recharged_amount: undefined })),
)

// The permission is checked here instead of through needs, because operators may read their own
// record without it.
answer<typeof GetOperatorDetail>()('getOperatorDetail', { id: text }, call => {
  if (call.fields.id !== ownRecord(call).id && !call.operator.permissions.includes(42))
    refuse('error_permission_denied')
  return operatorRows(call).find(({ id }) => id === call.fields.id) ?? refuse('error_systemuser_not_exists')
})

answer<typeof GetUserInfo>()('userinfo', { permissions: optional(oneOf('True')) }, call => {
  const { fields, operator, env } = call
  const { id, phone, true_name, group_id, group_name } = ownRecord(call)
  // The configured group replaces the stored one only for those who manage the platform, and only
  // if it is set. The permissions are filled in only when the call asks for them.
  return {
    id,
    phone,
    true_name,
    group_id: (operator.managesPlatform && env.VITE_OPERATIONS_GROUP_ID) || group_id,
    group_name,
    role: operator.managesPlatform ? 1000 : operator.adminHome ? 1 : 2,
    app_settings: [
      guid('plain home'),
      ...(operator.adminHome ? [env.VITE_ADMIN_HOME_SETTING_ID] : []),
    ].join(),
    permissions: fields.permissions && operator.permissions.map(code => ({ code })),
    is_show_zcard_label: operator.managesPlatform ? 1 : 0,
  }
})

answer<typeof AddSystemUser>()(
  'addSystemUser',
  {
    phone,
    true_name: matching(/^[\u4e00-\u9fa5A-Za-z\s]+$/),
    groupid: text,
    group_name: text,
    max_recharge: matching(/^(0|\+?[1-9]\d*)$/),
  },
  needs(43, call => {
    // max_recharge is still text at this point. "0", "500" and "+500" fit its pattern, but "050"
    // and "-5" don't.
    const { phone, true_name, groupid, group_name, max_recharge } = call.fields
    if (roleOf(call.project, groupid).name !== group_name) refuse('error_args', 'group_name is another role')
    if (allOperatorsOf(call).some(one => one.phone === phone)) refuse('error_systemuser_exist')
    const { id: createby, true_name: create_name } = ownRecord(call)
    // A number that was deleted earlier is let in again. This comes after the refusals, so a
    // failed call leaves it shut out.
    deletedOperatorsOf(call.project).delete(phone)
    // The record is built as for somebody who joined today, with an empty group and no creator.
    // The fields after the spread replace these, so they must stay behind it.
    operatorsOf(call.project).push({
      ...record({ phone, name: true_name, group: '' }, call.project, 0),
      group_id: groupid,
      max_recharge: Number(max_recharge),
      create_name,
      createby,
    })
  }),
)

/**
 * Returns the stored object, so an assignment to its fields is the whole update.
 */
const requestedOperator = (call: OperatorCall & { fields: { id: string } }) =>
  allOperatorsOf(call).find(({ id }) => id === call.fields.id) ?? refuse('error_systemuser_not_exists')

/**
 * Returns the operator to be changed. Operators can't delete themselves, or change their own name, role and merchant.
 */
function changeableOperator(call: Parameters<typeof requestedOperator>[0]) {
  if (call.fields.id === ownRecord(call).id)
    refuse('error_permission_denied', 'this is the operator themselves')
  return requestedOperator(call)
}

answer<typeof UpdateOperatorName>()(
  'updateOperatorName',
  { id: text, true_name: matching(/^(?=.*\S).{1,30}$/) },
  needs(44, call => void (changeableOperator(call).true_name = call.fields.true_name)),
)

answer<typeof UpdateOperatorRole>()(
  'updateOperatorRole',
  { id: text, groupid: text },
  needs(44, call => void (changeableOperator(call).group_id = roleOf(call.project, call.fields.groupid).id)),
)

answer<typeof UpdateOperatorMerchant>()(
  'updateOperatorMerchant',
  { id: text, merchant_id: optional(text) },
  needs(44, call => {
    const { merchant_id = '' } = call.fields
    // The default merchant's name is an empty text, which is valid. That's why only undefined is
    // refused: with || instead of ??, nobody could be moved back to the default merchant.
    const merchant_name = merchants[merchant_id] ?? refuse('error_merchant_not_exists')
    update(changeableOperator(call), { merchant_id, merchant_name })
  }),
)

answer<typeof UpdateOperatorRecharge>()(
  'updateOperatorRecharge',
  { id: text, max_recharge: number },
  needs(44, call => {
    const { max_recharge } = call.fields
    if (max_recharge < 0 || max_recharge > 99_999_999) refuse('error_max_recharge')
    // Uses requestedOperator, so unlike name, role and merchant, operators with this permission
    // can change their own quota. The reset below works the same way.
    requestedOperator(call).max_recharge = max_recharge
  }),
)

answer<typeof ResetOperatorRecharge>()(
  'resetOperatorRecharge',
  { id: text },
  needs(100, call => void (requestedOperator(call).recharged_amount = 0)),
)

answer<typeof DeleteOperator>()(
  'deleteOperator',
  { id: text },
  needs(45, call => {
    // Both calls use the same stored array, so indexOf finds the operator. The caller's own record
    // is refused before anything is removed.
    const [all, deletedOperator] = [allOperatorsOf(call), changeableOperator(call)]
    all.splice(all.indexOf(deletedOperator), 1)
    // The phone number is kept because the record, with its id, is gone from the list. Adding an
    // operator with this number takes it out again.
    deletedOperatorsOf(call.project).add(deletedOperator.phone)
  }),
)
