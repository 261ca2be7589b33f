// The customer service contacts for residents.
import type { GetCustomerServiceList, UpdateCustomerService } from '../../src/api/customer-service'
import { answer, needs } from '../answer'
import { isEmpty } from '../data'
import { matching, orNull, record, text } from '../fields'
import { refuse } from '../protocol'
import { guid, perProject, update } from '../seed'

/**
 * Keeps the service contacts of each project, finds them by a part of their phone number and lets
 * an operator change one at a time. Both calls work on the same stored list, so a change shows in
 * the next search. Contacts can't be added or removed here.
 */
const initialContacts = [
  { name: '王倩', weeks: '1,2,3,4,5', start_time: '08:30:00', end_time: '18:00:00', description: '' },
  { name: '值班室', weeks: '6,7', start_time: '09:00:00', end_time: '21:00:00', description: '周末及节假日' },
  {
    name: '欧阳师傅',
    weeks: '',
    start_time: '08:00:00',
    end_time: '20:00:00',
    description:
      '只处理洗衣机和烘干机的漏水、停机；其它问题请先在小程序里提交报修，说明楼栋、楼层和设备编号，不要重复拨打',
  },
  { name: '报修热线', weeks: null, start_time: null, end_time: null, description: '' },
]

/**
 * As `dice(n)` stays below n, the number after 400 is between 1,000,000 and 9,999,999 and has
 * seven digits throughout.
 */
const contactsOf = perProject('contacts', (dice, project) =>
  (isEmpty(project) ? [] : initialContacts).map(contact => ({
    ...contact,
    id: guid('contact', project.projectappid, contact.name),
    phone: `400${1_000_000 + dice(9_000_000)}`,
  })),
)

answer<typeof GetCustomerServiceList>()(
  'getCoutomerServiceList',
  { search: text },
  needs(59, ({ fields, project }) =>
    contactsOf(project).filter(({ phone }) => phone.includes(fields.search)),
  ),
)

/** Null if the time isn't known. */
const time = orNull(matching(/^\d\d:\d\d:00$/))
/**
 * A name is empty or has two to five characters. `weeks` is empty or a list of digits from 1 to 7
 * such as `1,2,3`; a comma at the end is refused. Null is accepted for the times but not for
 * `weeks`, although a sample starts with it.
 */
const contact = record({
  id: text,
  name: matching(/^(.{2,5})?$/),
  phone: matching(/^\d*$/),
  weeks: matching(/^([1-7](,[1-7])*)?$/),
  start_time: time,
  end_time: time,
  description: matching(/^.{0,100}$/s),
})

answer<typeof UpdateCustomerService>()(
  'updateCoutomerService',
  { data: contact },
  needs(59, ({ fields: { data }, project }) => {
    const storedContact = contactsOf(project).find(({ id }) => id === data.id) ?? refuse('info_not_exist')
    update(storedContact, data)
  }),
)
