// How a feature answers the calls of an endpoint; see features/.
import type { Endpoint } from '../src/api/paths'
import type { Operator, Project } from './data'
import type { Fields, Values } from './fields'
import { refuse } from './wire'

export interface Caller {
  /** Not there in the few calls that need no sign-in. */
  operator: Operator
  /** The one that the operator has chosen; the platform is also called without. */
  project: Project
  accesstoken: string
}

export interface Call<F extends Fields = Fields> extends Caller {
  fields: Values<F>
  projects: Project[]
  /** Scheme and host under which the app reached the sandbox. */
  origin: string
  /** The settings of the build. */
  env: Record<string, string | undefined>
}

/** What it returns is the reply's payload; `refuse('error_…')` in it refuses the call. */
export type Reply<F extends Fields, Told = unknown> = (call: Call<F>) => Told

export const answers = new Map<Endpoint, { fields: Fields; reply: Reply<Fields> }>()

/**
 * As servers write it: some numbers as texts, an empty list as "[]" or not at all, and nothing where the app's call gives
 * true.
 */
type Written<T> = unknown extends T
  ? unknown
  : T extends number
    ? number | string
    : T extends (infer Row)[]
      ? Written<Row>[] | '[]' | undefined
      : T extends object
        ? { [Field in keyof Required<T>]: Written<T[Field]> }
        : T extends true
          ? true | undefined
          : T

/** One of the app's calls, and what it is told. */
export type Asks = (...fields: never[]) => Promise<unknown>
export type Told<Asked extends Asks> = Written<Awaited<ReturnType<Asked>>>

/**
 * How an endpoint is answered, held against the app's call: `answer<typeof GetGatewayList>()('gatewayslist', …)`. It names
 * every field that the call does, also one that it leaves out (`undefined`).
 */
export const answer =
  <Asked extends Asks>() =>
  <F extends Fields>(key: Endpoint, fields: F, reply: Reply<F, Told<Asked>>) =>
    void answers.set(key, { fields, reply: reply as Reply<Fields> })

/** Only for operators who hold this permission; of several, one is enough. */
export const needs =
  <F extends Fields, Told>(permission: number | number[], reply: Reply<F, Told>): Reply<F, Told> =>
  call =>
    [permission].flat().some(code => call.operator.permissions.includes(code))
      ? reply(call)
      : refuse('error_permission_denied')
