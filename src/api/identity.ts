// Who is signed in, as far as requests need to know. The session store provides it, since this folder must not import
// from there.

/** The platform server's response to a sign-in. */
export interface Account {
  userinfo: { adminid: number | string; phone?: string; is_pm?: number }
  accesstoken: string
  refresh_token: string
  /** 1: the operator manages the payment service. */
  is_pay_manage: number | string | boolean
}

/** What the platform server adds when the operator chooses a project. */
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

/**
 * Both responses, stored with all their fields. Parts are missing until the operator has signed in and chosen a
 * project.
 */
export type SignIn = Partial<Account & Choice>

interface Identity {
  signIn: SignIn
  /** The app's version: "2.8.70". */
  version: string
  /** Aborted when the operator signs in or out, or switches projects. */
  session: AbortSignal
}

/** Where a new access token comes from. `stored`: it was there already, e.g. because another browser tab has renewed it. */
export type TokenSource = 'server' | 'stored'

let source: () => Identity = () => ({ signIn: {}, version: '', session: new AbortController().signal })
let handleSignInExpiry: () => Promise<void> = async () => {}
let getNewToken: (token: string, justRenewed: boolean) => Promise<TokenSource> = async () => 'stored'

/**
 * Registers the session. `onExpired` is called when the operator must sign in again, `onTokenExpired` when a call needs
 * a new access token.
 */
export function provideIdentity(
  identity: () => Identity,
  onExpired: () => Promise<void>,
  onTokenExpired = getNewToken,
) {
  source = identity
  handleSignInExpiry = onExpired
  getNewToken = onTokenExpired
}

export const identity = () => source()

/** Makes a key for something that belongs to the current operator and project. */
export function scopedKey(...parts: unknown[]) {
  const { userinfo, project } = identity().signIn
  return JSON.stringify([userinfo?.adminid, project?.projectappid, ...parts])
}

export const signInExpired = () => handleSignInExpiry()

/**
 * Gets a new access token for a call whose token has expired. Pass `justRenewed` if the server has already renewed it
 * for this call: then the operator has to sign in again. Throws if there is no new token.
 */
export const replaceToken = (token: string, justRenewed: boolean) => getNewToken(token, justRenewed)
