// Makes the same change to several records, which the operator has selected in a list.
import type { Topic } from '@/platform/events'
import { showMessage, toast } from '@/platform/feedback'
import { currentForm, isFormClosed } from '@/platform/pages'
import { Failure, texts } from './failure'
import { mutate } from './run-call'

/** What came of each item. `unanswered`: no response, so it may or may not be done. */
interface Results<T> {
  done: T[]
  refused: { one: T; text: string }[]
  unanswered: T[]
  unsent: T[]
}

/**
 * Makes the same change to several items, then shows the operator a summary, whichever page is open by then. Returns
 * undefined if none of it was started, because another change to one of the items is still running.
 *
 * The requests are sent one after the other. If one gets no response, the rest is skipped, because on such a connection
 * each would time out in turn. The rest is also skipped if the operator closes the dialog. With `atOnce`, all are sent
 * at the same time.
 */
export async function mutateEach<T>(
  items: T[],
  call: (item: T) => Promise<unknown>,
  {
    idOf,
    nameOf,
    done: doneText,
    title = '处理结果',
    atOnce,
    ...mutateOptions
  }: {
    idOf: (item: T) => string | number
    /** Names an item in the summary. */
    nameOf: (item: T) => string
    /** Toast if every item succeeded. */
    done: string
    /** Title of the summary, which is shown if any item failed or wasn't sent. */
    title?: string
    atOnce?: boolean
    busy: string
    topic: Topic | Topic[]
  },
): Promise<Results<T> | undefined> {
  const results: Results<T> = { done: [], refused: [], unanswered: [], unsent: [] }
  const { done, refused, unanswered, unsent } = results
  const form = currentForm()
  /** Set if the operator switches projects. No more requests are sent then. */
  let cancelled: Failure | undefined

  async function run(item: T) {
    try {
      await call(item)
      done.push(item)
    } catch (error) {
      if (!(error instanceof Failure)) throw error
      if (error.kind === 'refused') refused.push({ one: item, text: error.message })
      else if (error.kind === 'unsent' || error.kind === 'formClosed') unsent.push(item)
      else unanswered.push(item)
      if (error.kind === 'cancelled') cancelled = error
    }
  }

  async function runAll() {
    if (atOnce) await Promise.all(items.map(run))
    else
      for (const item of items) {
        if (unanswered.length || unsent.length || (form && isFormClosed(form))) unsent.push(item)
        else await run(item)
      }
    if (cancelled) throw cancelled
  }

  const { ok } = await mutate(runAll, { ...mutateOptions, recordId: items.map(idOf) })
  if (!ok && !cancelled) return undefined
  if (done.length === items.length) toast(doneText, { icon: 'success' })
  else {
    const uncertainCount = unanswered.length + unsent.length
    const rest = uncertainCount ? `其余${uncertainCount}条请核对` : ''
    const lines = [
      ...refused.map(({ one, text }) => ({ name: nameOf(one), text })),
      ...unanswered.map(item => ({ name: nameOf(item), text: texts.lost })),
      ...unsent.map(item => ({ name: nameOf(item), text: '没有发出' })),
    ]
    showMessage(`处理完成。成功${done.length}条，失败${refused.length}条。${rest}`, { title, lines })
  }
  return results
}
