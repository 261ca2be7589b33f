// Reports failed requests and script errors to the operating company's log service.
import { version as runtime } from 'vue'
import { host } from '@/platform/host'
import { LOG_TRACK_ADDR } from '@/utils/settings'
import { identity } from './identity'

/** Fields whose values may be reported, since they contain no personal data. */
const HARMLESS =
  'err_msg msg Tip page_index page_size device_type net_type status start end start_time end_time'.split(' ')
/** A code, a number or a time. Longer text could contain a name. */
const PLAIN = /^([a-z_]+|[-\d .:]+)$/i

/** Describes a record without its data: the field names at all levels, and for most values only their type. */
const outline = (record: unknown) =>
  JSON.stringify(record, (name, value) => {
    if (Array.isArray(value)) return value.slice(0, 20)
    if (typeof value === 'object' || (HARMLESS.includes(name) && PLAIN.test(value))) return value
    return typeof value === 'string' ? `text of ${value.length}` : typeof value
  })

async function track(topic: string, level: string, message: unknown, methodName = '', details = {}) {
  if (!LOG_TRACK_ADDR) return
  const { signIn, version } = identity()
  const [app, system] = await Promise.all([host.appInfo(), host.systemInfo()])
  const pairs = {
    __topic__: topic,
    methodName,
    Level: level,
    errorMessage: String(message),
    ...details,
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
  await host.http({ url: LOG_TRACK_ADDR + text.join(''), method: 'GET', timeout: 60_000 })
}

/** Reports in the background. If that fails, nobody is bothered with it. */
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

/** Reports an unexpected script error. */
export function reportFault(error: unknown) {
  logger.error('App.onError', error)
  if (import.meta.env.DEV) console.error(error)
}
