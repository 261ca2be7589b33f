// Defines the calls to the servers. The other files in this folder use it, with one line per endpoint.
import { readNumbers } from '@/utils/values'
import { Failure, throwNotLoaded } from './failure'
import { identity } from './identity'
import type { Endpoint } from './paths'

type Send = (key: Endpoint, fields?: object, id?: string | number, timeout?: number) => Promise<unknown>

/** The code that signs and sends is a separate chunk, because the first page is shown without it. */
let sender: () => Promise<{ send: Send }> = () => import('./request')

/** Replaces the sender. Web pages in frames can't sign requests, so they let the app send them. */
export const provideSender = (send: Send) => void (sender = async () => ({ send }))

/** Selects a page of a list. The first one has index 1. */
export interface Paging {
  page_index: number
  page_size: number
}

/** The fields of a call can only be omitted if all of them are optional. */
type Arguments<In> = object extends In
  ? [fields?: In, id?: string | number]
  : [fields: In, id?: string | number]

/** The names of all number fields in a response, at any depth. Fields that may also hold text are left out. */
type NumbersIn<T> = T extends readonly (infer Row)[]
  ? NumbersIn<Row>
  : T extends object
    ? {
        [Name in keyof T & string]-?: NonNullable<T[Name]> extends number ? Name : NumbersIn<T[Name]>
      }[keyof T & string]
    : never

/**
 * Some servers send numbers as text. So each call lists the number fields of its response, to have them converted:
 * `{ count: Number }`.
 */
export type Numbers<Reply> = Record<NumbersIn<Reply>, NumberConstructor>

/** Turns a `numbers` object into the type of its record, so that the fields needn't be listed twice. */
export type NumberFields<Names> = { [name in keyof Names]: number }

/** `numbers` can only be omitted if the response has no number fields. */
export type Options<Out> = [NumbersIn<Out>] extends [never]
  ? [options?: { numbers?: undefined; timeout?: number }]
  : [options: { numbers: Numbers<Out>; timeout?: number }]

/**
 * A short timeout in ms, for calls that the operator has to wait for: if the connection hangs, they can soon try again.
 */
export const SHORT_TIMEOUT = 15_000
/** The same for calls where the server waits for a device. */
export const DEVICE_TIMEOUT = 30_000

/**
 * Defines the call of an endpoint, with the types of its fields and of its response. An `id` is appended to the path.
 */
export const call =
  <In extends object = object, Out = unknown>(key: Endpoint, ...[{ numbers, timeout } = {}]: Options<Out>) =>
  async (...[fields, id]: Arguments<In>): Promise<Out> => {
    const { session } = identity()
    const { send } = await sender().catch(throwNotLoaded)
    if (session.aborted) throw new Failure('', 'cancelled')
    const reply = await send(key, fields, id, timeout)
    if (numbers) readNumbers(reply, numbers)
    return reply as Out
  }
