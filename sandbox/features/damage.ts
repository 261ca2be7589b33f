// The lists of possible faults, for device tests and for repair reports.
import type {
  AddDamage,
  AddTestStatusType,
  DamageSymptom,
  DeleteDamage,
  DeleteTestStatusType,
  GetDamageList,
  GetTestStatusTypes,
  TestStatusType,
} from '../../src/api/damage'
import { answer, needs } from '../answer'
import { isEmpty, type Project } from '../data'
import { matching, text } from '../fields'
import { refuse } from '../protocol'
import { guid, perProject } from '../seed'

/**
 * Keeps two separate lists of names per project, one for the results of device tests and one for
 * the faults in repair reports. Both are made by the same function and changed in place by the
 * same `add` and `remove`, so the handlers differ mainly in the list they pass. A project that
 * counts as empty starts without names, and lists without names are answered as the string `'[]'`.
 */
const namesOf = (kind: string, names: string[]) =>
  perProject(kind, (_, project) =>
    (isEmpty(project) ? [] : names).map(name => ({ id: guid(kind, project.projectappid, name), name })),
  )

const testStatusTypesOf: (project: Project) => TestStatusType[] = namesOf('test status', [
  '不出水',
  '水温异常',
  '计量不准',
  '显示异常',
  '阀门漏水',
  '网络异常',
])

export const damageSymptomsOf: (project: Project) => DamageSymptom[] = namesOf('damage', [
  '花洒不出水',
  '水温忽冷忽热',
  '洗衣机不脱水',
  '刷卡无反应',
  '扣费后设备没有启动，重新扫码提示设备正在使用中，等待十分钟后仍然无法开始洗浴',
  '屏幕不亮',
  '排水管堵塞',
  '有异响',
  '门锁打不开',
  '漏水',
  '漏电保护跳闸',
  '其他',
])

/**
 * Refuses blank names and exactly `null`, while a longer name that begins with it, such as
 * `nullable`, passes.
 */
const name = matching(/^(?!null$).*\S/)

/**
 * Names are compared exactly, so a difference in case or spaces makes another name. The check
 * comes first, and a refused name leaves the list unchanged.
 */
function add(names: TestStatusType[], name: string) {
  if (names.some(other => other.name === name)) refuse('record_exists')
  names.push({ id: guid(name, String(Date.now())), name })
}

function remove(names: TestStatusType[], id: string) {
  const at = names.findIndex(name => name.id === id)
  // Needed before the `splice`, which would take an index of -1 as the last name and remove that.
  if (at < 0) refuse('info_not_exist')
  names.splice(at, 1)
}

answer<typeof GetTestStatusTypes>()('alltestdevicestatustype', {}, ({ project }) => {
  const names = testStatusTypesOf(project)
  return names.length ? names : '[]'
})
answer<typeof AddTestStatusType>()(
  'addTestResult',
  { name },
  needs(49, ({ fields, project }) => add(testStatusTypesOf(project), fields.name)),
)
answer<typeof DeleteTestStatusType>()(
  'deleteTestResult',
  { id: text },
  needs(49, ({ fields, project }) => remove(testStatusTypesOf(project), fields.id)),
)

answer<typeof GetDamageList>()(
  'getDamageList',
  {},
  needs(49, ({ project }) => {
    const rows = damageSymptomsOf(project)
    // Here the string stands inside `rows`, whereas the list of test results is the whole answer.
    return { rows: rows.length ? rows : '[]' }
  }),
)
answer<typeof AddDamage>()(
  'addDamage',
  { name },
  needs(49, ({ fields, project }) => add(damageSymptomsOf(project), fields.name)),
)
answer<typeof DeleteDamage>()(
  'deleteDamage',
  { id: text },
  needs(49, ({ fields, project }) => remove(damageSymptomsOf(project), fields.id)),
)
