// What the files of this folder are made with: each call is one line.
import { readNumbers } from '@/utils/values'
import { Failure, notLoaded } from './failure'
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

/** The names of the numbers in a reply, however deep they stand. What may be a text as well stays as it comes. */
type NumbersIn<T> = T extends readonly (infer Row)[]
  ? NumbersIn<Row>
  : T extends object
    ? {
        [Name in keyof T & string]-?: NonNullable<T[Name]> extends number ? Name : NumbersIn<T[Name]>
      }[keyof T & string]
    : never

/** Some servers write numbers as texts. So a call names all that its reply holds: `{ count: Number }`. */
export type Numbers<Reply> = Record<NumbersIn<Reply>, NumberConstructor>

/** The record that such names make, for one that holds little else: its numbers are written once. */
export type Figures<Names> = { [name in keyof Names]: number }

/** `numbers` may be left out only where there are none. */
export type Options<Out> = [NumbersIn<Out>] extends [never]
  ? [options?: { numbers?: undefined; patience?: number }]
  : [options: { numbers: Numbers<Out>; patience?: number }]

/** For calls that hold everything up: on a connection that hangs they are given up soon, and can be tried again. */
export const SOON = 15_000
/** The same where the server waits for a device. */
export const SOON_BY_DEVICE = 30_000

/** Makes the call of an endpoint: what goes in, and what comes out. An `id` is appended to the path. */
export const call =
  <In extends object = object, Out = unknown>(key: Endpoint, ...[{ numbers, patience } = {}]: Options<Out>) =>
  async (...[fields, id]: Arguments<In>): Promise<Out> => {
    const { session } = identity()
    const { send } = await sender().catch(notLoaded)
    if (session.aborted) throw new Failure('', 'cancelled')
    const reply = await send(key, fields, id, patience)
    if (numbers) readNumbers(reply, numbers)
    return reply as Out
  }
