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
export type Reply<F extends Fields> = (call: Call<F>) => unknown

export const answers = new Map<Endpoint, { fields: Fields; reply: Reply<Fields> }>()

export function answer<F extends Fields>(key: Endpoint, fields: F, reply: Reply<F>) {
  answers.set(key, { fields, reply: reply as Reply<Fields> })
}

/** Only for operators who hold this permission; of several, one is enough. */
export const needs =
  <F extends Fields>(permission: number | number[], reply: Reply<F>): Reply<F> =>
  call =>
    [permission].flat().some(code => call.operator.permissions.includes(code))
      ? reply(call)
      : refuse('error_permission_denied')
