// Sends the requests of the dashboard, which holds neither keys nor tokens, as far as its pages need them.
import { askedFor, dashboardChanges, patienceOf } from '@/api/dashboard'
import { Failure, ifUnsent, texts } from '@/api/failure'
import type { Endpoint } from '@/api/paths'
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

/** The changes under way, by the device that each is about. */
const running = new Map<string, { asked: string; sent: Promise<unknown> }>()

/**
 * One thing at a time is done to a device, also by a page that was opened anew. The same once more gets the same answer.
 */
function inTurn(key: Endpoint, fields: Record<string, unknown>, send: () => Promise<unknown>) {
  const asked = key + JSON.stringify(fields)
  const device = String(fields.device_id ?? fields.device_ids ?? asked)
  const present = running.get(device)
  if (present && present.asked !== asked) throw new Failure('正在处理，请稍候', 'refused')
  const sent = present?.sent ?? send().finally(() => running.delete(device))
  running.set(device, { asked, sent })
  return sent
}

/**
 * Completes with the answer: the reply, or the text of the failure. What isn't valid JSON gets none. Of a change it also
 * tells the topic, and what came of it in words for an operator who has left the page; none, where nobody needs to hear.
 */
export async function relay({ id, platform, url, data, detail }: Partial<BridgeRequest>) {
  const [fields, options] = [parse(data), parse(detail)]
  if (!fields || !options) return
  const key = askedFor(platform, url, options.method ?? 'GET')
  const topic = key && dashboardChanges[key]
  const answer = (told: unknown, failed?: Failure['kind']) => ({
    action: url,
    payload: { id, failed, res: JSON.stringify(told) },
  })
  try {
    if (!key) throw new Failure(errorText('error_request_address'), 'refused')
    const ask = () => send(key, fields, undefined, patienceOf(key))
    const reply = await (topic ? inTurn(key, fields, ask).catch(ifUnsent) : ask())
    return { answer: answer(reply ?? {}), topic, text: '操作成功' }
  } catch (error) {
    if (!(error instanceof Failure)) throw error
    const { kind, message } = error
    const said = { refused: '操作失败，' + message, unanswered: texts.lost, cancelled: '' }
    return { answer: answer(message, kind), topic, text: said[kind] }
  }
}
