// Sends the requests of the dashboard. It passes them to the app, which signs them.
import { dashboardChanges, findEndpoint, requestOf, timeoutOf } from '@/api/dashboard'
import { Failure } from '@/api/failure'
import type { Endpoint } from '@/api/paths'
import { postToApp } from '@/platform/frame'
import { onHost } from './host'

/** The app's response to a request. */
export interface Answer {
  id: number
  /** The server's response, or an error message. Both are JSON text. */
  res: string
  failed?: Failure['kind']
}

let lastId = 0

/** Lets the app send the request for an endpoint; see `provideSender`. */
export function send(key: Endpoint, fields: object = {}) {
  const { platform, url, method } = requestOf(key)
  if (!findEndpoint(platform, url, method)) throw new Error(`${key} is missing in api/dashboard.ts`)
  const id = ++lastId
  return new Promise<unknown>((resolve, reject) => {
    const controller = new AbortController()
    const timer = setTimeout(() => {
      controller.abort()
      reject(new Failure('服务器开小差了~', 'unanswered'))
    }, timeoutOf(key))
    // A response arrives as an event that is named after the path. Check the id, because there can be several requests
    // with the same path.
    const handleAnswer = (answer: Answer | null) => {
      if (answer?.id !== id) return
      clearTimeout(timer)
      controller.abort()
      const value = JSON.parse(answer.res)
      // If a server has no data, it may return the reason as text. Otherwise, an endpoint that only reads
      // returns no text, except for "[]", which is an empty list.
      const isReason = typeof value === 'string' && !value.startsWith('[') && !(key in dashboardChanges)
      const reason = value === 'null' ? '暂无数据' : value
      if (answer.failed || isReason) reject(new Failure(reason, answer.failed ?? 'refused'))
      else resolve(value)
    }
    onHost(url, handleAnswer, controller.signal)
    postToApp('request', {
      id,
      platform,
      url,
      data: JSON.stringify(fields),
      detail: JSON.stringify({ method }),
    })
  })
}
