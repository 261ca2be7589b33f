import { readNumbers } from '@/utils/values'
import { Failure } from './failure'
import { identity } from './identity'
import type { Endpoint } from './paths'

type Send = (key: Endpoint, fields?: object, id?: string | number, patience?: number) => Promise<unknown>

/** Signing and sending are fetched apart: the first page shows without them. */
let sender: () => Promise<{ send: Send }> = () => import('./request')

/** Web pages in frames hold no keys: the app sends their calls. */
export const provideSender = (send: Send) => void (sender = async () => ({ send }))

/** Which page of a list is asked for, from 1, and how long it is. */
export interface Paging {
  page_index: number
  page_size: number
}

/** The fields may be left out only where all of them may. */
type Arguments<In> = object extends In
  ? [fields?: In, id?: string | number]
  : [fields: In, id?: string | number]

/** The names of the numbers in a reply, however deep they stand. */
type NumbersIn<T> = T extends readonly (infer Row)[]
  ? NumbersIn<Row>
  : T extends object
    ? {
        [Name in keyof T]-?: (Extract<T[Name], number> extends never ? never : Name) | NumbersIn<T[Name]>
      }[keyof T]
    : never

/** For calls that hold everything up: on a connection that hangs they are given up soon, and can be tried again. */
export const SOON = 15_000

/**
 * Makes the call of an endpoint: what goes in, and what comes out. An `id` is appended to the path. `numbers` names the
 * numbers of the reply, which some servers write as texts.
 */
export const call =
  <In extends object = object, Out = unknown>(
    key: Endpoint,
    { numbers = [], patience }: { numbers?: (NumbersIn<Out> & string)[]; patience?: number } = {},
  ) =>
  async (...[fields, id]: Arguments<In>): Promise<Out> => {
    const { session } = identity()
    const { send } = await sender().catch(() => {
      throw new Failure('网络错误,请检查网络', 'unanswered')
    })
    if (session.aborted) throw new Failure('', 'cancelled')
    return readNumbers(await send(key, fields, id, patience), numbers) as Out
  }
