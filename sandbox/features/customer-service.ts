// Whom the residents of a project may call.
import { answer, needs } from '../answer'
import { isEmpty } from '../data'
import { text } from '../fields'
import { guid, perProject } from '../seed'

const hours = [
  { name: '王倩', weeks: '1,2,3,4,5', start_time: '08:30:00', end_time: '18:00:00', description: '' },
  { name: '值班室', weeks: '6,7', start_time: '09:00:00', end_time: '21:00:00', description: '周末及节假日' },
]

const contactsOf = perProject('contacts', (dice, project) =>
  (isEmpty(project) ? [] : hours).map(contact => ({
    ...contact,
    id: guid('contact', project.projectappid, contact.name),
    phone: `400${1_000_000 + dice(9_000_000)}`,
  })),
)

answer(
  'getCoutomerServiceList',
  { search: text },
  needs(59, ({ fields, project }) =>
    contactsOf(project).filter(({ phone }) => phone.includes(fields.search)),
  ),
)
