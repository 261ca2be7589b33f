// Defines how the sandbox answers the calls of an endpoint. The features are in features/.
import type { Endpoint } from '../src/api/paths'
import type { Operator, Project } from './data'
import type { Fields, Values } from './fields'
import { refuse } from './protocol'

export interface Caller {
  /** Missing in the few calls that need no sign-in. */
  operator: Operator
  /** The chosen project. Calls to the platform server may come without one. */
  project: Project
  accesstoken: string
}

export interface Call<F extends Fields = Fields> extends Caller {
  fields: Values<F>
  projects: Project[]
  /** The scheme and host at which the app has called the sandbox. */
  origin: string
  /** The settings of the build. */
  env: Record<string, string | undefined>
}

/** Returns the data of the response. To reject a request, call `refuse('error_…')`. */
export type Reply<F extends Fields, Data = unknown> = (call: Call<F>) => Data

export const answers = new Map<Endpoint, { fields: Fields; reply: Reply<Fields> }>()

/**
 * The type of a response as servers write it: numbers can be texts, an empty list can be "[]" or missing, and if the
 * app's call returns true, there is no data.
 */
type ServerFormat<T> = unknown extends T
  ? unknown
  : T extends number
    ? number | string
    : T extends (infer Row)[]
      ? ServerFormat<Row>[] | '[]' | undefined
      : T extends object
        ? { [Field in keyof Required<T>]: ServerFormat<T[Field]> }
        : T extends true
          ? true | undefined
          : T

/** A call of the app, and the response that it expects. */
export type AppCall = (...fields: never[]) => Promise<unknown>
export type ServerResponse<C extends AppCall> = ServerFormat<Awaited<ReturnType<C>>>

/**
 * Defines the answer of an endpoint. The type of the app's call checks it: `answer<typeof
 * GetGatewayList>()('gatewayslist', …)`. The response must contain all fields of that type; set those that the server
 * leaves out to undefined.
 */
export const answer =
  <C extends AppCall>() =>
  <F extends Fields>(key: Endpoint, fields: F, reply: Reply<F, ServerResponse<C>>) =>
    void answers.set(key, { fields, reply: reply as Reply<Fields> })

/** Rejects operators without this permission. If there are several, one is enough. */
export const needs =
  <F extends Fields, Data>(permission: number | number[], reply: Reply<F, Data>): Reply<F, Data> =>
  call =>
    [permission].flat().some(code => call.operator.permissions.includes(code))
      ? reply(call)
      : refuse('error_permission_denied')
