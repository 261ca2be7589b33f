// What a server's reply means.
import { toUint8Array } from 'js-base64'
import type { HttpReply } from '@/platform/host'
import { isRecord } from '@/utils/values'
import { NO_ANSWER } from './failure'
import { errorText } from './tips'

type Outcome = { ok: true; value: unknown } | { ok: false; text: string; code?: unknown; body?: object }

/** Text that holds a record or a list of records is read as JSON; anything else stays a text. */
function decode(data: unknown) {
  const text = new TextDecoder('utf-8', { fatal: true }).decode(toUint8Array(data as string))
  try {
    return text.includes('{') ? JSON.parse(text) : text
  } catch {
    return text
  }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** The payment service has an envelope of its own. */
export function readReply(reply: HttpReply, fromPayment = false): Outcome {
  const body = parse(reply.body)
  // An error page, a Wi-Fi's log-in page, a proxy's words: whatever it is, our server did not say it.
  if (!isRecord(body)) return { ok: false, text: NO_ANSWER }

  if (fromPayment) {
    if (body.Result === true) return { ok: true, value: body.Tag || true }
    return { ok: false, text: errorText(body.Tip), code: body.Tip, body }
  }

  const judged = body.result !== undefined && body.result !== null
  if (!judged && (reply.status < 200 || reply.status > 299)) return { ok: false, text: NO_ANSWER }
  if (judged ? !body.result : body.msg && body.err_msg) {
    const code = body.err_msg || body.msg
    return { ok: false, text: errorText(code), code, body }
  }
  if (body.data === undefined || body.data === null || body.data === '') return { ok: true, value: true }
  try {
    return { ok: true, value: decode(body.data) }
  } catch {
    return { ok: false, text: NO_ANSWER }
  }
}
