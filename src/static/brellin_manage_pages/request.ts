// The dashboard's calls. The app signs and sends them.
import { Failure } from '@/api/failure'
import { endpoint, type Endpoint } from '@/api/paths'
import { tell } from '@/platform/frame'
import { DOMAIN_AUTH_SERVER_ADDR, PATHS } from '@/utils/settings'
import { onHost } from './host'

/** What came of a request. */
export interface Answer {
  id: number
  /** The reply as JSON text, or the text that says why there is none. */
  res: string
  failed?: 'refused' | 'unanswered'
}

const PATIENCE = 10_000
const servers: Record<string, string> = { project: 'brellinServer', platform: DOMAIN_AUTH_SERVER_ADDR }

let sent = 0

/** Has the call of an endpoint sent; see `call`. */
export function send(key: Endpoint, fields: object = {}, place?: string | number, patience = PATIENCE) {
  const id = ++sent
  const { server, method, path, json } = endpoint(key, PATHS)
  const url = path + (place === undefined ? '' : '/' + encodeURIComponent(place))
  return new Promise<unknown>((resolve, reject) => {
    const done = new AbortController()
    const clock = setTimeout(() => {
      done.abort()
      reject(new Failure('服务器开小差了~', 'unanswered'))
    }, patience)
    // An answer comes as an event named after the path. Its id tells two requests of one path apart.
    const hear = (answer: Answer | null) => {
      if (answer?.id !== id) return
      clearTimeout(clock)
      done.abort()
      const value = JSON.parse(answer.res)
      if (answer.failed) reject(new Failure(value, answer.failed))
      else resolve(value)
    }
    onHost(url, hear, done.signal)
    const detail = JSON.stringify({ method, isPM: server === 'platform', headerJSON: json })
    tell('request', { id, platform: servers[server], url, data: JSON.stringify(fields), detail })
  })
}
