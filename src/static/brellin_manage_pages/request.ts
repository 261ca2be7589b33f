// The dashboard's calls. The app signs and sends them.
import { askedFor, dashboardChanges, patienceOf, requestOf } from '@/api/dashboard'
import { Failure } from '@/api/failure'
import type { Endpoint } from '@/api/paths'
import { tell } from '@/platform/frame'
import { onHost } from './host'

/** What came of a request. */
export interface Answer {
  id: number
  /** The reply as JSON text, or the text that says why there is none. */
  res: string
  failed?: Failure['kind']
}

let sent = 0

/** Has the call of an endpoint sent; see `call`. */
export function send(key: Endpoint, fields: object = {}) {
  const { platform, url, method } = requestOf(key)
  if (!askedFor(platform, url, method)) throw new Error(`${key} is missing in api/dashboard.ts`)
  const id = ++sent
  return new Promise<unknown>((resolve, reject) => {
    const done = new AbortController()
    const clock = setTimeout(() => {
      done.abort()
      reject(new Failure('服务器开小差了~', 'unanswered'))
    }, patienceOf(key))
    // An answer comes as an event named after the path. Its id tells two requests of one path apart.
    const hear = (answer: Answer | null) => {
      if (answer?.id !== id) return
      clearTimeout(clock)
      done.abort()
      const value = JSON.parse(answer.res)
      // Nothing that is read here is a text: some servers say so why there is nothing.
      const isReason = typeof value === 'string' && !value.startsWith('[') && !(key in dashboardChanges)
      const reason = value === 'null' ? '暂无数据' : value
      if (answer.failed || isReason) reject(new Failure(reason, answer.failed ?? 'refused'))
      else resolve(value)
    }
    onHost(url, hear, done.signal)
    tell('request', { id, platform, url, data: JSON.stringify(fields), detail: JSON.stringify({ method }) })
  })
}
