import type { HandlingRecord, WorkOrder } from '@/api/work-order'
import { toList } from '@/utils/values'

/** For `once`: finds the operator's answers with this text. Returns their times, because they have no ids. */
export function answersIn(
  { record }: WorkOrder,
  { result, create_name }: Pick<HandlingRecord, 'result' | 'create_name'>,
) {
  return toList<HandlingRecord>(record)
    .filter(each => each.result === result && each.create_name === create_name)
    .map(({ create_at }) => create_at)
}
