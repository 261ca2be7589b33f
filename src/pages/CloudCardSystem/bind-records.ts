// For the pages with the records of binding and unbinding cards: `BindUnbind` for the whole project, `TiedCardRecord`
// for a single card.
import type { CardBindRecord } from '@/api/card-records'
import type { Filter } from '@/components/filters'
import { untilToday } from '@/utils/periods'

/** The name of an operation. 1: bind, 2: unbind. */
export const operationName = (type: number) => (type === 1 ? '绑卡' : '解绑')

/** Whether the resident has done it themselves in an app, rather than an operator. */
export const isDoneByResident = ({ create_by }: CardBindRecord) =>
  create_by === '00000000-0000-0000-0000-000000000000'

export const startPeriod = () => untilToday(30)

export const periodFilters: Filter<ReturnType<typeof startPeriod>>[] = [
  { title: '开始时间', kind: 'time', field: 'start' },
  { title: '结束时间', kind: 'time', field: 'end' },
]

/** Records have no id, so the whole record is its key. */
export const keyOf = (record: CardBindRecord) => JSON.stringify(record)
