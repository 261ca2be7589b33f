// The cards that residents pay with.
import { answer, needs } from '../answer'
import { text } from '../fields'
import { refuse } from '../wire'
import { residentOf, residentsOf } from './residents'

answer(
  'cloudcarddetails',
  { cloud_card_id: text },
  needs(1, ({ fields: { cloud_card_id }, project }) => {
    const holder = residentsOf(project).find(resident => resident.cloud_card_id === cloud_card_id)
    if (!holder || !cloud_card_id) return refuse('cloudcard_not_exist')
    const { id: staff_id, card_deposit, balance } = holder
    return { cloud_card_id, cloud_card_status: 0, card_deposit, balance, staff_id }
  }),
)

answer(
  'unbindcloudcard',
  { staff_id: text },
  needs(99, ({ fields, project }) => {
    const resident = residentOf(project, fields.staff_id)
    if (!resident.cloud_card_id) refuse('error_staff_not_bind')
    Object.assign(resident, { cloud_card_id: '', cloud_card_source: 0 })
  }),
)
