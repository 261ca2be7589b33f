// Goes from one work order to the next in the list from which it was opened.
import type { WorkOrderRecord } from '@/api/work-order'
import type { RecordSequence } from '@/components/usePagedList'
import { on } from '@/platform/events'
import { toast } from '@/platform/feedback'

export function useNextWorkOrder(list?: RecordSequence<WorkOrderRecord>) {
  /**
   * The ids of all work orders that have been in the list. "Previous" must also find those that were answered and
   * removed.
   */
  const knownIds = new Set<string>()
  const addIds = () => list?.rows.forEach(({ id }) => knownIds.add(String(id)))
  addIds()
  /**
   * How many work orders have been answered so far, and how many when the list was last loaded. Each answer can move
   * the following work orders up to an earlier page. Then loading only the next page would miss some.
   */
  let [answerCount, answersAtLoad] = [0, 0]
  on('changed work order', () => void answerCount++)

  /** Returns the id of the previous or the next work order. If there is none, tells the operator. */
  return async function findNextId(id: string, by: -1 | 1): Promise<string | undefined> {
    const ids = [...knownIds]
    const found = ids[ids.indexOf(id) + by]
    if (found) return found
    if (by < 0 || !list || list.finished)
      return void toast(knownIds.size < 2 ? '只有一条数据' : by < 0 ? '已经是第一条了' : '已经是最后一条了')
    const [{ rows }, currentAnswers] = [list, answerCount]
    await (currentAnswers > answersAtLoad ? list.reload() : list.loadMore())
    // Loading has failed, and the list has shown why.
    if (list.rows === rows) return
    answersAtLoad = currentAnswers
    addIds()
    return findNextId(id, by)
  }
}
