// The roles that the operators of a project can have.
import { answer, needs } from '../answer'
import { text } from '../fields'
import { guid, perProject } from '../seed'
import { operatorsOf } from './operators'

export const roleId = (name: string) => guid('group', name)

const first = {
  超级管理员: '',
  Calvex维护: '厂家',
  运维人员: '白班与夜班，负责设备巡检、报修与热水机组',
  财务: '',
  股东: '只看报表',
  '宿管中心值班室（东区、西区及国际交流中心）': '',
}

export const rolesOf = perProject('roles', () =>
  Object.entries(first).map(([name, description]) => ({ id: roleId(name), name, description })),
)

answer(
  'getRoleList',
  { name: text },
  needs(37, ({ fields, project }) => {
    const found = rolesOf(project).filter(({ name }) => name.includes(fields.name))
    const members = (role: string) =>
      operatorsOf(project).flatMap(({ id, group_id }) => (group_id === role ? { id } : []))
    return found.length ? found.map(role => ({ ...role, user_list: members(role.id) })) : '[]'
  }),
)

answer(
  'getUserByRole',
  { id: text },
  needs(41, ({ fields, project }) => {
    const found = operatorsOf(project).filter(({ group_id }) => group_id === fields.id)
    return found.length ? found.map(operator => ({ ...operator, status: 1 })) : '[]'
  }),
)
