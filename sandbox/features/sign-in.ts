// Signing in on the platform: SMS codes, renewing the sign-in, and choosing a project. Also the check for a new version
// of the app.
import type {
  GetCode,
  GetRegCode,
  GetUserProjects,
  Login,
  RefreshToken,
  RegAdmin,
  RequestAppVersionInfo,
  SelectProject,
} from '../../src/api/platform'
import type { GetFaceServerSecret } from '../../src/api/request'
import { answer } from '../answer'
import { faceSecret } from '../authentication'
import { adminId, openId, operatorOf, operators, phones, smsCode, type Operator, type Project } from '../data'
import { integer, orNull, phone, record, text } from '../fields'
import { refuse } from '../protocol'
import { issueToken, retire } from '../tokens'
import { deletedOperatorsOf } from './operators'

/**
 * Signs operators in by phone number and code, renews their sign-in and lets them choose a
 * project. Login and renewal both end in signIn, which issues an access token and a refresh token
 * for the phone number. Registration only runs its checks and stores nothing here. The project
 * list and the selection share accessibleProjects, so a project can be selected only if it is also
 * listed.
 */
function signIn(phone: string) {
  const operator = operatorOf(phone)
  const managesPlatform = operator.managesPlatform ? 1 : 0
  return {
    userinfo: { adminid: adminId(operator), phone, is_pm: managesPlatform },
    accesstoken: issueToken('access', phone),
    refresh_token: issueToken('refresh', phone),
    is_pay_manage: managesPlatform,
  }
}

/**
 * Callers ignore the result and rely on the refusal to end the request.
 */
const checkCode = (code: string) => code === smsCode || refuse('验证码错误')

answer<typeof GetCode>()('getcode', { phone }, () => {})

answer<typeof Login>()('login', { phone: text, code: text }, ({ fields }) => {
  // The field is declared as plain text and checked only here, so a malformed number is answered
  // with error_phone_not_exist.
  if (!phone(fields.phone)) refuse('error_phone_not_exist')
  checkCode(fields.code)
  return signIn(fields.phone)
})

answer<typeof RefreshToken>()('refresh_token', {}, ({ operator, accesstoken }) => {
  // The token that came with the request is retired before the new pair is issued.
  retire(accesstoken)
  return signIn(operator.phone)
})

answer<typeof GetRegCode>()('getregcode', { phone }, () => {})

answer<typeof RegAdmin>()(
  'regadmin',
  { admininfo: record({ name: text, phone, code: text }) },
  ({ fields: { admininfo } }) => {
    checkCode(admininfo.code)
    // This comes after the code check, so a request with a wrong code does not learn whether the
    // number is registered.
    if (operators.some(({ phone }) => phone === admininfo.phone)) refuse('error_phone_exist')
  },
)

/**
 * The newcomer's number gets no projects at all. Everyone else loses the projects that list their
 * number among the deleted operators.
 */
const accessibleProjects = ({ phone }: Operator, projects: Project[]) =>
  phone === phones.newcomer ? [] : projects.filter(project => !deletedOperatorsOf(project).has(phone))

answer<typeof GetUserProjects>()('getUserProjects', {}, ({ operator, projects }) => ({
  data: accessibleProjects(operator, projects).map(({ project_id, projectname, projectappid }) => ({
    project_id,
    project_name: projectname,
    project_appid: projectappid,
  })),
}))

answer<typeof SelectProject>()(
  'selected_project',
  { projectid: integer },
  ({ fields, operator, projects, origin }) => {
    const selectedProject = accessibleProjects(operator, projects).find(
      ({ project_id }) => project_id === fields.projectid,
    )
    // A project that does not exist and one that is closed to this operator get the same answer.
    if (!selectedProject) return refuse('无权限,请联系管理员')
    // Takes project_id out of what is sent. The address below identifies the project by
    // projectappid instead.
    const { project_id: _, ...project } = selectedProject
    const server_addr = `${origin}/sandbox/project/${project.projectappid}`
    return {
      openid: openId(operator, selectedProject),
      project: { ...project, server_addr },
      userinfo: undefined,
    }
  },
)

// A response without data means that there is no newer version.
answer<typeof RequestAppVersionInfo>()(
  'CheckAppVersion',
  { version: text, versionName: text, type: text, phone: orNull(text) },
  () => undefined,
)

answer<typeof GetFaceServerSecret>()('getFaceServerSecret', {}, () => ({ face_server_secret: faceSecret }))
