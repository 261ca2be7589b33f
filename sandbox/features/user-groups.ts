// The groups of a project's residents. The charge rule of a group determines their prices.
import type { GetUserGroupList } from '../../src/api/resident'
import { answer } from '../answer'
import { integer } from '../fields'
import { paginate } from '../protocol'
import { guid, perProject } from '../seed'
import { chargeRulesOf } from './charge-rules'

const initialGroups = [
  { name: '本科生', isdefault: 1 },
  { name: '研究生', desc: '含博士后流动站' },
  { name: '教职工', rule: 1 },
  { name: '留学生与短期交换生（国际交流中心）', rule: 2, desc: '每学期初由国际处提供名单' },
]

export const userGroupsOf = perProject('user groups', (_, project) => {
  const rules = chargeRulesOf(project)
  return (rules.length ? initialGroups : []).map(({ rule = 0, ...group }) => ({
    id: guid('user group', project.projectappid, group.name),
    desc: '',
    isdefault: 0,
    ...group,
    charge_rule_id: rules[rule].id,
  }))
})

// Needs no permission, because operators select a group when they add a resident or a coupon.
answer<typeof GetUserGroupList>()(
  'listgroup',
  { page_index: integer, page_size: integer },
  ({ fields, project }) => {
    const rules = new Map(chargeRulesOf(project).map(({ id, name }) => [id, name]))
    const groups = userGroupsOf(project).map(group => ({
      ...group,
      charge_rule_name: rules.get(group.charge_rule_id) ?? '',
    }))
    return paginate(groups, fields).rows
  },
)
