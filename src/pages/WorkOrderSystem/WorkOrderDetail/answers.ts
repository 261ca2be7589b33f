import { GetRepairDetail, type HandlingRecord } from '@/api/work-order'
import { toList } from '@/utils/values'

interface Sought extends Pick<HandlingRecord, 'result' | 'create_name'> {
  /** Of the report. */
  id: string
}

/** When an operator has answered a report with a text: what was done about it has no ids. */
export async function findAnswers({ id, result, create_name }: Sought) {
  const { record } = await GetRepairDetail({ id })
  return toList<HandlingRecord>(record)
    .filter(each => each.result === result && each.create_name === create_name)
    .map(({ create_at }) => create_at)
}
