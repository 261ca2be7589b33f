// Signs and sends the requests to the servers, and decodes their responses.
import { host } from '@/platform/host'
import { HttpError } from '@/platform/host-types'
import {
  DOMAIN_AUTH_SERVER_ADDR,
  FACE_SERVER_ADDR,
  PATHS,
  PAY_SERVER_ADDR,
  PM_APP_SECRET,
} from '@/utils/settings'
import { Failure, isSignError, throwAsUnsent } from './failure'
import { identity, replaceToken, type Choice } from './identity'
import { logger } from './log'
import { endpoint, type Endpoint, type Server } from './paths'
import { readReply, requireDone, type Answer } from './reply'
import { encodeObjects, formText, nonce, requestSign, type Fields } from './signature'

// Re-exported for pages that encode texts themselves: if they imported signature.ts, it would become a separate file,
// and the first request would have to wait for it.
export { urlSafeBase64 } from './signature'

/**
 * In ms. Long, because giving up on a change doesn't stop it: the operator would no longer learn its result. Calls that
 * they have to wait for have a shorter one: see `SHORT_TIMEOUT`.
 */
const TIMEOUT = 200_000
const TRANSPORT = { offline: '网络错误,请检查网络', timeout: '请求失败', aborted: '请求错误' }

const projectKey = ({ session_secret, server_app_id, appsecret }: Choice['project']) =>
  (session_secret && server_app_id ? session_secret : appsecret) ?? ''

export const GetFaceServerSecret = () => send<{ face_server_secret: string }>('getFaceServerSecret')

/** The face server's secret key, fetched once per session. */
const faceServerSecrets = new WeakMap<AbortSignal, string>()

async function faceKey(session: AbortSignal) {
  if (!faceServerSecrets.has(session)) {
    const { face_server_secret } = await GetFaceServerSecret()
    faceServerSecrets.set(session, face_server_secret)
  }
  return faceServerSecrets.get(session)!
}

/**
 * Rejects as `cancelled` as soon as the session ends. Nobody may get a response that belongs to a former sign-in or
 * project.
 */
function untilSessionEnds(session: AbortSignal, answer: Promise<Answer>) {
  return new Promise<Answer>((resolve, reject) => {
    const end = () => reject(new Failure('', 'cancelled', undefined, answer))
    session.addEventListener('abort', end)
    answer.then(resolve, reject).finally(() => session.removeEventListener('abort', end))
  })
}

const servers = {
  platform: () => DOMAIN_AUTH_SERVER_ADDR,
  face: () => FACE_SERVER_ADDR,
  payment: () => PAY_SERVER_ADDR,
  project() {
    const { project } = identity().signIn
    if (!project) throw new Failure('请先选择项目', 'refused')
    return project.server_addr
  },
}

/** Adds the signature, and the fields by which the server recognises the operator and the project. */
async function signFields(server: Server, params: object) {
  const { signIn, session } = identity()
  const { userinfo, project, openid, accesstoken } = signIn
  const isPlatform = server === 'platform'
  const allFields: Fields = {
    ...(server === 'payment' ? params : encodeObjects(params as Fields)),
    timestamp: String(Math.floor(Date.now() / 1000)),
    noncestr: nonce(),
    ...(isPlatform && userinfo && { adminid: userinfo.adminid, accesstoken }),
    ...(!isPlatform && project && { user_id: openid, token: accesstoken }),
    ...(project && { pid: project.projectappid }),
  }
  const ownKey = isPlatform || !project ? PM_APP_SECRET : projectKey(project)
  const key = server === 'face' ? await faceKey(session) : ownKey
  const fields = Object.fromEntries(Object.entries(allFields).filter(([, value]) => value !== undefined))
  return { ...fields, sign: requestSign(key, fields) }
}

/** Sends a signed request. Resolves to the decoded response, or rejects with a `Failure`. */
export async function request(
  { server, method, json }: ReturnType<typeof endpoint>,
  url: string,
  params: object = {},
  timeout = TIMEOUT,
): Promise<unknown> {
  const { signIn, version, session } = identity()
  const { userinfo, accesstoken = '', refresh_token = '' } = signIn
  const fields = await signFields(server, params)
  const headers: Record<string, string> = {
    'content-type': method === 'GET' || json ? 'application/json' : 'application/x-www-form-urlencoded',
    'X-Client-Version': version || '9.9.99',
    ...(server === 'platform' && userinfo && { accesstoken, refreshtoken: refresh_token }),
  }
  const isGet = method === 'GET'
  const answerPromise = host
    .http({
      url: isGet ? `${url}?${formText(fields)}` : url,
      method,
      headers,
      body: isGet ? undefined : json ? JSON.stringify(fields) : formText(fields),
      timeout,
    })
    .then(
      reply => readReply(reply, server === 'payment'),
      (error: unknown): Answer => ({
        ok: false,
        text: TRANSPORT[error instanceof HttpError ? error.reason : 'aborted'],
      }),
    )

  const answer = await untilSessionEnds(session, answerPromise)
  if (answer.ok) return answer.value
  if (answer.body) logger.writeAjax('request', url, params, 'request_err', 'Request', answer.body)
  if (server === 'face' && isSignError(answer.code)) faceServerSecrets.delete(session)
  throw answer.code
    ? new Failure(answer.text, 'refused', String(answer.code))
    : new Failure(answer.text, 'unanswered')
}

/**
 * Repeats a call that the server rejected because the access token had expired, with a new token.
 *
 * The new token may come from another browser tab and have expired as well, so one call can be repeated several times.
 * Once the server has renewed the token, though, the next rejection ends the sign-in.
 */
async function withTokenRenewal<T>(attempt: () => Promise<T>): Promise<T> {
  const { session } = identity()
  let isRenewedByServer = false
  while (true) {
    const { accesstoken } = identity().signIn
    try {
      return await attempt()
    } catch (error) {
      if (!accesstoken || !(error instanceof Failure) || error.code !== 'login_timeout') throw error
      const source = await replaceToken(accesstoken, isRenewedByServer).catch(throwAsUnsent)
      if (source === 'server') isRenewedByServer = true
      if (session.aborted) throw new Failure('', 'cancelled')
    }
  }
}

/** Sends the request of an endpoint. Use `call` instead. */
export async function send<Out>(
  key: Endpoint,
  fields?: object,
  id?: string | number,
  timeout?: number,
): Promise<Out> {
  const target = endpoint(key, PATHS)
  const idPath = id === undefined ? '' : '/' + encodeURIComponent(id)
  const attempt = () => request(target, servers[target.server]() + target.path + idPath, fields, timeout)
  // Errors of the payment service say nothing about the sign-in. And a rejected renewal must not start another one: it
  // would wait for itself forever.
  const skipsRenewal = target.server === 'payment' || key === 'refresh_token'
  return requireDone(key, (await (skipsRenewal ? attempt() : withTokenRenewal(attempt))) as Out)
}
