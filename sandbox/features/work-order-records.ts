// A single report with all details, and the steps in handling it.
import dayjs from 'dayjs'
import type { GetRepairDetail, HandlingRecord, SetEditRepairStatus } from '../../src/api/work-order'
import { answer, needs } from '../answer'
import { operatorOf, phones, userId, type Project } from '../data'
import { matching, oneOf, record, text } from '../fields'
import { storePicture } from '../pictures'
import { refuse } from '../protocol'
import { addSeconds, daysAgo, noise, perProject } from '../seed'
import { workOrderOf, workOrdersOf, type WorkOrder } from './work-orders'

/**
 * Also decides which statuses have a sample step of their own. A status without a text here, such
 * as untreat or canceled, gets no steps unless sampleStepsOf handles it separately.
 */
const resultNames: Record<string, string> = {
  handling: '已联系师傅，明天上午上门',
  treat: '已更换阀门，用水正常',
  close: '现场未复现，如再出现请重新报修',
}

const phoneModels = [
  { mobile_model: 'HUAWEI Mate 40', system_type: 'android', system_version: 'HarmonyOS 4.0' },
  { mobile_model: 'iPhone 13', system_type: 'ios', system_version: 'iOS 17.4' },
]

/** The fields of a rating, which only residents can give. */
const noRating = {
  service_quality_stars: undefined,
  service_attitude_stars: undefined,
  service_efficiency_stars: undefined,
  evaluate_content: undefined,
}

/** Generates sample steps that lead to the status of the report. */
function sampleStepsOf({ id, status, create_at, staff_name }: WorkOrder) {
  // Most reports take some hours, a few take two weeks. All steps must lie in the past.
  const hours = 2 * 170 ** noise(parseInt(id.slice(0, 7), 16), 52)
  const age = dayjs().diff(create_at, 'second')
  // The limit of 0.8 keeps even part 1.2 in the past. For a report that is 36000 seconds old and
  // would take 72000, part 1 is at 28800 and part 1.2 at 34560.
  const timeAt = (part: number) => addSeconds(create_at, part * Math.min(3600 * hours, 0.8 * age))
  const byOperator = (state: string, part = 1) => ({
    status: state,
    result: resultNames[state],
    images: '',
    create_at: timeAt(part),
    create_name: operatorOf(phones.manager).name,
    operation_type: 'admin_reply',
    ...noRating,
  })
  // A reply by the resident between two steps of the operator. The empty operation_type tells it
  // apart from an admin_reply.
  const feedback = {
    ...byOperator('handling', 0.5),
    result: '还是没有热水',
    create_name: staff_name,
    operation_type: '',
  } satisfies HandlingRecord
  const evaluation = {
    ...feedback,
    status: 'evaluated',
    create_at: timeAt(1.2),
    service_quality_stars: 4,
    service_attitude_stars: 5,
    service_efficiency_stars: 2,
    evaluate_content: '师傅很专业，就是等了一天',
  } satisfies HandlingRecord
  // Newest first, at the parts 1.2, 1, 0.5 and 0.2. secondsTaken and editrepairstatus rely on this
  // order.
  if (status === 'evaluated') return [evaluation, byOperator('treat'), feedback, byOperator('handling', 0.2)]
  // Has no text in resultNames, so without this line a finished report would have no steps and
  // secondsTaken would find no end.
  if (status === 'finished') return [byOperator('treat')]
  return resultNames[status] ? [byOperator(status)] : []
}

const recordsOf = perProject('work order records', () => new Map<string, ReturnType<typeof sampleStepsOf>>())
export function handlingOf(project: Project, report: WorkOrder) {
  // The steps are generated on first use and then kept. Generating them again would lose the steps
  // that operators have added, and would move the times, which depend on the age of the report.
  const records = recordsOf(project)
  if (!records.has(report.id)) records.set(report.id, sampleStepsOf(report))
  return records.get(report.id)!
}

const reportOf = (project: Project, id: string) =>
  workOrdersOf(project).find(report => report.id === id) ?? refuse('工单不存在')

/** How many seconds it took to settle a report. Undefined if no operator has settled it. */
export function secondsTaken(project: Project, report: WorkOrder) {
  // A report can be set back to handling after it was settled. Its earlier treat or close step
  // must not count then.
  if (report.status === 'handling') return undefined
  // Finds the latest such step, because the newest come first. Reports without one, such as
  // untreated or cancelled ones, give undefined.
  const lastStep = handlingOf(project, report).find(({ status }) => status === 'treat' || status === 'close')
  return lastStep && dayjs(lastStep.create_at).diff(report.create_at, 'second')
}

answer<typeof GetRepairDetail>()(
  'getrepairdetail',
  { id: text },
  needs(27, ({ fields, project, origin }) => {
    const report = reportOf(project, fields.id)
    return {
      ...workOrderOf(report, origin),
      app_version: '3.2.1',
      ...phoneModels[noise(report.device_addr, 51) > 0.5 ? 1 : 0],
      mobile_ui_mode: 'phone',
      connection_type: 'wifi',
      record: handlingOf(project, report),
    }
  }),
)

answer<typeof SetEditRepairStatus>()(
  'editrepairstatus',
  {
    repairId: text,
    repair_record: record({
      status: oneOf('handling', 'treat', 'close'),
      result: matching(/./s),
      create_by: text,
      images: matching(/^$|^\["data:image\/[^"]+"\]$/),
      cause: oneOf(''),
      operation_type: oneOf('admin_reply'),
    }),
  },
  needs(28, ({ fields, project, operator, origin }) => {
    const { status, result, create_by, images } = fields.repair_record
    if (create_by !== userId(operator.phone, project)) refuse('error_args', 'create_by is somebody else')
    const report = reportOf(project, fields.repairId)
    // Must run before the status changes: if the steps don't exist yet, they are generated from
    // the old status, and the new step goes on top. Empty images stay empty text. Otherwise the
    // JSON text holds exactly one picture, which is stored and replaced with its address.
    handlingOf(project, report).unshift({
      status,
      result,
      images: images && origin + storePicture(JSON.parse(images)[0]),
      create_at: daysAgo(0),
      create_name: operator.name,
      operation_type: 'admin_reply',
      ...noRating,
    })
    // The lists and counts of reports read this status, not the steps.
    report.status = status
  }),
)
