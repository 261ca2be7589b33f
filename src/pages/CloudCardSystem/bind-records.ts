// Who was given a card and who has none any more: what the records of the project and those of one card share.
import type { CardBindRecord } from '@/api/card-records'
import type { Filter } from '@/components/filters'
import { untilToday } from '@/utils/periods'

/** 1: cards were bound, 2: they were taken off. */
export const whatOf = (type: number) => (type === 1 ? '绑卡' : '解绑')

/** Nobody else did it: the resident, in an app. */
export const isOwnDoing = ({ create_by }: CardBindRecord) =>
  create_by === '00000000-0000-0000-0000-000000000000'

export const startPeriod = () => untilToday(30)

export const periodFilters: Filter<ReturnType<typeof startPeriod>>[] = [
  { title: '开始时间', kind: 'time', field: 'start' },
  { title: '结束时间', kind: 'time', field: 'end' },
]

/** Records have no id: one that is like another in everything is the same. */
export const keyOf = (record: CardBindRecord) => JSON.stringify(record)
