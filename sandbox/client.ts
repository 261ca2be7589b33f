// For the tests of the sandbox: calls it like the app on a phone, signed and with an operator's tokens.
import { afterEach, beforeEach, vi } from 'vitest'
import { createSandbox, type Sandbox } from '.'
import { endpoint, type Endpoint } from '../src/api/paths'
import { projectKey, smsCode } from './data'
import { signature } from './protocol'

export const env = { VITE_PMAPPSECRET: '5a4d7b0c5a4d7b0c5a4d7b0c5a4d7b0c' }

export type TextFields = Record<string, string>

export function signFields(fields: TextFields, key = env.VITE_PMAPPSECRET) {
  const noncestr = crypto.randomUUID().replaceAll('-', '')
  const allFields = { timestamp: `${Math.floor(Date.now() / 1000)}`, noncestr, ...fields }
  return { ...allFields, sign: signature(allFields, key) }
}

/** Gives each test a new sandbox, and sets the clock. */
export function eachTest(now: Date, useSandbox: (sandbox: Sandbox) => void) {
  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['Date'], now })
    useSandbox(createSandbox({ env, warn: () => {} }))
  })
  afterEach(() => void vi.useRealTimers())
}

export function clientOf(sandbox: () => Sandbox) {
  async function send(key: Endpoint, fields: TextFields, headers: TextFields = {}, appid = '') {
    const { server, method, path, json } = endpoint(key, {})
    const url = `http://phone.test/sandbox/${server}${appid && `/${appid}`}${path}`
    const form = new URLSearchParams(fields)
    const type = json ? 'application/json' : 'application/x-www-form-urlencoded'
    const request = new Request(method === 'GET' ? `${url}?${form}` : url, {
      method,
      body: method === 'GET' ? undefined : json ? JSON.stringify(fields) : form.toString(),
      headers: { 'content-type': type, 'x-client-version': '2.8.70', ...headers },
    })
    const reply = await (await sandbox().fetch(request)).json()
    const text = Buffer.from(reply.data, 'base64url').toString()
    const error = [reply.err_msg, reply.msg].filter(Boolean).join(': ')
    return { error, data: text.includes('{') ? JSON.parse(text) : text }
  }

  /** Signs an operator in and chooses a project. */
  async function signIn(phone: string, projectid = 101) {
    let { data: session } = await send('login', signFields({ phone, code: smsCode }))
    const platform = (key: Endpoint, fields: TextFields = {}) => {
      const { accesstoken, refresh_token: refreshtoken, userinfo } = session
      const allFields = signFields({ adminid: userinfo.adminid, accesstoken, ...fields })
      return send(key, allFields, { accesstoken, refreshtoken })
    }
    const { data } = await platform('selected_project', { projectid: `${projectid}` })
    session = { ...session, ...data }
    const project = (key: Endpoint, fields: TextFields = {}, appid = session.project?.projectappid) => {
      const identity = {
        user_id: session.openid,
        token: session.accesstoken,
        pid: session.project.projectappid,
      }
      return send(key, signFields({ ...identity, ...fields }, projectKey(session.project)), {}, appid)
    }
    return { session, platform, project }
  }

  return { send, signIn }
}
