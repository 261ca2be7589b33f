// The operator's way through the app: signing in, staying signed in, choosing a project, signing out.
import { Failure, isSignError, NO_ANSWER } from '@/api/failure'
import { provideIdentity, type SignIn } from '@/api/identity'
import { logger } from '@/api/log'
import { GetUserInfo, type Operator } from '@/api/operator'
import { Login, RefreshToken, SelectProject } from '@/api/platform'
import { device, startAnew } from '@/platform/device'
import { endQuestions, showBusy, toast } from '@/platform/feedback'
import { openFirst, relaunch, topPage } from '@/platform/pages'
import { onKeptElsewhere, secrets, storage, tabStorage } from '@/platform/storage'
import { ADMIN_HOME_SETTING_ID } from '@/utils/settings'
import { pause } from '@/utils/timing'
import { isRecord } from '@/utils/values'
import { pinia, resetProjectData, useRootStore } from '.'
import { useCommonData } from './common-data'

export const HOME = '/views/Home/Home'
export const LOGIN = '/views/Login/Login'
export const CUT_PROJECT = '/views/Login/CutProject/CutProject'

const root = useRootStore(pinia)

// ---- A session lasts until another operator or project takes its place. Its calls end with it.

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

/** The token of the record that the device keeps, as far as this tab knows. */
let kept: string | undefined

/** Where the device can't keep the record, the operator works on; it still has the former one. */
const keep = (record: SignIn) =>
  secrets.set('userSystemInfo', record).then(
    () => void (kept = record.accesstoken),
    error => logger.error('userSystemInfo', error),
  )

/** What another tab of the browser has kept since: it has signed in, or out. */
async function newerSignIn() {
  const record = await secrets.get<SignIn>('userSystemInfo')
  if (!record || record.accesstoken === kept) return undefined
  kept = record.accesstoken
  return record
}

/** The sign-in record is written to the device before the app acts on it. */
async function changeUserSystemInfo(record: SignIn, { sameSession = false } = {}) {
  const { signal } = session
  await keep(record)
  if (signal.aborted) throw new Failure('', 'cancelled')
  if (!sameSession) beginSession()
  root.userSystemInfo = record
}

/** A sign-in record, or a part of one; any other reply is none. */
function asRecord<T>(reply: T): T {
  if (isRecord(reply)) return reply
  throw new Failure(NO_ANSWER, 'unanswered')
}

// ---- Signing in and out

const idNow = () => String(root.userSystemInfo.userinfo?.adminid ?? '')

/** The browser keeps one sign-in for all its tabs. Each knows whose account it was used with, or that it was nobody's. */
const beOperator = () => tabStorage.set('operator', idNow())

/** They know now that it is another one. */
export function goOnAsOther() {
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
  // Pages that ask for a place find the buildings there. Nobody needs them to sign in.
  import('./device-admin').then(({ useDeviceAdmin }) => useDeviceAdmin().GetBuildingInfo(), console.warn)
}

/** Forgets who was signed in, here and on the device. */
async function forgetOperator() {
  const signedIn = !!root.userSystemInfo.userinfo
  if (signedIn) beginSession()
  root.userSystemInfo = {}
  if (root.userInfo.id) root.changeUserInfo({})
  if (signedIn) await keep({})
}

let leaving: Promise<void> | undefined

/** Leads to the sign-in page, once, however many replies ask for it. */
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

/** Where there is a newer one, this tab starts anew with that, and empties nothing. */
const signInExpired = async () => ((await newerSignIn()) ? startAnew() : signOut(EXPIRED))

// ---- Renewing the sign-in. The open pages stay as they are, with all that was typed.

/** The newer one of another tab serves here at once, if it is of the same operator and project. */
async function takeOver(signal: AbortSignal) {
  const newer = await newerSignIn()
  if (signal.aborted) throw new Failure('', 'cancelled')
  if (!newer) return false
  if (ownerOf(newer) !== ownerOf(root.userSystemInfo)) return startAnew()
  root.userSystemInfo = newer
  return true
}

/** Gives the reason where the server refuses. Without an answer, or with a wrong clock, the sign-in may still be good. */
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

/**
 * Puts another sign-in in the place of an expired one: that of another tab, or else a new one from the server, which is told
 * by true. `renewed`: the expired one was just given by the server. Where none can be had, the operator signs in, or chooses
 * a project.
 */
async function replaceSignIn(renewed: boolean) {
  const { signal } = session
  if (await takeOver(signal)) return false
  const refusal = renewed ? EXPIRED : await renewByServer()
  if (!refusal) return true
  // A tab that was quicker may be about to keep the new one.
  await pause(1000)
  if (await takeOver(signal)) return false
  // Whoever is choosing a project already, and can't, has nothing else to choose.
  const isChoosing = root.isLaunched && topPage.value?.path === CUT_PROJECT
  if (refusal === '无权限,请联系管理员' && !isChoosing) await chooseAnew(refusal)
  else await signOut(refusal)
  throw new Failure('', 'cancelled')
}

let renewing: Promise<boolean> | undefined

/** Once for all who ask. Another call may have seen to it already. */
const replaceToken = async (token?: string, renewed = false) =>
  token === root.userSystemInfo.accesstoken &&
  (renewing ??= replaceSignIn(renewed).finally(() => (renewing = undefined)))

const current = () => ({ signIn: root.userSystemInfo, version: root.version, session: session.signal })
provideIdentity(current, signInExpired, replaceToken)

// ---- The operator's record, with their permissions

let operator: Promise<Operator> | undefined

/** Loads the record once for each project, however many ask for it. After a failure the next one tries again. */
export function operatorReady(): Promise<Operator> {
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
/** So long a refused tap waits for the server, in ms. What it says later counts at the next one. */
const PATIENCE = 5000

/** A colleague may have given a right since: reads the record once more, at most once a minute. */
export function operatorAnew() {
  // The phone's clock may have been put back, too.
  const isNew = anew && Math.abs(Date.now() - anew.at) < 60_000
  if (!isNew) anew = { at: Date.now(), read: readOperator() }
  return Promise.race([anew!.read, pause(PATIENCE)])
}

async function loadOperator() {
  const { signal } = session
  await launched
  // The launch has led to the sign-in page, or to the choice of a project.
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

/** What waits for the present project must not ask its server any more. */
async function chooseAnew(reason?: string) {
  beginSession()
  await relaunch(CUT_PROJECT, { autoBack: 'false' })
  settleLaunch()
  if (reason) toast(reason)
}

/** The launch renews the stored sign-in. Where that is neither done nor refused, the operator can try again. */
export async function renew() {
  root.isShowReconnect = false
  const hide = showBusy('正在登录...')
  try {
    await replaceToken(root.userSystemInfo.accesstoken)
    // Another tab may have kept it only after this one has started.
    root.userInfo = storage.get<Operator>('userInfo') ?? root.userInfo
    if (root.userInfo.id && root.userSystemInfo.project?.projectappid) settleLaunch()
    else await chooseAnew()
  } catch (error) {
    if (!(error instanceof Failure)) throw error
    if (error.kind === 'cancelled') return
    root.reconnectText = isSignError(error.code) ? error.message : '连接超时,是否重新连接'
    setTimeout(() => (root.isShowReconnect = !root.isLaunched), 500)
  } finally {
    hide()
  }
}

/** A web page in a frame is told who looks at it, and leaves it to the app to sign the operator out. */
export function startAs(signIn: SignIn, record: Partial<Operator>, expired: () => Promise<void>) {
  provideIdentity(current, expired)
  root.userSystemInfo = signIn
  root.userInfo = record
  root.operatorLoaded = true
  operator = Promise.resolve(record as Operator)
  settleLaunch()
}

/** Starts with what this device remembers: the app shows with its first page in place. */
export async function launch(show: () => void) {
  // Who has signed out in another tab of the browser, or let a colleague in, does nothing more here.
  onKeptElsewhere('userSystemInfo', async () => {
    const { userinfo } = (await secrets.get<SignIn>('userSystemInfo')) ?? {}
    // Whoever is still asked goes on with all that is kept by then, such as the project.
    if (root.isOtherOperator || (idNow() && idNow() !== String(userinfo?.adminid))) await startAnew()
  })
  root.userSystemInfo = (await newerSignIn()) ?? {}
  root.userInfo = storage.get<Operator>('userInfo') ?? {}
  device.lockOrientation('portrait').catch(console.warn)
  device.appInfo().then(({ version }) => (root.version = version))

  const signedIn = !!root.userSystemInfo.userinfo
  if (!signedIn) settleLaunch()
  const last = tabStorage.get<string>('operator')
  if (last === undefined) beOperator()
  else root.isOtherOperator = signedIn && last !== idNow()
  const isOther = await openFirst(signedIn ? undefined : LOGIN)
  show()
  const { projectname } = root.userSystemInfo.project ?? {}
  if (isOther && projectname) toast(`当前项目已切换为${projectname}`, { duration: 5000 })
  device.hideSplash().catch(console.warn)
  if (signedIn && !root.isOtherOperator) await renew()
}
