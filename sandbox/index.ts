// A sandbox that replaces all servers of the app: platform, projects, face photos, payment service and log service.
import { readFileSync } from 'node:fs'
import { parseEnv } from 'node:util'
import { Hono } from 'hono'
import { endpoint, endpoints, type Endpoint, type Server } from '../src/api/paths'
import { answers, type Call } from './answer'
import { cashier, renewalFiles } from './payment-provider'
import { createProjects } from './data'
import { ecology } from './ecology'
import { delay, isRaw, replacesResponse, type Fault } from './faults'
import './features'
import { readValues } from './fields'
import { createAuthentication, withoutCommonFields } from './authentication'
import { letter } from './letter-template'
import { map } from './map'
import { pictures } from './pictures'
import { Refusal, failure, decodeFields, readFields, refuse, success, type ReceivedFields } from './protocol'

interface Options {
  /** The settings of the build. By default, those of .env. */
  env?: Record<string, string | undefined>
  /** Called with a message for the developer if something is wrong with a request. */
  warn?: (text: string) => void
}

interface ReceivedCall {
  /** If several endpoints share an address, the key of one of them. */
  key: Endpoint
  server: Server
  /** The `pid` and the operator's id from the request. */
  project: unknown
  operator: unknown
  fields: ReceivedFields
}

// The app appends an id to the paths of these endpoints. It is passed on as the field `id`.
const endpointsWithId: Endpoint[] = ['getGateways', 'changeDeviceNetwork']

const readSettings = () => parseEnv(readFileSync(new URL('../.env', import.meta.url), 'utf8'))

export type Sandbox = ReturnType<typeof createSandbox>

export function createSandbox({ env = readSettings(), warn = console.warn }: Options = {}) {
  const app = new Hono()
  const projects = createProjects()
  const authenticate = createAuthentication(env.VITE_PMAPPSECRET ?? '')
  const faults = new Map<string, Fault[]>()
  const calls: ReceivedCall[] = []
  const logs: Record<string, string>[] = []

  const addressOf = (key: Endpoint) => {
    const { server, method, path } = endpoint(key, env)
    const base = server === 'project' ? '/sandbox/project/:appid' : `/sandbox/${server}`
    return { method, path: base + path + (endpointsWithId.includes(key) ? '/:id' : '') }
  }
  const queueOf = (key: Endpoint) => {
    const address = Object.values(addressOf(key)).join(' ')
    return faults.get(address) ?? faults.set(address, []).get(address)!
  }

  async function execute(key: Endpoint, request: Request, fault: Fault, pathParams: Record<string, string>) {
    const { server, json } = endpoint(key, env)
    const { appid, ...pathFields } = pathParams
    const received = await readFields(request, json)
    const decoded = server === 'payment' ? received : decodeFields(received)
    const callFields = { ...withoutCommonFields(server, decoded), ...pathFields }
    const operatorId = server === 'platform' ? decoded.adminid : decoded.user_id
    calls.push({ key, server, project: decoded.pid, operator: operatorId, fields: callFields })

    const project = projects.find(({ projectappid }) => projectappid === (appid ?? decoded.pid))
    const caller = authenticate({ key, server, fields: received, headers: request.headers, project })
    const answer = answers.get(key)
    const fields = answer && readValues(answer.fields, callFields)
    if (fault.error) refuse(fault.error)
    if (replacesResponse(fault)) return fault.data
    if (!answer) return refuse('not_built_yet', 'the sandbox has no answer for it')
    return answer.reply({ ...caller, fields, projects, origin: new URL(request.url).origin, env } as Call)
  }

  async function respond(key: Endpoint, request: Request, fault: Fault, pathParams: Record<string, string>) {
    const { server } = endpoint(key, env)
    try {
      const reply = success(server, await execute(key, request, fault, pathParams))
      return isRaw(fault) ? new Response(fault.body, { status: fault.status }) : Response.json(reply)
    } catch (error) {
      const refusal = error instanceof Refusal ? error : new Refusal('server_error', (error as Error).stack)
      if (refusal.reason) warn(`sandbox: ${key}: ${refusal.code}: ${refusal.reason}`)
      return Response.json(failure(server, refusal))
    }
  }

  // If several endpoints share an address, use the one that has an answer. Paths with an id come last, because the id
  // would match any other word.
  const rank = (key: Endpoint) => (endpointsWithId.includes(key) ? 2 : answers.has(key) ? 0 : 1)
  for (const key of endpoints.toSorted((a, b) => rank(a) - rank(b))) {
    const { method, path } = addressOf(key)
    app.on(method, path, async c => {
      const fault = queueOf(key).shift() ?? {}
      const { late } = fault
      if (late) {
        const { url, method, headers } = c.req.raw
        // Copy the request: when it is executed, the app's connection is already closed.
        const body = method === 'GET' ? undefined : await c.req.text()
        const request = new Request(url, { method, headers: new Headers(headers), body })
        const delayOver = typeof late === 'number' ? delay({ after: late }) : late
        void delayOver.then(() => respond(key, request, {}, c.req.param()))
        throw new TypeError('fetch failed')
      }
      const response = await respond(key, c.req.raw, fault, c.req.param())
      await delay(fault)
      if (fault.drop) throw new TypeError('fetch failed')
      return response
    })
  }

  app.get('/sandbox/log/track', c => {
    const { APIVersion: _, ...entry } = c.req.query()
    logs.push(entry)
    return c.body(null)
  })
  app.route('/sandbox/ecology', ecology)
  app.route('/sandbox/pictures', pictures)
  app.route('/sandbox/letter', letter)
  app.route('/sandbox/map', map)
  app.route('/sandbox/cashier', cashier)
  app.route('/sandbox/renewals', renewalFiles(projects))
  app.notFound(c => {
    warn(`sandbox: nothing is served at ${c.req.method} ${c.req.path}`)
    return c.json(failure('platform', new Refusal('error_request_address')), 404)
  })
  // An error stands for a broken connection. The caller's `fetch` has to reject, as it would with a real one.
  app.onError(error => {
    throw error
  })

  return {
    fetch: async (request: Request) => app.fetch(request),
    /** Sets what happens to the next call of an endpoint. If set several times, each applies to one call, in order. */
    next: (key: Endpoint, fault: Fault) => void queueOf(key).push(fault),
    /** A test can change their data to simulate what residents and colleagues do. */
    projects,
    /** All calls that could be read, including rejected ones. */
    calls,
    /** The entries sent to the log service. */
    logs,
  }
}
