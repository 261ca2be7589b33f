// The payment service, where operators and projects enter themselves.
import { call, type Options } from './call'
import { identity } from './identity'
import type { Endpoint } from './paths'

/** A call that says who asks. What it is about travels as JSON text. */
function ask<In extends object, Out>(key: Endpoint, ...options: Options<Out>) {
  const send = call<{ uid?: number | string; biz_model: string }, Out>(key, ...options)
  return (about: In) => send({ uid: identity().signIn.userinfo?.adminid, biz_model: JSON.stringify(about) })
}

export const ProjectQuery = ask<{ project_id: string }, { merchant_name: string }>('projectQuery')
