// Who may take money out again.
import { answer, needs } from '../answer'
import { bit, phone } from '../fields'
import { refuse } from '../wire'
import { residentsOf } from './residents'

answer(
  'updateUserWhiteList',
  { phone, refundcash_whitelist: bit },
  needs(6, ({ fields, project }) => {
    const resident = residentsOf(project).find(each => each.phone === fields.phone)
    if (!resident) return refuse('error_staff_phone_not_exist')
    resident.refundcash_whitelist = fields.refundcash_whitelist
  }),
)
