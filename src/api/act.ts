// How a call shows itself: an indicator while it runs, a toast for what came of it. It always ends with an outcome.
import { changed, type Topic } from '@/platform/events'
import { feedback, showBusy, stillBusy, toast } from '@/platform/feedback'
import { formNow, isLeft, isOpen, topPage } from '@/platform/pages'
import { ARRIVED, CALLED_OFF, Failure, ifUnsent, notLoaded, notSent, texts, UNREADABLE } from './failure'
import { identity, ownKey } from './identity'
import { reportFault } from './log'
import type { Once } from './once'

/**
 * Its `text` is empty where the operator needs to hear nothing. What was `lost` may have been done all the same. `arrived`:
 * an earlier one was done, and the operator wanted no further one.
 */
export type Outcome<T = unknown> =
  | { ok: true; value: T; text?: undefined; refused?: undefined; lost?: undefined; arrived?: undefined }
  | { ok: false; value?: undefined; text: string; refused?: boolean; lost?: boolean; arrived?: boolean }

type Id = string | number

interface Showing {
  /** The indicator's text; none, no indicator. */
  busy?: string
  /** It blocks every tap. */
  masked?: boolean
  /** Toasted after a success. */
  done?: string
  /** What didn't succeed, before the server's reason. */
  failed?: string
  /** A failure is not toasted. */
  silent?: boolean
}

async function run<T>(
  call: () => Promise<T>,
  { busy, masked = false, done, failed = '', silent }: Showing,
  textOf: (failure: Failure) => string,
  whose = () => '',
): Promise<Outcome<T>> {
  const hide = busy === undefined ? undefined : showBusy(busy, masked)
  try {
    const value = await call()
    if (done) toast(whose() + done, { icon: 'success' })
    return { ok: true, value }
  } catch (error) {
    // Anything but a failed call is a fault of ours: it must be seen and reported.
    if (!(error instanceof Failure)) throw error
    const text = error.kind === 'cancelled' ? '' : textOf(error)
    const calledOff = error.code === CALLED_OFF
    const refused = !!text && error.kind === 'refused' && !calledOff
    const lost = error.kind === 'unanswered'
    // After a long wait, many have looked away.
    const duration = lost || calledOff ? 5000 : undefined
    if (text && !silent) toast(whose() + (refused ? failed : '') + text, { duration })
    return { ok: false, text, refused, lost, arrived: error.code === ARRIVED }
  } finally {
    hide?.()
  }
}

/** A call that only reads: the page stays usable meanwhile. Once the page is closed, nobody needs to hear of it. */
export function load<T>(call: () => Promise<T>, showing: Showing = {}) {
  const page = topPage.value
  async function read() {
    try {
      return await call()
    } catch (error) {
      if (error instanceof Failure) throw error
      // Something is wrong with what came, or with how it is read: whoever waits for it hears so.
      reportFault(error)
      throw new Failure(UNREADABLE, 'unanswered')
    }
  }
  return run(read, showing, ({ message, code }) =>
    !page || isOpen(page) || code === CALLED_OFF ? message : '',
  )
}

export interface Acting<Sought = unknown> extends Showing {
  /** What is changed: whatever shows it loads anew. */
  topic?: Topic | Topic[]
  /** The record that it is about, or those. */
  of?: Id | Id[]
  /** What the operator knows it by: stands before an answer that comes late. What goes `once` has its own. */
  name?: string
  /** What was changed, as it is after that: a list may do with bringing its row up to date. */
  record?: object
  /** It must not be done twice. False: it may. */
  once?: Once<Sought> | false
  /** The dialog or page that it was asked on, where that may have been left since. */
  form?: object
}

/** The first pages show without it. It is fetched ahead: it is needed where the network is bad. */
export const loadOnce = () => import('./once').catch(notLoaded)

/** Until a change has gone out, whoever closes its dialog or leaves its page calls it off. */
function stillWanted(form: object | undefined) {
  if (form && isLeft(form)) throw new Failure('已取消，没有提交', 'refused', CALLED_OFF)
}

/**
 * Waits for what is asked right before a change that nobody could take back. Without an answer, nothing is sent, and it says
 * so; nor is it where the operator has called it off by then.
 */
export async function askedFirst<T>(asked: Promise<T>, form = formNow()) {
  const answer = await asked.catch(notSent)
  stillWanted(form)
  return answer
}

const running = new Set<string>()

/** To one record one thing is done at a time, whichever page it is asked on; and of each kind, one new one is made. */
function locksOf<Sought>({ topic, of, once, busy, done }: Acting<Sought>) {
  const page = topPage.value?.address
  if (of === undefined) return [once ? ownKey(once.kind) : ownKey(page, busy, done)]
  const [about] = [topic ?? page].flat()
  return [of].flat().map(id => ownKey(about, String(id)))
}

/**
 * A call that changes something. While one runs, a second tap is told so, even after the page was left and opened again.
 * Whatever shows its `topic` loads anew, or takes over the `record`. Where no answer came, the same tap works again at
 * once: what does harm when it is done twice goes `once`. Of that there is no reply where it arrived without one.
 */
export async function act<T, Sought>(
  call: () => Promise<T>,
  acting: Acting<Sought>,
): Promise<Outcome<T | undefined>> {
  const { topic, of, record, once, name, form = formNow() } = acting
  const locks = locksOf(acting)
  if (locks.some(lock => running.has(lock))) {
    stillBusy()
    return { ok: false, text: '' }
  }
  for (const lock of locks) running.add(lock)
  const free = () => locks.forEach(lock => running.delete(lock))
  const reload = (known?: object) => [topic ?? []].flat().forEach(each => void changed(each, known))
  // What the last attempt came to would read as the answer to this one.
  feedback.toast = null

  let ended: Promise<unknown> | undefined
  async function change() {
    stillWanted(form)
    return call().catch(ifUnsent)
  }
  const send = async () => {
    try {
      if (!once) return await change()
      const { session } = identity()
      const { sendOnce } = await loadOnce().catch(notSent)
      return await sendOnce(change, locks[0], once, { session, form, isNew: of === undefined })
    } catch (error) {
      if (error instanceof Failure) ended = error.ended
      throw error
    }
  }
  try {
    const outcome = await run(
      send,
      { masked: true, ...acting },
      ({ kind, message }) =>
        // Where nothing would show it, there is nothing to check.
        kind === 'unanswered' && topic && !once ? texts.lost : message,
      // Whoever has gone on to the next one would take it for the answer to that, also above a page that is still open.
      () => {
        if (formNow() === form && !(once && once.named)) return ''
        const what = once ? once.what : name
        if (what) return `${what}：`
        return topPage.value?.forms.size ? '上一项操作：' : ''
      },
    )
    // Where it is refused, somebody else may have been quicker.
    reload(outcome.ok ? record : undefined)
    return outcome
  } finally {
    // Another project was chosen meanwhile: until the server has done with it, the record is not free.
    if (ended) void ended.then(() => (free(), reload()))
    else free()
  }
}
