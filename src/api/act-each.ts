import { act } from './act'
import { Failure } from './failure'

/** What came of each of many. Of the `unanswered` nobody knows; what is `left` was not sent any more. */
export interface Results<T> {
  done: T[]
  refused: { one: T; text: string }[]
  unanswered: T[]
  left: T[]
}

/**
 * Does the same to each of many, and tells what came of each; nothing, where it can't be done now. One goes after the
 * other, and none after one without an answer: on such a connection all would hang in turn. Or else all go `atOnce`.
 */
export async function actOnEach<T>(
  all: T[],
  call: (one: T) => Promise<unknown>,
  { atOnce, ...showing }: { atOnce?: boolean; busy: string; topic: string | string[] },
): Promise<Results<T> | undefined> {
  const results: Results<T> = { done: [], refused: [], unanswered: [], left: [] }

  async function run(one: T) {
    try {
      await call(one)
      results.done.push(one)
    } catch (error) {
      if (!(error instanceof Failure) || error.kind === 'cancelled') throw error
      if (error.kind === 'refused') results.refused.push({ one, text: error.message })
      else results.unanswered.push(one)
    }
  }

  async function runAll() {
    if (atOnce) await Promise.all(all.map(run))
    else
      for (const one of all) {
        if (results.unanswered.length) results.left.push(one)
        else await run(one)
      }
    // None of it is offered again before the page shows how things are.
    if (results.unanswered.length) throw new Failure('', 'unanswered')
  }

  const { ok, lost } = await act(runAll, { ...showing, silent: true })
  const began = Object.values(results).some(some => some.length)
  return began && (ok || lost) ? results : undefined
}
