// Who wants to take money out again, and who may.
import { answer, needs } from '../answer'
import { bit, phone } from '../fields'
import { perProject } from '../seed'
import { refuse } from '../wire'
import { residentsOf } from './residents'

/** Those that wait to be paid: some of the residents who no longer come want their money back. */
export const withdrawalsOf = perProject('withdrawals', (_, project) =>
  residentsOf(project)
    .filter(({ active_status }) => active_status === 2)
    .slice(0, 12)
    .map(resident => ({ resident, money: resident.balance })),
)

answer(
  'updateUserWhiteList',
  { phone, refundcash_whitelist: bit },
  needs(6, ({ fields, project }) => {
    const resident = residentsOf(project).find(each => each.phone === fields.phone)
    if (!resident) return refuse('error_staff_phone_not_exist')
    resident.refundcash_whitelist = fields.refundcash_whitelist
  }),
)
