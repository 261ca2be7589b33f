// The records of the signed-in operator, and what a request needs to know of them.

/** What the platform server tells of an operator who signs in. */
export interface Account {
  userinfo: { adminid: number | string; phone?: string; is_pm?: number }
  accesstoken: string
  refresh_token: string
  /** 1: manages the payment service. */
  is_pay_manage: number | string | boolean
}

/** What it adds once they have chosen a project. */
export interface Choice {
  openid: string
  project: {
    projectappid: string
    projectname: string
    server_addr: string
    session_secret?: string
    server_app_id?: string
    appsecret?: string
  }
}

/** Both are kept whole, as far as they have come. */
export type SignIn = Partial<Account & Choice>

interface Identity {
  signIn: SignIn
  /** The app's version text. */
  version: string
  /** Aborted by the next sign-in, sign-out or project choice. */
  session: AbortSignal
}

let source: () => Identity = () => ({ signIn: {}, version: '', session: new AbortController().signal })
let expired: () => Promise<void> = async () => {}
let replace: (token: string, renewed: boolean) => Promise<boolean> = async () => false

/** The session tells here who is signed in, and what happens when the servers no longer know them, or their token. */
export function provideIdentity(
  identity: () => Identity,
  onExpired: () => Promise<void>,
  onTokenExpired = replace,
) {
  source = identity
  expired = onExpired
  replace = onTokenExpired
}

export const identity = () => source()

/** Whatever is remembered under this belongs to the operator and the project of now: others have their own. */
export function ownKey(...about: unknown[]) {
  const { userinfo, project } = identity().signIn
  return JSON.stringify([userinfo?.adminid, project?.projectappid, ...about])
}

export const signInExpired = () => expired()

/**
 * For a call whose token has expired: completes once there is another one, and tells whether the server has renewed it.
 * Where it was `renewed` for this call already, the operator signs in again.
 */
export const replaceToken = (token: string, renewed: boolean) => replace(token, renewed)
