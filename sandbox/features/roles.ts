// The roles that the operators of a project can have.
import { randomUUID } from 'node:crypto'
import type { AddRoleInfo, DeleteRole, GetRoleList, GetUserByRole, UpdateRoleInfo } from '../../src/api/role'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { matching, text } from '../fields'
import { refuse } from '../protocol'
import { guid, perProject, update } from '../seed'
import { operatorsOf } from './operators'

/**
 * Derived from the name, so other features can refer to an initial role without searching the
 * list. It isn't valid for roles added later, which get a random id.
 */
export const roleId = (name: string) => guid('group', name)

const initialRoles = {
  超级管理员: '',
  Calvex维护: '厂家',
  运维人员: '白班与夜班，负责设备巡检、报修与热水机组',
  财务: '',
  股东: '只看报表',
  '宿管中心值班室（东区、西区及国际交流中心）': '',
}

/**
 * The handlers below change this list and its roles in place. Renaming an initial role keeps its
 * id, which then no longer matches `roleId` of the new name.
 */
export const rolesOf = perProject('roles', () =>
  Object.entries(initialRoles).map(([name, description]) => ({ id: roleId(name), name, description })),
)

export const roleOf = (project: Project, id: string) =>
  rolesOf(project).find(role => role.id === id) ?? refuse('error_group_not_exists')

answer<typeof GetRoleList>()(
  'getRoleList',
  { name: text },
  needs(37, ({ fields, project }) => {
    // An empty name finds every role, as every text contains it.
    const found = rolesOf(project).filter(({ name }) => name.includes(fields.name))
    const members = (role: string) =>
      operatorsOf(project).flatMap(({ id, group_id }) => (group_id === role ? { id } : []))
    // If nothing is found, the answer is the text '[]' instead of an empty list.
    return found.length ? found.map(role => ({ ...role, user_list: members(role.id) })) : '[]'
  }),
)

answer<typeof GetUserByRole>()(
  'getUserByRole',
  { id: text },
  needs(41, ({ fields, project }) => {
    // An unknown role isn't refused here. It gives the same '[]' as a role without operators.
    const found = operatorsOf(project).filter(({ group_id }) => group_id === fields.id)
    return found.length ? found.map(operator => ({ ...operator, status: 1 })) : '[]'
  }),
)

/**
 * Rejects whitespace and the exact text 'null', while 'nullable' passes.
 */
const settings = { name: matching(/^(?!null$)\S{1,64}$/), description: text }

/**
 * When a role is edited, its own id is left out of the comparison, so it can be saved under the
 * same name. A new role has no id yet and is compared with all.
 */
function checkName(project: Project, name: string, id?: string) {
  if (rolesOf(project).some(role => role.name === name && role.id !== id)) refuse('error_group_name_exist')
}

/** Returns a role that can be changed. Rejects the request for the administrators' role, which has all permissions. */
function changeableRole(project: Project, id: string) {
  // The role is recognised by its name. As `checkName` refuses names in use, no other role can
  // take that name and become locked too.
  const role = roleOf(project, id)
  return role.name === '超级管理员' ? refuse('error_args', 'this role stays') : role
}

answer<typeof AddRoleInfo>()(
  'addRoleInfo',
  settings,
  needs(38, ({ fields, project }) => {
    checkName(project, fields.name)
    // The id can't be derived from the name here: if an initial role was renamed and its old name
    // is used again, both would have the same id.
    rolesOf(project).push({ id: randomUUID(), ...fields })
  }),
)

answer<typeof UpdateRoleInfo>()(
  'updateRoleInfo',
  { id: text, ...settings },
  needs(39, ({ fields, project }) => {
    // Both checks must come before the update, so that a refused request changes nothing.
    const role = changeableRole(project, fields.id)
    checkName(project, fields.name, fields.id)
    update(role, fields)
  }),
)

answer<typeof DeleteRole>()(
  'deleteRole',
  { id: text },
  needs(40, ({ fields: { id }, project }) => {
    const role = changeableRole(project, id)
    // A role in use must stay, or the `group_id` of its operators would point to nothing.
    if (operatorsOf(project).some(({ group_id }) => group_id === id)) refuse('error_group_exist_user')
    const roles = rolesOf(project)
    // `role` comes from this same list, so `indexOf` finds it. With a copy it would give -1, and
    // `splice` would remove the last role instead.
    roles.splice(roles.indexOf(role), 1)
  }),
)
