// Single reports to the operating company's log service: failed requests and script errors.
import { version as runtime } from 'vue'
import { device } from '@/platform/device'
import { LOG_TRACK_ADDR } from '@/utils/settings'
import { identity } from './identity'

/** Names of fields that stay here. */
const SECRET =
  /^data$|^base64_|papers|account|token|code|ticket|sign|secret|key|pass|pwd|openid|user_?id|adminid|name|phone|card|desc|identity|face|photo|pic|image|img/i
const LONGEST = 300

/** A copy without secrets, pictures and what tells who somebody is. Texts that hold a record are looked into, too. */
function safe(value: unknown): unknown {
  if (Array.isArray(value)) return value.slice(0, 20).map(safe)
  if (typeof value === 'object' && value)
    return Object.fromEntries(
      Object.entries(value)
        .filter(([name]) => !SECRET.test(name))
        .map(([name, inner]) => [name, safe(inner)]),
    )
  if (typeof value !== 'string') return value
  try {
    if (/^\s*[{[]/.test(value)) return safe(JSON.parse(value))
  } catch {
    // An ordinary text after all.
  }
  return value.slice(0, LONGEST)
}

async function track(topic: string, level: string, message: unknown, methodName = '', more = {}) {
  if (!LOG_TRACK_ADDR) return
  const { signIn, version } = identity()
  const [app, system] = await Promise.all([device.appInfo(), device.systemInfo()])
  const pairs = {
    __topic__: topic,
    methodName,
    Level: level,
    errorMessage: String(message),
    ...more,
    uniVersion: runtime,
    launchLoadedTime: Math.round(performance.timeOrigin),
    appVersion: `App basic:${app.version} wgt:${version} versioncode:${app.versionCode}`,
    systemType: system.platform,
    systemVersion: system.system,
    deviceModel: system.model,
    userphone: signIn.userinfo?.phone,
    userprojectname: signIn.project?.projectname,
  }
  const text = Object.entries(pairs)
    .filter(([, value]) => value)
    .map(pair => '&' + pair.map(part => encodeURIComponent(String(part))).join('='))
  await device.http({ url: LOG_TRACK_ADDR + text.join(''), method: 'GET', timeout: 60_000 })
}

/** Nobody waits for a report, and a failed one is nobody's trouble. */
const send = (...entry: Parameters<typeof track>) => void track(...entry).catch(console.warn)

export const logger = {
  error: (topic: string, message: unknown, methodName?: string) => send(topic, 'error', message, methodName),
  warn: (topic: string, message: unknown, methodName?: string) => send(topic, 'warning', message, methodName),
  writeAjax(topic: string, url: string, fields: object, message: string, methodName: string, reply: unknown) {
    if (url.includes('check_version')) return
    send(topic, 'ajaxerror', message, methodName, {
      ajaxURL: url,
      ajaxParameter: JSON.stringify(safe(fields)),
      errorObj: JSON.stringify(safe(reply)),
    })
  },
}
