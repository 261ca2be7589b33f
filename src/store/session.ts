// Signing in and out, renewing the sign-in, choosing a project, and the launch of the app.
import { Failure, isSignError, NO_ANSWER } from '@/api/failure'
import { provideIdentity, type SignIn, type TokenSource } from '@/api/identity'
import { logger } from '@/api/log'
import { GetUserInfo, type Operator } from '@/api/operator'
import { Login, RefreshToken, SelectProject } from '@/api/platform'
import { endQuestions, showBusy, toast } from '@/platform/feedback'
import { host, reloadApp } from '@/platform/host'
import { openFirst, relaunch, topPage } from '@/platform/pages'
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
  operator = anew = undefined
  root.operatorLoaded = false
  root.projectInfo = {}
  resetProjectData()
}

/** The access token of the stored sign-in, as far as this browser tab knows. */
let kept: string | undefined

/** Stores the sign-in. If the device can't store it, the operator can work on, but the previous one is still stored. */
const keep = (record: SignIn) =>
  secrets.set('userSystemInfo', record).then(
    () => void (kept = record.accesstoken),
    error => logger.error('userSystemInfo', error),
  )

/** Returns the stored sign-in if another browser tab has changed it, by signing in or out or by renewing it. */
async function newerSignIn() {
  const record = await secrets.get<SignIn>('userSystemInfo')
  if (!record || record.accesstoken === kept) return undefined
  kept = record.accesstoken
  return record
}

/** Stores the sign-in on the device before the app uses it. */
async function changeUserSystemInfo(record: SignIn, { sameSession = false } = {}) {
  const { signal } = session
  await keep(record)
  if (signal.aborted) throw new Failure('', 'cancelled')
  if (!sameSession) beginSession()
  root.userSystemInfo = record
}

/** Checks that a response is an object, as all sign-in responses must be. */
function asRecord<T>(reply: T): T {
  if (isRecord(reply)) return reply
  throw new Failure(NO_ANSWER, 'unanswered')
}

// ---- Signing in and out

const idNow = () => String(root.userSystemInfo.userinfo?.adminid ?? '')

/**
 * Remembers who uses this browser tab, or that nobody does. All tabs share one sign-in, so each has to notice when
 * another operator has signed in.
 */
const beOperator = () => tabStorage.set('operator', idNow())

/** The operator has been told that the account has changed, and continues with it. */
export function continueAsOther() {
  root.isOtherOperator = false
  beOperator()
  return renew()
}

export async function signIn(phone: string, code: string) {
  const reply = await Login({ phone, code })
  asRecord(asRecord(reply).userinfo)
  await changeUserSystemInfo(reply)
  root.changeUserInfo({})
  beOperator()
}

export async function chooseProject(projectid: number) {
  const reply = asRecord(await SelectProject({ projectid }))
  asRecord(reply.project)
  await changeUserSystemInfo({ ...root.userSystemInfo, ...reply })
  // Preload the buildings for pages where a place is chosen. Signing in doesn't wait for them.
  import('./device-admin').then(({ useDeviceAdmin }) => useDeviceAdmin().GetBuildingInfo(), console.warn)
}

/** Clears the sign-in, in memory and on the device. */
async function forgetOperator() {
  const signedIn = !!root.userSystemInfo.userinfo
  if (signedIn) beginSession()
  root.userSystemInfo = {}
  if (root.userInfo.id) root.changeUserInfo({})
  if (signedIn) await keep({})
}

let leaving: Promise<void> | undefined

/** Signs out and opens the sign-in page, only once even if several responses demand it. */
export function signOut(reason?: string) {
  leaving ??= forgetOperator()
    .then(() => relaunch(LOGIN))
    .then(() => {
      settleLaunch()
      if (reason) toast(reason)
    })
    .finally(() => (leaving = undefined))
  return leaving
}

const EXPIRED = '登录超时，请重新登录'

const ownerOf = ({ userinfo, project }: SignIn) => `${userinfo?.adminid} ${project?.projectappid}`

/** If another tab has stored a newer sign-in, reload the app with that one. Signing out would delete it. */
const signInExpired = async () => ((await newerSignIn()) ? reloadApp() : signOut(EXPIRED))

// ---- Renewing the sign-in. The open pages stay, with everything that was typed.

/**
 * Uses the newer sign-in of another browser tab, and returns whether there is one. If it is for another operator or
 * project, reloads the app instead of returning.
 */
async function adoptNewerSignIn(signal: AbortSignal) {
  const newer = await newerSignIn()
  if (signal.aborted) throw new Failure('', 'cancelled')
  if (!newer) return false
  if (ownerOf(newer) !== ownerOf(root.userSystemInfo)) return reloadApp()
  root.userSystemInfo = newer
  return true
}

/**
 * Returns the reason if the server refuses. Throws if there was no response or the phone's clock is wrong, because the
 * sign-in may still be valid then.
 */
async function renewByServer() {
  try {
    const { adminid } = root.userSystemInfo.userinfo!
    const reply = asRecord(await RefreshToken({ adminid }))
    await changeUserSystemInfo({ ...root.userSystemInfo, ...reply }, { sameSession: true })
  } catch (error) {
    if (!(error instanceof Failure) || error.kind !== 'refused' || isSignError(error.code)) throw error
    return error.code === 'login_timeout' ? EXPIRED : error.message
  }
}

/** Replaces an expired sign-in. If that is impossible, opens the sign-in page or the list of projects, and throws. */
async function replaceSignIn(justRenewed: boolean): Promise<TokenSource> {
  const { signal } = session
  if (await adoptNewerSignIn(signal)) return 'stored'
  const refusal = justRenewed ? EXPIRED : await renewByServer()
  if (!refusal) return 'server'
  // Another tab may have renewed it a moment earlier, and be about to store it.
  await pause(1000)
  if (await adoptNewerSignIn(signal)) return 'stored'
  // If the list of projects is open already, opening it again wouldn't help.
  const isChoosing = root.isLaunched && topPage.value?.path === CUT_PROJECT
  if (refusal === '无权限,请联系管理员' && !isChoosing) await reopenProjects(refusal)
  else await signOut(refusal)
  throw new Failure('', 'cancelled')
}

let replacing: Promise<TokenSource> | undefined

/** Replaces the sign-in once for all callers, unless the token has been replaced already. */
async function replaceToken(token?: string, justRenewed = false) {
  if (token !== root.userSystemInfo.accesstoken) return 'stored'
  return (replacing ??= replaceSignIn(justRenewed).finally(() => (replacing = undefined)))
}

const current = () => ({ signIn: root.userSystemInfo, version: root.version, session: session.signal })
provideIdentity(current, signInExpired, replaceToken)

// ---- The operator's record, with their permissions

let operator: Promise<Operator> | undefined

/** Loads the record once per project, for all callers. After a failure, the next call tries again. */
export function ensureOperator(): Promise<Operator> {
  const mine = (operator ??= loadOperator())
  mine.catch(() => operator === mine && (operator = undefined))
  return mine
}

async function readOperator() {
  const record = asRecord(await GetUserInfo({ permissions: 'True' }))
  root.changeUserInfo(record)
  return record
}

let anew: { at: number; read: Promise<Operator> } | undefined
/** How long a refused tap waits for the new record, in ms. If it arrives later, it counts for the next tap. */
const PATIENCE = 5000

/** Loads the record again, at most once a minute, because a colleague may have granted a permission since. */
export function refreshOperator() {
  // The phone's clock may have been set back, hence `Math.abs`.
  const isNew = anew && Math.abs(Date.now() - anew.at) < 60_000
  if (!isNew) anew = { at: Date.now(), read: readOperator() }
  return Promise.race([anew!.read, pause(PATIENCE)])
}

async function loadOperator() {
  const { signal } = session
  await launched
  // The launch has opened the sign-in page or the list of projects instead.
  if (signal.aborted || !root.userSystemInfo.project?.projectappid) throw new Failure('', 'cancelled')
  const record = await readOperator()
  root.operatorLoaded = true
  root.authority = String(record.app_settings).split(',').includes(ADMIN_HOME_SETTING_ID) ? 1 : 2
  useCommonData().GetAdminList({ background: true })
  return record
}

// ---- Launch

let resolveLaunch: () => void
const launched = new Promise<void>(resolve => (resolveLaunch = resolve))

function settleLaunch() {
  root.isLaunched = true
  root.isShowReconnect = root.isOtherOperator = false
  resolveLaunch()
}

/**
 * Opens the list of projects. First ends the session, because its pending requests must not reach the current project's
 * server any more.
 */
async function reopenProjects(reason?: string) {
  beginSession()
  await relaunch(CUT_PROJECT, { autoBack: 'false' })
  settleLaunch()
  if (reason) toast(reason)
}

/** Renews the stored sign-in at launch. If the server doesn't respond, the operator can try again. */
export async function renew() {
  root.isShowReconnect = false
  const hide = showBusy('正在登录...')
  try {
    await replaceToken(root.userSystemInfo.accesstoken)
    // Another tab may have stored the record after this one was opened.
    root.userInfo = storage.get<Operator>('userInfo') ?? root.userInfo
    if (root.userInfo.id && root.userSystemInfo.project?.projectappid) settleLaunch()
    else await reopenProjects()
  } catch (error) {
    if (!(error instanceof Failure)) throw error
    if (error.kind === 'cancelled') return
    root.reconnectText = isSignError(error.code) ? error.message : '连接超时,是否重新连接'
    setTimeout(() => (root.isShowReconnect = !root.isLaunched), 500)
  } finally {
    hide()
  }
}

/** For web pages in frames. The app tells them who is signed in, and takes care of signing out. */
export function startAs(signIn: SignIn, record: Partial<Operator>, expired: () => Promise<void>) {
  provideIdentity(current, expired)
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
    const { userinfo } = (await secrets.get<SignIn>('userSystemInfo')) ?? {}
    // While this tab asks whether to continue with the other account, reload it on every change, so that it continues
    // with the latest data, such as the chosen project.
    if (root.isOtherOperator || (idNow() && idNow() !== String(userinfo?.adminid))) await reloadApp()
  })
  root.userSystemInfo = (await newerSignIn()) ?? {}
  root.userInfo = storage.get<Operator>('userInfo') ?? {}
  host.lockOrientation('portrait').catch(console.warn)
  host.appInfo().then(({ version }) => (root.version = version))

  const signedIn = !!root.userSystemInfo.userinfo
  if (!signedIn) settleLaunch()
  const last = tabStorage.get<string>('operator')
  if (last === undefined) beOperator()
  else root.isOtherOperator = signedIn && last !== idNow()
  const isOther = await openFirst(signedIn ? undefined : LOGIN)
  show()
  const { projectname } = root.userSystemInfo.project ?? {}
  if (isOther && projectname) toast(`当前项目已切换为${projectname}`, { duration: 5000 })
  host.hideSplash().catch(console.warn)
  if (signedIn && !root.isOtherOperator) await renew()
}
