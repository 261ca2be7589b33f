// Checks who sends a request: the signature, and the identity fields that each server requires.
import type { Endpoint, Server } from '../src/api/paths'
import type { Caller } from './answer'
import { adminId, openId, operatorOf, projectKey, type Project } from './data'
import { memberOf } from './features/permissions'
import { guid } from './seed'
import { tokenPhone } from './tokens'
import { refuse, signature, type ReceivedFields } from './protocol'

export interface ReceivedRequest {
  key: Endpoint
  server: Server
  fields: ReceivedFields
  headers: Headers
  /** The project whose server is called, or else the one given as `pid`. */
  project?: Project
}

const endpointsWithoutSignIn: Endpoint[] = ['getcode', 'login', 'getregcode', 'regadmin', 'CheckAppVersion']

export const faceSecret = guid('face server').replaceAll('-', '')

const identityFields = (server: Server) =>
  server === 'platform' ? ['adminid', 'accesstoken'] : ['user_id', 'token']

/** The fields of the call itself, without those that all requests contain. */
export function withoutCommonFields(server: Server, fields: ReceivedFields) {
  const common = ['sign', 'timestamp', 'noncestr', 'pid', ...identityFields(server)]
  return Object.fromEntries(Object.entries(fields).filter(([name]) => !common.includes(name)))
}

export function createAuthentication(platformKey: string) {
  const usedNonces = new Set<string>()

  function signingKey({ server, fields, project }: ReceivedRequest) {
    if (server === 'face') return faceSecret
    // Operators register with the payment service before they have a project.
    if (server === 'platform' || (server === 'payment' && !fields.pid)) return platformKey
    return project ? projectKey(project) : refuse('error_request_address', 'there is no such project')
  }

  return (request: ReceivedRequest): Partial<Caller> => {
    const { sign, timestamp, noncestr } = request.fields
    const nonce = String(noncestr)
    const age = Date.now() / 1000 - Number(timestamp)
    if (sign !== signature(request.fields, signingKey(request))) refuse('sign_error', 'sign is wrong')
    if (!(Math.abs(age) < 600)) refuse('sign_error', 'timestamp is more than ten minutes off')
    if (!/^[A-Za-z0-9]{32}$/.test(nonce)) refuse('sign_error', 'noncestr is not 32 letters and digits')
    if (usedNonces.has(nonce)) refuse('sign_error', 'noncestr was used before')
    usedNonces.add(nonce)

    if (!request.headers.get('x-client-version')) refuse('error_args', 'header X-Client-Version is missing')
    if (endpointsWithoutSignIn.includes(request.key)) return {}
    if (request.server === 'platform') return platformCaller(request)
    return request.server === 'payment' && !request.fields.pid ? {} : projectCaller(request)
  }
}

function platformCaller({ key, fields, headers, project }: ReceivedRequest): Partial<Caller> {
  const accesstoken = String(fields.accesstoken)
  const refreshtoken = String(headers.get('refreshtoken'))
  // The access token may have expired: that is what the renewal is for.
  const phone =
    key === 'refresh_token' ? tokenPhone('refresh', refreshtoken) : tokenPhone('access', accesstoken)
  const operator = operatorOf(phone ?? refuse('login_timeout'))

  if (fields.adminid !== adminId(operator)) refuse('access_token_error', 'adminid does not fit the token')
  if (headers.get('accesstoken') !== accesstoken)
    refuse('error_args', 'header accesstoken differs from the field')
  if (!tokenPhone('refresh', refreshtoken))
    refuse('error_args', 'header refreshtoken is not a valid refresh token')
  return { operator, project, accesstoken }
}

function projectCaller({ fields, project }: ReceivedRequest): Partial<Caller> {
  const accesstoken = String(fields.token)
  const operator = operatorOf(tokenPhone('access', accesstoken) ?? refuse('login_timeout'))

  if (!project || fields.pid !== project.projectappid)
    return refuse('error_args', 'pid belongs to another project')
  if (fields.user_id !== openId(operator, project))
    refuse('access_token_error', 'user_id does not fit the token')
  return { operator: memberOf(operator, project), project, accesstoken }
}
