// Runs calls and shows them to the operator: a loading indicator meanwhile, then a toast with the result. A failed call
// doesn't throw, but returns an `Outcome`.
import { notifyChanged, type Topic } from '@/platform/events'
import { feedback, showBusy, toast, toastBusy } from '@/platform/feedback'
import { lock } from '@/platform/locks'
import { currentForm, isFormClosed, isOpen, topPage } from '@/platform/pages'
import {
  Failure,
  formClosed,
  texts,
  throwIfUnsent,
  throwNotLoaded,
  throwNotSent,
  UNREADABLE,
} from './failure'
import { identity, scopedKey } from './identity'
import { reportFault } from './log'
import type { Once } from './once'

/**
 * What came of a call. If it has failed, `text` says why, or is empty if the operator needn't know.
 *
 * `notStarted`: another change to the same record is still running, or the operator lacks the permission.
 */
export type Outcome<T = unknown> =
  | { ok: true; value: T; text?: undefined; kind?: undefined }
  | { ok: false; value?: undefined; text: string; kind: Failure['kind'] | 'notStarted' }

type Id = string | number

interface CallOptions {
  /** Text of the loading indicator. Without it, none is shown. */
  busy?: string
  /** The indicator blocks all taps. */
  masked?: boolean
  /** Toast after a success. */
  done?: string
  /** Stands before the server's reason when it rejects the call: "下发失败，". */
  failed?: string
  /** Show no toast after a failure. */
  silent?: boolean
}

async function run<T>(
  call: () => Promise<T>,
  { busy, masked = false, done, failed = '', silent }: CallOptions,
  textOf: (failure: Failure) => string,
  subject = () => '',
): Promise<Outcome<T>> {
  const hide = busy === undefined ? undefined : showBusy(busy, masked)
  try {
    const value = await call()
    if (done) toast(subject() + done, { icon: 'success' })
    return { ok: true, value }
  } catch (error) {
    // Not a failed call but a bug. Leave it to the global error handler, which reports it.
    if (!(error instanceof Failure)) throw error
    const { kind } = error
    const text = textOf(error)
    const isRefused = kind === 'refused'
    // After a long wait the operator may be looking elsewhere, so the toast stays longer.
    const duration = isRefused ? undefined : 5000
    if (text && !silent) toast(subject() + (isRefused ? failed : '') + text, { duration })
    return { ok: false, text, kind }
  } finally {
    hide?.()
  }
}

/** Runs a call that only reads. The page stays usable meanwhile. If it is closed, no failure is shown any more. */
export function load<T>(call: () => Promise<T>, options: CallOptions = {}) {
  const page = topPage.value
  async function read() {
    try {
      return await call()
    } catch (error) {
      if (error instanceof Failure) throw error
      // Either the response is malformed or our code that reads it is wrong. Report it, and tell the operator, who is
      // waiting.
      reportFault(error)
      throw new Failure(UNREADABLE, 'unanswered')
    }
  }
  return run(read, options, ({ message, kind }) =>
    !page || isOpen(page) || kind === 'formClosed' ? message : '',
  )
}

export interface MutateOptions<SearchKey = unknown> extends CallOptions {
  /** What is being changed. Everything that shows this topic reloads afterwards. */
  topic?: Topic | Topic[]
  /** The id of the record being changed, or several. It is locked against other changes meanwhile. */
  recordId?: Id | Id[]
  /** Names the record in a toast that appears after the operator has moved on. With `once`, its `what` is used. */
  name?: string
  /** The changed record or its changed fields. Lists can then update their row instead of reloading. */
  record?: object
  /** Set it if the change must not be made twice: see once.ts. False is the same as leaving it out. */
  once?: Once<SearchKey> | false
  /**
   * The dialog or page from which the operator started the change. Pass it if something was awaited before `mutate`,
   * because they may have left it since.
   */
  form?: object
}

/**
 * Not part of the initial bundle, since the first pages don't need it. It is prefetched, since it is needed most when
 * the network is bad.
 */
export const importOnce = () => import('./once').catch(throwNotLoaded)

/**
 * Returns the names of what a change locks while it runs: its records, whichever page it was started on. A change that
 * creates a record has no id yet, so it locks its `once.kind`, or else its page and texts.
 */
function locksOf<SearchKey>({ topic, recordId, once, busy, done }: MutateOptions<SearchKey>) {
  const page = topPage.value?.address
  if (recordId === undefined) return [once ? scopedKey(once.kind) : scopedKey(page, busy, done)]
  const [topicOrPage] = [topic ?? page].flat()
  return [recordId].flat().map(id => scopedKey(topicOrPage, String(id)))
}

/** Sends a change. With `once`, only if no earlier attempt has succeeded. */
async function send<T, SearchKey>(
  call: () => Promise<T>,
  record: string,
  { once, form }: MutateOptions<SearchKey>,
) {
  const change = () => call().catch(throwIfUnsent)
  if (!once) return change()
  const { session } = identity()
  const { sendOnce } = await importOnce().catch(throwNotSent)
  return sendOnce(change, record, once, session, form)
}

/**
 * Returns the beginning of a toast: what its result is about. Empty if the form from which the change was sent is still
 * open. Otherwise, the operator would take the result for that of what they are doing now.
 */
function subjectOf<SearchKey>({ once, name, form }: MutateOptions<SearchKey>) {
  if (currentForm() === form && !(once && once.alwaysNamed)) return ''
  const subject = once ? once.what : name
  if (subject) return `${subject}：`
  return topPage.value?.forms.size ? '上一项操作：' : ''
}

/** Reloads everything that shows the topic, or lets it take over the changed record. */
const reload = (topic: MutateOptions['topic'], record?: object) =>
  [topic ?? []].flat().forEach(each => void notifyChanged(each, record))

/**
 * Runs a call that changes something. A second tap meanwhile is rejected with a toast, even if the page was closed and
 * opened again, or if it is in another browser tab. Afterwards, everything that shows the `topic` reloads or takes over
 * the `record`.
 *
 * If no response comes, the operator can repeat the change immediately. If repeating it could do harm, pass `once`: the
 * app then checks first whether the change was made. With `once`, `value` is undefined if the change was found on the
 * server after its response was lost.
 */
export async function mutate<T, SearchKey>(
  call: () => Promise<T>,
  callerOptions: MutateOptions<SearchKey>,
): Promise<Outcome<T | undefined>> {
  const options = { masked: true, ...callerOptions, form: callerOptions.form ?? currentForm() }
  const { topic, recordId, record, once, form } = options
  // Check this before anything else. If the form is closed after the tap, the change is sent nevertheless, unless it is
  // still waiting for a lookup.
  const isCancelled = !!form && isFormClosed(form)
  const locks = locksOf(options)
  // If another tab is changing the record, reload afterwards. The operator must see the result before they try again.
  const unlock = await lock(locks, !!once || recordId !== undefined, () => reload(topic))
  if (!unlock) {
    toastBusy()
    return { ok: false, text: '', kind: 'notStarted' }
  }
  // Hide the result of the previous attempt: it would look like the result of this one.
  feedback.toast = null

  const pendingCall = isCancelled ? Promise.reject(formClosed()) : send(call, locks[0], options)
  // If the operator switches projects, the server goes on working on the request. Keep the record locked until it has
  // responded, and reload then.
  void pendingCall.then(unlock, async ({ ended }: Partial<Failure>) => {
    await ended
    unlock()
    if (ended) reload(topic)
  })
  const outcome = await run(
    () => pendingCall,
    options,
    // "Please check" only makes sense if some page shows the change.
    ({ kind, message }) => (kind === 'unanswered' && topic && !once ? texts.lost : message),
    () => subjectOf(options),
  )
  // Reload after a rejection, too: a colleague may have changed the record first.
  reload(topic, outcome.ok ? record : undefined)
  return outcome
}
