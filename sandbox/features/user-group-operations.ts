// Adding, editing and deleting groups of residents.
import type { DeleteStaffGroup, EditGroup, EditStaffDefaultGroup } from '../../src/api/resident'
import { answer, needs, type Call } from '../answer'
import type { Project } from '../data'
import { bit, matching, oneOf, text } from '../fields'
import { update } from '../seed'
import { refuse } from '../protocol'
import { residentsOf } from './residents'
import { chargeRulesOf } from './charge-rules'
import { userGroupsOf } from './user-groups'

const form = {
  id: matching(/^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/),
  name: matching(/^(?!null$)\S{1,30}$/),
  description: matching(/^(?!null$)\S{0,200}$/),
  chargerule_id: text,
  chargerule_name: text,
  isdefault: bit,
  hintText: oneOf('新增', '编辑'),
}

const groupOf = (project: Project, id: string) =>
  userGroupsOf(project).find(group => group.id === id) ?? refuse('staffGroup_not_exists')

/**
 * Adds or edits a group. The app chooses the id of a new group. If it repeats a request because the response was lost,
 * the id is known already, and no second group is added.
 */
function save({ fields, project }: Call<typeof form>) {
  const { id, name, description: desc, chargerule_id, chargerule_name, isdefault, hintText } = fields
  // Generate the residents before adding a group. They are distributed over all groups that exist, and the new one must
  // be empty.
  residentsOf(project)
  const groups = userGroupsOf(project)
  const rule = chargeRulesOf(project).find(rule => rule.id === chargerule_id)
  if (rule?.name !== chargerule_name) refuse('error_args', 'chargerule_name is not the name of the rule')
  if (groups.some(group => group.name === name && group.id !== id)) refuse('error_group_name_exists')
  const storedGroup = hintText === '编辑' ? groupOf(project, id) : groups.find(group => group.id === id)
  if (isdefault !== (storedGroup?.isdefault ?? 0)) refuse('error_args', 'isdefault is not that of the group')
  const group = { id, name, desc, isdefault, charge_rule_id: chargerule_id }
  if (storedGroup) update(storedGroup, group)
  else groups.unshift(group)
  return group
}

answer<typeof EditGroup>()('editGroup', form, call =>
  needs(call.fields.hintText === '新增' ? 8 : 9, save)(call),
)

answer<typeof EditStaffDefaultGroup>()(
  'editStaffDefaultGroup',
  { id: text },
  needs(11, ({ fields, project }) => {
    const newDefault = groupOf(project, fields.id)
    for (const group of userGroupsOf(project)) group.isdefault = group === newDefault ? 1 : 0
  }),
)

answer<typeof DeleteStaffGroup>()(
  'deleteStaffGroup',
  { id: text },
  needs(10, ({ fields: { id }, project }) => {
    const group = groupOf(project, id)
    if (group.isdefault) refuse('error_args', 'the default group stays')
    if (residentsOf(project).some(({ group_id }) => group_id === id)) refuse('err_binding_staff')
    const groups = userGroupsOf(project)
    groups.splice(groups.indexOf(group), 1)
  }),
)
