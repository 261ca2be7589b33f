import { Failure } from './failure'
import { identity } from './identity'
import type { Endpoint } from './paths'

/** Signing and sending are fetched apart: the first page shows without them. */
export const sender = () => import('./request')

/** Makes the call of an endpoint: what goes in, and what comes out. An `id` is appended to the path. */
export const call =
  <In extends object = object, Out = unknown>(key: Endpoint) =>
  async (fields?: In, id?: string | number): Promise<Out> => {
    const { session } = identity()
    const { send } = await sender().catch(() => {
      throw new Failure('网络错误,请检查网络', 'unanswered')
    })
    if (session.aborted) throw new Failure('', 'cancelled')
    return send(key, fields, id)
  }
