import type { Topic } from '@/platform/events'
import { tell, toast } from '@/platform/feedback'
import { formNow, isLeft } from '@/platform/pages'
import { act } from './act'
import { Failure, texts, UNSENT } from './failure'

/** What came of each of many. Of the `unanswered` nobody knows; what is `left` was not sent any more. */
interface Results<T> {
  done: T[]
  refused: { one: T; text: string }[]
  unanswered: T[]
  left: T[]
}

/**
 * Does the same to each of many, and tells the operator what came of it, wherever they are by then. Nothing, where it
 * can't be done now: something else is being done to one of them. One goes after the other: none after one without an
 * answer, since on such a connection all would hang in turn, and none once the operator has closed the dialog. Or else all
 * go `atOnce`.
 */
export async function actOnEach<T>(
  all: T[],
  call: (one: T) => Promise<unknown>,
  {
    of,
    nameOf,
    done: said,
    title = '处理结果',
    atOnce,
    ...showing
  }: {
    of: (one: T) => string | number
    /** As what was refused is told. */
    nameOf: (one: T) => string
    /** Where all of it was done. */
    done: string
    /** Over what is told where it wasn't. */
    title?: string
    atOnce?: boolean
    busy: string
    topic: Topic | Topic[]
  },
): Promise<Results<T> | undefined> {
  const results: Results<T> = { done: [], refused: [], unanswered: [], left: [] }
  const { done, refused, unanswered, left } = results
  const form = formNow()
  /** Another project was chosen meanwhile: nothing more is sent there. */
  let cancelled: Failure | undefined

  async function run(one: T) {
    try {
      await call(one)
      done.push(one)
    } catch (error) {
      if (!(error instanceof Failure)) throw error
      if (error.kind === 'refused') refused.push({ one, text: error.message })
      else if (error.code === UNSENT) left.push(one)
      else unanswered.push(one)
      if (error.kind === 'cancelled') cancelled = error
    }
  }

  async function runAll() {
    if (atOnce) await Promise.all(all.map(run))
    else
      for (const one of all) {
        if (unanswered.length || left.length || (form && isLeft(form))) left.push(one)
        else await run(one)
      }
    if (cancelled) throw cancelled
  }

  const { ok } = await act(runAll, { ...showing, of: all.map(of) })
  if (!ok && !cancelled) return undefined
  if (done.length === all.length) toast(said, { icon: 'success' })
  else {
    const others = unanswered.length + left.length
    const rest = others ? `其余${others}条请核对` : ''
    const lines = [
      ...refused.map(({ one, text }) => ({ name: nameOf(one), text })),
      ...unanswered.map(one => ({ name: nameOf(one), text: texts.lost })),
      ...left.map(one => ({ name: nameOf(one), text: '没有发出' })),
    ]
    tell(`处理完成。成功${done.length}条，失败${refused.length}条。${rest}`, { title, lines })
  }
  return results
}
