import { Failure } from './failure'
import { identity } from './identity'
import type { Endpoint } from './paths'

/** Signing and sending are fetched apart: the first page shows without them. */
const sender = () => import('./request')

/** Which page of a list is asked for, from 1, and how long it is. */
export interface Paging {
  page_index: number
  page_size: number
}

/** The fields may be left out only where all of them may. */
type Arguments<In> = object extends In
  ? [fields?: In, id?: string | number]
  : [fields: In, id?: string | number]

/** Makes the call of an endpoint: what goes in, and what comes out. An `id` is appended to the path. */
export const call =
  <In extends object = object, Out = unknown>(key: Endpoint) =>
  async (...[fields, id]: Arguments<In>): Promise<Out> => {
    const { session } = identity()
    const { send } = await sender().catch(() => {
      throw new Failure('网络错误,请检查网络', 'unanswered')
    })
    if (session.aborted) throw new Failure('', 'cancelled')
    return send(key, fields, id)
  }
