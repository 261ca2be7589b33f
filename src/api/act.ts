// How a call shows itself: an indicator while it runs, a toast for what came of it. It always ends with an outcome.
import { changed } from '@/platform/events'
import { feedback, showBusy, stillBusy, toast } from '@/platform/feedback'
import { isOpen, topPage } from '@/platform/pages'
import { Failure } from './failure'

/** Its `text` is empty where the operator needs to hear nothing. What was `lost` may have been done all the same. */
export type Outcome<T = unknown> =
  | { ok: true; value: T; text?: undefined; lost?: undefined }
  | { ok: false; value?: undefined; text: string; lost?: boolean }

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
): Promise<Outcome<T>> {
  const hide = busy === undefined ? undefined : showBusy(busy, masked)
  try {
    const value = await call()
    if (done) toast(done, { icon: 'success' })
    return { ok: true, value }
  } catch (error) {
    // Anything but a failed call is a fault of ours: it must be seen and reported.
    if (!(error instanceof Failure)) throw error
    const text = error.kind === 'cancelled' ? '' : textOf(error)
    if (text && !silent) toast(error.kind === 'refused' ? failed + text : text)
    return { ok: false, text, lost: error.kind === 'unanswered' }
  } finally {
    hide?.()
  }
}

/** A call that only reads: the page stays usable meanwhile. Once the page is closed, nobody needs to hear of it. */
export function load<T>(call: () => Promise<T>, showing: Showing = {}) {
  const page = topPage.value
  return run(call, showing, ({ message }) => (!page || isOpen(page) ? message : ''))
}

/** A web page in a frame has other words for it. */
export const texts = { lost: '没有收到回复，操作可能已完成，请核对' }

const running = new Set<string>()
/** What was lost, and could not be looked up since. */
const doubtful = new Set<string>()

/**
 * A call that changes something. While one runs, a second tap is told so, even after the page was left and opened again;
 * where `of` says which record it is, on other pages and about anything else that is done to it, too. Whatever shows its
 * `topic` loads anew, or takes over the `record`: what is known of it after a success. Where no answer came, it may have
 * been done: it is offered again only once the page shows how things are.
 */
export async function act<T>(
  call: () => Promise<T>,
  {
    topic,
    of,
    record,
    harmless,
    shown = () => true,
    ...showing
  }: Showing & {
    topic?: string | string[]
    of?: string | number
    /** What was changed, as it is after that: a list may do with bringing its row up to date. */
    record?: object
    /** It can be done twice: where no answer came, there is nothing to look up. */
    harmless?: boolean
    /** False: the page has gone on to another one, and what became of this can't be seen there. */
    shown?: () => boolean
  },
): Promise<Outcome<T>> {
  const topics = [topic ?? []].flat()
  const page = topPage.value?.address
  const tap = JSON.stringify(of === undefined ? [page, showing] : [topics[0] ?? page, String(of)])
  if (running.has(tap)) {
    stillBusy()
    return { ok: false, text: '' }
  }
  running.add(tap)
  // What the last attempt came to would read as the answer to this one.
  feedback.toast = null
  try {
    const wasDoubtful = doubtful.has(tap)
    const outcome: Outcome<T> = wasDoubtful
      ? { ok: false, text: '', lost: true }
      : await run(call, { masked: true, ...showing }, ({ kind, message }) =>
          kind === 'unanswered' && !harmless ? texts.lost : message,
        )
    if (outcome.ok) for (const each of topics) void changed(each, record)
    if (topics.length && outcome.lost) {
      const loaded = await Promise.all(topics.map(each => changed(each)))
      const known = loaded.every(Boolean) && shown()
      if (known) doubtful.delete(tap)
      else doubtful.add(tap)
      if (wasDoubtful || !known) toast(known ? '数据已更新，请核对后再操作' : texts.lost)
    }
    return outcome
  } finally {
    running.delete(tap)
  }
}
