// The dashboard's requests. The app signs and sends them.
import { showToast } from 'vant'
import 'vant/es/toast/style'
import { tell } from './host'

/** What came of a request, as JSON text: the reply, or the text that says why there is none. */
export interface Answer {
  res: string
}

interface Options {
  method?: 'GET' | 'POST'
  /** To the platform. */
  isPM?: boolean
}

/** "brellinServer" for the project's server, or the address of the platform; then the path, the fields, the options. */
type Asked = [platform: string, url: string, data?: object | null, detail?: Options | null]

let sent = 0

function request(method: 'GET' | 'POST', timeout: number, [platform, url, data, detail]: Asked) {
  const id = ++sent
  return new Promise<Answer>((resolve, reject) => {
    const done = new AbortController()
    const clock = setTimeout(() => {
      done.abort()
      reject(new Error('请求超时'))
    }, timeout)
    // An answer comes as an event named after the path. Its id tells two requests of one path apart.
    const hear = ({ detail }: CustomEventInit<Answer & { id: number }>) => {
      if (detail?.id !== id) return
      clearTimeout(clock)
      done.abort()
      resolve(detail)
    }
    addEventListener(url, hear as EventListener, { signal: done.signal })
    const options = JSON.stringify({ method, ...detail })
    tell('request', { id, platform, url, data: JSON.stringify(data ?? {}), detail: options })
  })
}

export const requestGet = (...asked: Asked) =>
  request('GET', 10_000, asked).catch(error => {
    showToast('服务器开小差了~')
    throw error
  })

export const requestPost = (
  ...[platform, url, data, detail, timeout = 10_000]: [...Asked, timeout?: number]
) => request('POST', timeout, [platform, url, data, detail])
