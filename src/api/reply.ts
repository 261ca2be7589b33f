// What a server's reply means.
import { toUint8Array } from 'js-base64'
import type { HttpReply } from '@/platform/host'
import { isRecord, toRecord } from '@/utils/values'
import { Failure, NO_ANSWER } from './failure'
import type { Endpoint } from './paths'
import { errorText } from './tips'

export type Answer =
  { ok: true; value: unknown } | { ok: false; value?: undefined; text: string; code?: unknown; body?: object }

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

/** Our servers write one of these at least, or nothing. */
const ENVELOPE = ['result', 'data', 'err_msg', 'msg']
const isForeign = (body: object) => Object.keys(body).length > 0 && !ENVELOPE.some(name => name in body)

/** The payment service has an envelope of its own. */
export function readReply(reply: HttpReply, fromPayment = false): Answer {
  const body = parse(reply.body)
  // An error page, a Wi-Fi's log-in page, a proxy's words: whatever it is, our server did not say it.
  if (!isRecord(body)) return { ok: false, text: NO_ANSWER }

  if (fromPayment) {
    if (body.Result === true) return { ok: true, value: body.Tag || true }
    return { ok: false, text: errorText(body.Tip), code: body.Tip, body }
  }

  const judged = body.result !== undefined && body.result !== null
  if (!judged && (reply.status < 200 || reply.status > 299 || isForeign(body)))
    return { ok: false, text: NO_ANSWER }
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

// ---- Some changes can succeed as a call, and yet nothing was done: the answer tells.

/** True, or a record with the number of the device that did it. */
const isYes = (answer: unknown) =>
  /^true$/i.test(String(answer)) || !!toRecord<{ DeviceId: number }>(answer).DeviceId
const isNotNo = (answer: unknown) => !/^(false|0)$/i.test(String(answer))
/** Some say in words what is wrong. */
const isNoText = (answer: unknown) => typeof answer !== 'string' || isYes(answer)

const changes: { [key in Endpoint]?: [isDone: (answer: unknown) => boolean, refusal?: string] } = {
  unbindController: [isYes, '设备没有执行'],
  sendToDeviceRateById: [isYes, '设备没有执行'],
  systemNotifyClose: [isYes, '设备没有执行'],
  closeBuildingAlarms: [isYes, '请刷新后重试'],
  closeDeviceAlarms: [isYes, '请刷新后重试'],
  abandonRenew: [isNotNo, '操作失败'],
  editdevicestatus: [isNotNo, '操作失败'],
  deviceMaintain: [isNotNo, '操作失败'],
  rebootdevice: [isNotNo, '操作失败'],
  devicereset: [isNoText],
}

/** Gives the answer, unless that is a no. */
export function accepted<Out>(key: Endpoint, answer: Out) {
  const [isDone, refusal = String(answer)] = changes[key] ?? [() => true]
  if (!isDone(answer)) throw new Failure(refusal, 'refused')
  return answer
}
