// Sends the requests of the dashboard, which has neither keys nor tokens. Only the endpoints that its pages need are
// allowed.
import { dashboardChanges, findEndpoint, timeoutOf } from '@/api/dashboard'
import { errorText } from '@/api/error-messages'
import { Failure, texts, throwIfUnsent } from '@/api/failure'
import type { Endpoint } from '@/api/paths'
import { send } from '@/api/request'
import { toRecord } from '@/utils/values'

export interface BridgeRequest {
  /** Identifies the request. It is sent back with the response. */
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

/** The changes that are running, by device. */
const runningChanges = new Map<string, { request: string; response: Promise<unknown> }>()

/**
 * Runs only one change at a time for each device, even if the dashboard was opened again meanwhile. If the same change
 * is requested twice, it is sent once, and both requests get its response.
 */
function runAlone(key: Endpoint, fields: Record<string, unknown>, send: () => Promise<unknown>) {
  const request = key + JSON.stringify(fields)
  const device = String(fields.device_id ?? fields.device_ids ?? request)
  const runningChange = runningChanges.get(device)
  if (runningChange && runningChange.request !== request) throw new Failure('正在处理，请稍候', 'refused')
  const response = runningChange?.response ?? send().finally(() => runningChanges.delete(device))
  runningChanges.set(device, { request, response })
  return response
}

/**
 * Sends a request. Returns the `answer` for the dashboard, with the response or the reason for a failure. If the
 * request isn't valid JSON, returns undefined.
 *
 * For a change, it also returns the `topic`, and the result as a `text` for operators who have left the page. The text
 * is empty if they needn't know.
 */
export async function relay({ id, platform, url, data, detail }: Partial<BridgeRequest>) {
  const [fields, options] = [parse(data), parse(detail)]
  if (!fields || !options) return
  const key = findEndpoint(platform, url, options.method ?? 'GET')
  const topic = key && dashboardChanges[key]
  const answer = (result: unknown, failed?: Failure['kind']) => ({
    action: url,
    payload: { id, failed, res: JSON.stringify(result) },
  })
  try {
    if (!key) throw new Failure(errorText('error_request_address'), 'refused')
    const attempt = () => send(key, fields, undefined, timeoutOf(key))
    const reply = await (topic ? runAlone(key, fields, attempt).catch(throwIfUnsent) : attempt())
    return { answer: answer(reply ?? {}), topic, text: '操作成功' }
  } catch (error) {
    if (!(error instanceof Failure)) throw error
    const { kind, message } = error
    const text = kind === 'refused' ? '操作失败，' + message : kind === 'unanswered' ? texts.lost : ''
    return { answer: answer(message, kind), topic, text }
  }
}
