import type { HandlingRecord, WorkOrder } from '@/api/work-order'
import { toList } from '@/utils/values'

/** When an operator has answered a report with a text: what was done about it has no ids. */
export function answersIn(
  { record }: WorkOrder,
  { result, create_name }: Pick<HandlingRecord, 'result' | 'create_name'>,
) {
  return toList<HandlingRecord>(record)
    .filter(each => each.result === result && each.create_name === create_name)
    .map(({ create_at }) => create_at)
}
