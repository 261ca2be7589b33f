// A project's applications for taking payments. Requests that save fields or pictures don't name an application, only
// the legal form of the applicant. So there is one draft for each legal form.
import type {
  CreateMerchantShipment,
  GetApplyments,
  GetMerchantShipmentsHistoryList,
  PictureSlot,
  StoredShipment,
  SubmitMerchantShipment,
  UploadImg,
} from '../../src/api/applyment'
import { answer } from '../answer'
import { isEmpty, type Project } from '../data'
import { matching, oneOf, text } from '../fields'
import { storePicture } from '../pictures'
import { refuse } from '../protocol'
import { daysAgo, perProject, update } from '../seed'
import { missingFields, savedFields, slots } from './applyment-fields'
import { samples } from './applyment-samples'

interface Application {
  out_request_no: string
  organization_type: string
  created_time: string
  /** 0: draft, 1: filed, 2: being audited. */
  submit_status: number
  /** The saved fields, and the paths of the pictures. */
  savedValues: Record<string, string>
  /** Why the audit has rejected the application. If set, it can be edited and filed again. */
  reasons?: string[]
}

const applicationsOf = perProject('applyments', (_, project): Application[] =>
  isEmpty(project)
    ? []
    : samples.map((sample, at) => ({
        submit_status: 0,
        ...sample,
        savedValues: { ...sample.savedValues },
        out_request_no: `${project.projectappid}${samples.length - at}`,
        created_time: daysAgo(3 + at * 9),
      })),
)

const find = (project: Project, number: string) =>
  applicationsOf(project).find(({ out_request_no }) => out_request_no === number) ?? refuse('info_not_exist')

const applicant = { project_id: text, project_name: text, organization_type: oneOf('2', '3', '4', '2401') }

/** The applications for one legal form that can still be edited. The draft comes first, if there is one. */
function openApplications(project: Project, query: { project_id: string; organization_type: string }) {
  if (query.project_id !== project.projectappid) refuse('error_args', 'project_id is of another project')
  return applicationsOf(project)
    .filter(each => each.organization_type === query.organization_type)
    .filter(({ submit_status, reasons }) => !submit_status || reasons)
    .sort((one, other) => one.submit_status - other.submit_status)
}

answer<typeof CreateMerchantShipment>()('createMerchantShipment', applicant, ({ fields, project }) => {
  if (openApplications(project, fields)[0]?.submit_status === 0) return
  const applications = applicationsOf(project)
  applications.unshift({
    out_request_no: `${project.projectappid}${applications.length + 1}`,
    organization_type: fields.organization_type,
    created_time: daysAgo(0),
    submit_status: 0,
    savedValues: {},
  })
})

answer<typeof SubmitMerchantShipment>()(
  'submit',
  { ...applicant, is_submit: oneOf('true', 'false'), ...savedFields },
  ({ fields, project }) => {
    const { project_id, project_name: _, organization_type, is_submit, ...changes } = fields
    const application =
      openApplications(project, { project_id, organization_type })[0] ?? refuse('info_not_exist')
    update(application.savedValues, changes)
    if (is_submit === 'false') return
    const missing = missingFields(organization_type, application.savedValues)
    if (missing.length) refuse('资料不完整，请检查后重新提交', `it lacks ${missing.join(', ')}`)
    update(application, { submit_status: 1, reasons: undefined })
    return { out_request_no: application.out_request_no }
  },
)

answer<typeof UploadImg>()(
  'uploadImg',
  { ...applicant, file: matching(/^[a-z\d+/]+=*$/i), desc: oneOf(...(Object.keys(slots) as PictureSlot[])) },
  ({ fields, project }) => {
    const application = openApplications(project, fields)[0] ?? refuse('info_not_exist')
    application.savedValues[fields.desc] = storePicture(`data:image/jpeg;base64,${fields.file}`)
  },
)

answer<typeof GetMerchantShipmentsHistoryList>()(
  'getMerchantShipmentsHistoryList',
  { project_id: text },
  ({ fields, project }) => {
    if (fields.project_id !== project.projectappid) refuse('error_args', 'project_id is of another project')
    const rows = applicationsOf(project).map(
      ({ out_request_no, organization_type, created_time, submit_status }) => ({
        out_request_no,
        organization_type,
        created_time,
        submit_status,
      }),
    )
    // Applications that were just filed are being audited when the list is loaded the next time.
    for (const each of applicationsOf(project)) if (each.submit_status === 1) each.submit_status = 2
    return rows
  },
)

answer<typeof GetApplyments>()('applyments', { out_request_no: text }, ({ fields, project }) => {
  const { submit_status, reasons } = find(project, fields.out_request_no)
  if (!submit_status) refuse('error_record_status')
  return {
    applyment_state_desc: reasons ? '已驳回' : '审核中',
    audit_detail: reasons ? JSON.stringify(reasons.map(reject_reason => ({ reject_reason }))) : '',
  }
})

// The type only checks the two fields that the server adds. All others are returned under the names with which they
// were saved.
answer<() => Promise<Pick<StoredShipment, 'business_time' | 'id_card_valid_time_end'>>>()(
  'getSingleMerchantShipment',
  { out_request_no: text },
  ({ fields, project, origin }) => {
    const { business_time_start, ...savedValues } = find(project, fields.out_request_no).savedValues
    const { business_time_end, id_card_valid_time } = savedValues
    const pictures = Object.keys(slots).filter(slot => savedValues[slot])
    return {
      ...savedValues,
      ...Object.fromEntries(pictures.map(slot => [slot, origin + savedValues[slot]])),
      business_time: business_time_start
        ? JSON.stringify([business_time_start, business_time_end])
        : undefined,
      id_card_valid_time_end: id_card_valid_time,
    }
  },
)
