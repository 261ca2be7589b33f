// The consumption orders of a project, found by whatever is known of them.
import { answer, needs } from '../answer'
import { moment, text, whole } from '../fields'
import { page } from '../wire'
import { entriesOf, newestFirst } from './books'
import { recordOf } from './orders'
import { residentOf } from './residents'

answer(
  'getstaffconsumerecord',
  { staff_id: text, start: moment, end: moment, page_index: whole, page_size: whole },
  needs(30, ({ fields, project }) => {
    const resident = residentOf(project, fields.staff_id)
    const orders = newestFirst(entriesOf(project, 'order', { ...fields, resident }))
    const { rows, total_count: count } = page(orders, fields, order => recordOf(project, order))
    return { rows, count }
  }),
)
