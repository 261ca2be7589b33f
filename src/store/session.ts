// Signing in and out, renewing the sign-in, choosing a project, and the launch of the app.
import { Failure, isSignError, NO_ANSWER, throwIfFormClosed } from '@/api/failure'
import { provideIdentity, type SignIn, type TokenSource } from '@/api/identity'
import { logger } from '@/api/log'
import { GetUserInfo, type Operator } from '@/api/operator'
import { Login, RefreshToken, SelectProject } from '@/api/platform'
import { endQuestions, feedback, showBusy, toast } from '@/platform/feedback'
import { host, reloadApp } from '@/platform/host'
import { lockInAllTabs } from '@/platform/locks'
import { currentForm, openFirst, relaunch, topPage } from '@/platform/pages'
import { onStoredElsewhere, secrets, storage, tabStorage } from '@/platform/storage'
import { ADMIN_HOME_SETTING_ID } from '@/utils/settings'
import { pause } from '@/utils/timing'
import { isRecord } from '@/utils/values'
import { pinia, resetProjectData, useRootStore } from '.'
import { useCommonData } from './common-data'

export const HOME = '/views/Home/Home'
export const LOGIN = '/views/Login/Login'
export const CUT_PROJECT = '/views/Login/CutProject/CutProject'

const root = useRootStore(pinia)

// ---- The session. It ends when the operator signs in or out, or switches projects. All its requests are cancelled
// then.

let session = new AbortController()

function beginSession() {
  session.abort()
  session = new AbortController()
  endQuestions()
  operator = lastRefresh = undefined
  root.operatorLoaded = false
  root.projectInfo = {}
  resetProjectData()
}

// ---- The stored sign-in. All browser tabs share it. Each works with its own copy, `root.userSystemInfo`, and can be in
// another project.

/** The stored sign-in, as this tab last read or wrote it. */
let stored: SignIn = {}

/** Stores the sign-in. If the device can't store it, the operator can work on, but the previous one is still stored. */
const store = (record: SignIn) =>
  secrets.set('userSystemInfo', record).then(
    () => void (stored = record),
    error => logger.error('userSystemInfo', error),
  )

/** Reads `stored` again. Returns whether another tab has signed in or out, or renewed the sign-in. */
async function readStored() {
  const { accesstoken } = stored
  stored = (await secrets.get<SignIn>('userSystemInfo')) ?? stored
  return stored.accesstoken !== accesstoken
}

/** The id of the operator who is signed in, or an empty text. */
const operatorId = ({ userinfo } = root.userSystemInfo) => String(userinfo?.adminid ?? '')

/**
 * Takes over the tokens if another tab has renewed them, and returns whether it has. If another operator has signed in
 * there, or nobody is signed in any more, reloads the app instead of returning.
 */
async function adoptNewerTokens(signal: AbortSignal) {
  const isNewer = await readStored()
  if (signal.aborted) throw new Failure('', 'cancelled')
  if (!isNewer) return false
  if (operatorId(stored) !== operatorId()) return reloadApp()
  const { accesstoken, refresh_token } = stored
  root.userSystemInfo = { ...root.userSystemInfo, accesstoken, refresh_token }
  return true
}

/**
 * Merges a response into the stored sign-in, and returns this tab's sign-in with the same changes. So renewing the
 * tokens doesn't undo the choice of another project in another tab, and choosing a project doesn't undo a renewal.
 */
async function storeChanges(reply: SignIn): Promise<SignIn> {
  const { signal } = session
  await adoptNewerTokens(signal)
  // If the device couldn't store this sign-in, it still has the one of the previous operator.
  const isOwn = operatorId(stored) === operatorId()
  await store({ ...(isOwn ? stored : root.userSystemInfo), ...reply })
  if (signal.aborted) throw new Failure('', 'cancelled')
  return { ...root.userSystemInfo, ...reply }
}

// ---- Signing in and out

/** Checks that a response is an object, as all sign-in responses must be. */
function asRecord<T>(reply: T): T {
  if (isRecord(reply)) return reply
  throw new Failure(NO_ANSWER, 'unanswered')
}

/** Remembers who uses this browser tab. If another operator signs in from another tab, this one asks before it goes on. */
const rememberOperator = () => tabStorage.set('operator', operatorId())

/** The operator has been told that the account has changed, and continues with it. */
export function continueAsOther() {
  root.isOtherOperator = false
  rememberOperator()
  return finishLaunch()
}

export async function signIn(phone: string, code: string) {
  const reply = await Login({ phone, code })
  asRecord(asRecord(reply).userinfo)
  await store(reply)
  beginSession()
  root.userSystemInfo = reply
  root.changeUserInfo({})
  rememberOperator()
}

/** Switches to another project. If the operator leaves the page before the response arrives, the project stays. */
export async function chooseProject(projectid: number) {
  const form = currentForm()
  const reply = asRecord(await SelectProject({ projectid }))
  asRecord(reply.project)
  throwIfFormClosed(form)
  const changed = await storeChanges(reply)
  beginSession()
  root.userSystemInfo = changed
  // Preload the buildings for pages where a place is chosen. Signing in doesn't wait for them.
  import('./device-admin').then(({ useDeviceAdmin }) => useDeviceAdmin().GetBuildingInfo(), console.warn)
}

/** Clears the sign-in, in memory and on the device. */
async function forgetOperator() {
  const isSignedIn = !!root.userSystemInfo.userinfo
  if (isSignedIn) beginSession()
  root.userSystemInfo = {}
  if (root.userInfo.id) root.changeUserInfo({})
  if (isSignedIn) await store({})
}

let signingOut: Promise<void> | undefined

/** Signs out and opens the sign-in page, only once even if several responses demand it. */
export function signOut(reason?: string) {
  signingOut ??= forgetOperator()
    .then(() => relaunch(LOGIN))
    .then(() => {
      settleLaunch()
      if (reason) toast(reason)
    })
    .finally(() => (signingOut = undefined))
  return signingOut
}

const EXPIRED = '登录超时，请重新登录'

/** If another tab has stored a newer sign-in, reload the app with that one. Signing out would delete it. */
const signInExpired = async () => ((await readStored()) ? reloadApp() : signOut(EXPIRED))

// ---- Renewing the sign-in. The open pages stay, with everything that was typed.

/**
 * Returns the reason if the server refuses. Throws if there was no response or the phone's clock is wrong, because the
 * sign-in may still be valid then.
 */
async function renewByServer() {
  try {
    const { adminid } = root.userSystemInfo.userinfo!
    root.userSystemInfo = await storeChanges(asRecord(await RefreshToken({ adminid })))
  } catch (error) {
    if (!(error instanceof Failure) || error.kind !== 'refused' || isSignError(error.code)) throw error
    return error.code === 'login_timeout' ? EXPIRED : error.message
  }
}

/**
 * Replaces an expired sign-in. If that is impossible, opens the sign-in page or the list of projects, and throws.
 *
 * The server may accept a refresh token only once. So only one browser tab renews the sign-in at a time, and the others
 * then take over the new tokens.
 */
async function replaceSignIn(justRenewed: boolean): Promise<TokenSource> {
  const { signal } = session
  const unlock = await lockInAllTabs('renewal')
  try {
    if (await adoptNewerTokens(signal)) return 'stored'
    const refusal = justRenewed ? EXPIRED : await renewByServer()
    if (!refusal) return 'server'
    // Another tab may have renewed it a moment ago, and browsers only pass on what it has stored after that.
    await pause(1000)
    if (await adoptNewerTokens(signal)) return 'stored'
    // If the list of projects is open already, opening it again wouldn't help.
    const isChoosing = root.isLaunched && topPage.value?.path === CUT_PROJECT
    if (refusal === '无权限,请联系管理员' && !isChoosing) await openProjects(refusal)
    else await signOut(refusal)
    throw new Failure('', 'cancelled')
  } finally {
    unlock?.()
  }
}

let replacing: Promise<TokenSource> | undefined

/** Replaces the sign-in once for all callers, unless the token has been replaced already. */
async function replaceToken(token?: string, justRenewed = false) {
  if (token !== root.userSystemInfo.accesstoken) return 'stored'
  return (replacing ??= replaceSignIn(justRenewed).finally(() => (replacing = undefined)))
}

const currentIdentity = () => ({
  signIn: root.userSystemInfo,
  version: root.version,
  session: session.signal,
})
provideIdentity(currentIdentity, signInExpired, replaceToken)

// ---- The operator's record, with their permissions

let operator: Promise<Operator> | undefined

/** Loads the record once per project, for all callers. After a failure, the next call tries again. */
export function ensureOperator(): Promise<Operator> {
  const loading = (operator ??= loadOperator())
  loading.catch(() => operator === loading && (operator = undefined))
  return loading
}

async function requestOperator() {
  const record = asRecord(await GetUserInfo({ permissions: 'True' }))
  root.changeUserInfo(record)
  return record
}

async function loadOperator() {
  const { signal } = session
  await launched
  // The launch has opened the sign-in page or the list of projects instead.
  if (signal.aborted || !root.userSystemInfo.project?.projectappid) throw new Failure('', 'cancelled')
  const record = await requestOperator()
  root.operatorLoaded = true
  root.authority = String(record.app_settings).split(',').includes(ADMIN_HOME_SETTING_ID) ? 1 : 2
  useCommonData().GetAdminList({ background: true })
  return record
}

let lastRefresh: { startedAt: number; record: Promise<Operator> } | undefined
/** How long a tap without permission waits for the new record, in ms. If it arrives later, it counts for the next tap. */
const REFRESH_TIMEOUT = 5000

/**
 * Loads the record again, because a colleague may have granted a permission since. At most once a minute, unless that
 * has failed.
 */
export function refreshOperator() {
  // The phone's clock may have been set back, hence `Math.abs`.
  const isRecent = lastRefresh && Math.abs(Date.now() - lastRefresh.startedAt) < 60_000
  if (!isRecent) {
    const record = requestOperator()
    lastRefresh = { startedAt: Date.now(), record }
    record.catch(() => lastRefresh?.record === record && (lastRefresh = undefined))
  }
  return Promise.race([lastRefresh!.record, pause(REFRESH_TIMEOUT)])
}

// ---- Launch

let resolveLaunch: () => void
const launched = new Promise<void>(resolve => (resolveLaunch = resolve))

function settleLaunch() {
  root.isLaunched = true
  root.reconnectText = ''
  root.isOtherOperator = false
  resolveLaunch()
}

const CONNECTION_LOST = '连接超时,是否重新连接'

/**
 * Opens the list of projects, and shows a toast. First ends the session, because its pending requests must not reach
 * the current project's server any more. If the page can't be loaded, the operator can try again.
 */
export async function openProjects(message?: string) {
  beginSession()
  const { signal } = session
  root.reconnectText = ''
  const isOpen = await relaunch(CUT_PROJECT, { autoBack: 'false' })
  // The operator has signed out meanwhile.
  if (signal.aborted) return
  if (isOpen) {
    settleLaunch()
    if (message) toast(message)
  } else {
    // The dialog takes the place of the toast about the failure.
    feedback.toast = null
    root.reconnectText = CONNECTION_LOST
  }
}

/**
 * Renews the stored sign-in, and shows the first page. If there is no project yet, opens the list of projects. If the
 * server doesn't respond, the operator can try again.
 */
async function finishLaunch() {
  root.reconnectText = ''
  const hide = showBusy('正在登录...')
  try {
    await replaceToken(root.userSystemInfo.accesstoken)
    // Another tab may have stored the record after this one was opened.
    root.userInfo = storage.get<Operator>('userInfo') ?? root.userInfo
    if (root.userInfo.id && root.userSystemInfo.project?.projectappid) settleLaunch()
    else await openProjects()
  } catch (error) {
    if (!(error instanceof Failure)) throw error
    if (error.kind === 'cancelled') return
    const reason = isSignError(error.code) ? error.message : CONNECTION_LOST
    setTimeout(() => root.isLaunched || (root.reconnectText = reason), 500)
  } finally {
    hide()
  }
}

/** Tries again what has failed: the launch, or opening the list of projects after it. */
export const reconnect = () => (root.isLaunched ? openProjects() : finishLaunch())

/** For web pages in frames. The app tells them who is signed in, and takes care of signing out. */
export function startAs(signIn: SignIn, record: Partial<Operator>, expired: () => Promise<void>) {
  provideIdentity(currentIdentity, expired)
  root.userSystemInfo = signIn
  root.userInfo = record
  root.operatorLoaded = true
  operator = Promise.resolve(record as Operator)
  settleLaunch()
}

/** Starts with what is stored on the device. `show` is called when the first page is ready. */
export async function launch(show: () => void) {
  // If the operator has signed out in another browser tab, or a colleague has signed in there, nothing more may be done
  // in this one.
  onStoredElsewhere('userSystemInfo', async () => {
    const newer = (await secrets.get<SignIn>('userSystemInfo')) ?? {}
    const hasOperatorChanged = !!operatorId() && operatorId() !== operatorId(newer)
    // While this tab asks whether to continue with the other account, reload it on every change, so that it continues
    // with the latest data, such as the chosen project.
    if (!hasOperatorChanged && !root.isOtherOperator) return
    // Cancel all requests, because the app runs on until the reload. A renewal would store the former sign-in again.
    session.abort()
    await reloadApp()
  })
  await readStored()
  root.userSystemInfo = stored
  root.userInfo = storage.get<Operator>('userInfo') ?? {}
  host.lockOrientation('portrait').catch(console.warn)
  host.appInfo().then(({ version }) => (root.version = version))

  const isSignedIn = !!root.userSystemInfo.userinfo
  if (!isSignedIn) settleLaunch()
  const lastOperator = tabStorage.get<string>('operator')
  if (lastOperator === undefined) rememberOperator()
  else root.isOtherOperator = isSignedIn && lastOperator !== operatorId()
  const hasProjectChanged = await openFirst(isSignedIn ? undefined : LOGIN)
  show()
  const { projectname } = root.userSystemInfo.project ?? {}
  if (hasProjectChanged && projectname) toast(`当前项目已切换为${projectname}`, { duration: 5000 })
  host.hideSplash().catch(console.warn)
  if (isSignedIn && !root.isOtherOperator) await finishLaunch()
}
