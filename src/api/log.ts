// Single reports to the operating company's log service: failed requests and script errors.
import { version as runtime } from 'vue'
import { device } from '@/platform/device'
import { LOG_TRACK_ADDR } from '@/utils/settings'
import { identity } from './identity'

/** The fields whose values are reported, too: none tells of a person. */
const HARMLESS =
  'err_msg msg Tip page_index page_size device_type net_type status start end start_time end_time'.split(' ')
/** A code, a number or a time. A sentence could hold a name. */
const PLAIN = /^([a-z_]+|[-\d .:]+)$/i

/** The names of a record's fields, also of nested ones. Of most values it only says what kind they are. */
const outline = (record: unknown) =>
  JSON.stringify(record, (name, value) => {
    if (Array.isArray(value)) return value.slice(0, 20)
    if (typeof value === 'object' || (HARMLESS.includes(name) && PLAIN.test(value))) return value
    return typeof value === 'string' ? `text of ${value.length}` : typeof value
  })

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
      ajaxParameter: outline(fields),
      errorObj: outline(reply),
    })
  },
}

/** A script error: nobody has foreseen it. */
export function reportFault(error: unknown) {
  logger.error('App.onError', error)
  if (import.meta.env.DEV) console.error(error)
}
