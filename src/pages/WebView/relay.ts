// Sends the requests of the dashboard, which holds neither keys nor tokens. It can ask the project's server and the
// platform, and only for what lies below their addresses.
import { load } from '@/api/act'
import { Failure } from '@/api/failure'
import { identity } from '@/api/identity'
import { Request, type RequestOptions } from '@/api/request'
import { errorText } from '@/api/tips'
import { DOMAIN_AUTH_SERVER_ADDR } from '@/utils/settings'
import { toRecord } from '@/utils/values'

export interface BridgeRequest {
  /** Comes back with the answer. */
  id: number
  /** "brellinServer" for the project's server, or the address of the platform. */
  platform: string
  /** The path. */
  url: string
  /** The fields, as JSON text. */
  data: string | null
  /** The options, as JSON text. */
  detail: string | null
}

/** Plain words between single slashes: such a path leads nowhere but down. */
const PATH = /^(\/[\w-]+(\.[\w-]+)*)+$/

async function send(
  { platform, url }: Partial<BridgeRequest>,
  fields: object,
  options: Partial<RequestOptions>,
) {
  const { method = 'GET', headerJSON } = options
  const isPM = platform === DOMAIN_AUTH_SERVER_ADDR
  const base = isPM ? platform : platform === 'brellinServer' && identity().signIn.project?.server_addr
  if (!base || !PATH.test(String(url)) || !['GET', 'POST'].includes(method))
    throw new Failure(errorText('error_request_address'), 'refused')
  return Request(base + url, fields, { method, isPM, headerJSON })
}

function parse(text: string | null = null) {
  try {
    return toRecord(JSON.parse(text ?? '{}'))
  } catch {
    return undefined
  }
}

/** The changes under way. Asked for once more, perhaps by a page that was opened anew, one gets the same answer. */
const running = new Map<string, Promise<unknown>>()

function once(asked: string, send: () => Promise<unknown>) {
  const sent = running.get(asked) ?? send().finally(() => running.delete(asked))
  running.set(asked, sent)
  return sent
}

/** Completes with the answer: the reply, or the text of the failure. What isn't valid JSON gets none. */
export async function relay(asked: Partial<BridgeRequest>) {
  const [fields, options] = [parse(asked.data), parse(asked.detail)]
  if (!fields || !options) return
  const { id, ...what } = asked
  const call = () => send(asked, fields, options)
  const { ok, value, text, lost } = await load(
    () =>
      (options as Partial<RequestOptions>).method === 'POST' ? once(JSON.stringify(what), call) : call(),
    { silent: true },
  )
  const failed = ok ? undefined : lost ? 'unanswered' : 'refused'
  return { action: asked.url, payload: { id, failed, res: JSON.stringify(ok ? (value ?? {}) : text) } }
}
