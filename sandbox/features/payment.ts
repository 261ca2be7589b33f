// The payment service: what it knows of the operators and projects that entered themselves.
import { answer } from '../answer'
import { adminId, isEmpty, type Project } from '../data'
import { record, text, type Field, type Fields, type Values } from '../fields'
import { refuse } from '../wire'

/** What a call is about comes as JSON text. */
function json<F extends Fields>(fields: F): Field<Values<F>> {
  return value => {
    try {
      value = JSON.parse(String(value))
    } catch {
      return undefined
    }
    return record(fields)(value)
  }
}

const merchants = ['滨江水务有限公司', '清源校园服务有限公司', '暖心生活科技']
/** The company that runs a project. */
export const merchantOf = ({ project_id }: Project) => merchants[project_id % 3]

answer('projectQuery', { uid: text, biz_model: json({ project_id: text }) }, call => {
  const { uid, biz_model } = call.fields
  if (uid !== adminId(call.operator)) refuse('error_permission_denied')
  const project = call.projects.find(({ projectappid }) => projectappid === biz_model.project_id)
  if (!project || isEmpty(project)) return refuse('项目不存在')
  return { merchant_name: merchantOf(project), business: '孙经理' }
})
