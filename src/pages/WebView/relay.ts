// Sends the requests of the dashboard, which holds neither keys nor tokens, as far as its pages need them.
import { load, texts } from '@/api/act'
import { askedFor, dashboardChanges, patienceOf } from '@/api/dashboard'
import { Failure } from '@/api/failure'
import { send } from '@/api/request'
import { errorText } from '@/api/tips'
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

function parse(text: string | null = null) {
  try {
    return toRecord<Record<string, unknown>>(JSON.parse(text ?? '{}'))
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

/**
 * Completes with the answer: the reply, or the text of the failure, and with the topic of what was changed. What isn't
 * valid JSON gets none.
 */
export async function relay({ id, platform, url, data, detail }: Partial<BridgeRequest>) {
  const [fields, options] = [parse(data), parse(detail)]
  if (!fields || !options) return
  const key = askedFor(platform, url, options.method ?? 'GET')
  const topic = key && dashboardChanges[key]
  const call = async () => {
    if (!key) throw new Failure(errorText('error_request_address'), 'refused')
    const ask = () => send(key, fields, undefined, patienceOf(key))
    return topic ? once(key + data, ask) : ask()
  }
  const { ok, value, text, lost } = await load(call, { silent: true })
  const failed = ok ? undefined : lost ? 'unanswered' : 'refused'
  const answer = { action: url, payload: { id, failed, res: JSON.stringify(ok ? (value ?? {}) : text) } }
  // Some servers refuse a change in a word of their own.
  return { answer, topic, text: lost ? texts.lost : value === 'False' ? '操作失败' : text }
}
