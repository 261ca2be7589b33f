// Reads a server's response: the envelope, the data in it, and whether a change was really made.
import { toUint8Array } from 'js-base64'
import type { HttpReply } from '@/platform/host-types'
import { isRecord, toRecord } from '@/utils/values'
import { errorText } from './error-messages'
import { Failure, NO_ANSWER } from './failure'
import type { Endpoint } from './paths'

export type Answer =
  { ok: true; value: unknown } | { ok: false; value?: undefined; text: string; code?: unknown; body?: object }

/** Parses text that contains an object or a list of objects as JSON, and leaves any other text as it is. */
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

/** Our servers' responses have at least one of these fields, unless they are empty objects. */
const ENVELOPE = ['result', 'data', 'err_msg', 'msg']
const isForeign = (body: object) => Object.keys(body).length > 0 && !ENVELOPE.some(name => name in body)

/** Decodes a response. The payment service has an envelope of its own. */
export function readReply(reply: HttpReply, fromPayment = false): Answer {
  const body = parse(reply.body)
  // Not from our server, but an error page, the login page of a Wi-Fi network, or a proxy's message.
  if (!isRecord(body)) return { ok: false, text: NO_ANSWER }

  if (fromPayment) {
    if (body.Result === true) return { ok: true, value: body.Tag || true }
    return { ok: false, text: errorText(body.Tip), code: body.Tip, body }
  }

  const hasResult = body.result !== undefined && body.result !== null
  if (!hasResult && (reply.status < 200 || reply.status > 299 || isForeign(body)))
    return { ok: false, text: NO_ANSWER }
  if (hasResult ? !body.result : body.msg && body.err_msg) {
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

// ---- Some servers report success although nothing was changed. Only the returned data tells.

/** "true", or a record with the number of the device that executed the command. */
const isYes = (answer: unknown) =>
  /^true$/i.test(String(answer)) || !!toRecord<{ DeviceId: number }>(answer).DeviceId
const isNotNo = (answer: unknown) => !/^(false|0)$/i.test(String(answer))
/** Some endpoints return an error message as data. */
const isNoErrorMessage = (answer: unknown) => typeof answer !== 'string' || isYes(answer)

const changes: { [key in Endpoint]?: [isDone: (answer: unknown) => boolean, message?: string] } = {
  unbindController: [isYes, '设备没有执行'],
  sendToDeviceRateById: [isYes, '设备没有执行'],
  systemNotifyClose: [isYes, '设备没有执行'],
  closeBuildingAlarms: [isYes, '请刷新后重试'],
  closeDeviceAlarms: [isYes, '请刷新后重试'],
  abandonRenew: [isNotNo, '操作失败'],
  editdevicestatus: [isNotNo, '操作失败'],
  deviceMaintain: [isNotNo, '操作失败'],
  rebootdevice: [isNotNo, '操作失败'],
  devicereset: [isNoErrorMessage],
}

/** Returns the data of a response, or throws if it means that nothing was changed. */
export function requireDone<Out>(key: Endpoint, answer: Out) {
  const [isDone, message = String(answer)] = changes[key] ?? [() => true]
  if (!isDone(answer)) throw new Failure(message, 'refused')
  return answer
}
