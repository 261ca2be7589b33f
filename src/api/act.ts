// How a call shows itself: an indicator while it runs, a toast for what came of it. It always ends with an outcome.
import { changed } from '@/platform/events'
import { feedback, showBusy, toast } from '@/platform/feedback'
import { topPage } from '@/platform/pages'
import { Failure } from './failure'

/** Its `text` is empty where the operator needs to hear nothing. What was `lost` may have been done all the same. */
type Outcome<T> =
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

/** A call that only reads: the page stays usable meanwhile. */
export async function load<T>(
  call: () => Promise<T>,
  { busy, masked = false, done, failed = '', silent }: Showing = {},
): Promise<Outcome<T>> {
  const hide = busy === undefined ? undefined : showBusy(busy, masked)
  try {
    const value = await call()
    if (done) toast(done, { icon: 'success' })
    return { ok: true, value }
  } catch (error) {
    // Anything but a failed call is a fault of ours: it must be seen and reported.
    if (!(error instanceof Failure)) throw error
    const text = error.kind === 'cancelled' ? '' : error.message
    // Without an answer, nobody knows whether it did.
    if (text && !silent) toast(error.kind === 'refused' ? failed + text : text)
    return { ok: false, text, lost: error.kind === 'unanswered' }
  } finally {
    hide?.()
  }
}

const running = new Set<string>()

/**
 * A call that changes something. While one runs, a second tap, told by its page and what it shows, does nothing: on
 * another page the same is done to something else. Lists of its `topic` load anew.
 */
export async function act<T>(
  call: () => Promise<T>,
  { topic, ...showing }: Showing & { busy: string; topic?: string },
): Promise<Outcome<T>> {
  const tap = JSON.stringify([topPage.value?.id, showing])
  if (running.has(tap)) return { ok: false, text: '' }
  running.add(tap)
  // What the last attempt came to would read as the answer to this one.
  feedback.toast = null
  try {
    const outcome = await load(call, { masked: true, ...showing })
    if (topic && (outcome.ok || outcome.lost)) changed(topic)
    return outcome
  } finally {
    running.delete(tap)
  }
}
