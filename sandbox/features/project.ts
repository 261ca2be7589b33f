// The platform's record of a project, including the content of its QR code for residents.
import dayjs from 'dayjs'
import type { GetProjectInfo } from '../../src/api/platform'
import { answer } from '../answer'
import { isEmpty } from '../data'
import { optional, phone, text } from '../fields'
import { refuse } from '../protocol'
import { dice } from '../seed'

answer<typeof GetProjectInfo>()(
  'getProjectInfo',
  { id: text, phone: optional(phone) },
  ({ fields, projects }) => {
    // The `id` of the request is compared with `projectappid`, not with the numeric `project_id`.
    const project = projects.find(({ projectappid }) => projectappid === fields.id) ?? refuse('项目不存在')
    const { projectappid, projectname } = project
    // Seeded with the project's id, so that its address and creation date depend on the project
    // and not on the moment of the call.
    const random = dice(`project ${projectappid}`)
    // A project that is empty has no QR code and gets null.
    return {
      projectname,
      area: `滨江市学府路${1 + random(400)}号`,
      created_at: dayjs('2021-03-01T09:30:00').add(random(1200), 'day').format('YYYY-MM-DDTHH:mm:ss'),
      referral_qr_code: isEmpty(project) ? null : `https://residents.example/join?project=${projectappid}`,
    }
  },
)
