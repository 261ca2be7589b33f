// Loads the daily consumption for `ConsumeTrend`. For a single day, nothing is loaded, because there is no trend.
import { GetConsumeTrend, type ConsumeDay, type Period } from '@/api/home'
import { can } from '@/store/permission'
import { wholeDays } from '@/utils/periods'
import { EnumPermissionNames } from '@/utils/permissions'
import { monthAndDay } from '@/utils/times'
import { toList } from '@/utils/values'
import { useAsyncData } from '../useAsyncData'

const { 数据分析, 消费分析 } = EnumPermissionNames

/** The date of a day, such as "5/7". */
export const shortDay = ({ date_time }: ConsumeDay) => monthAndDay(date_time).split('-').map(Number).join('/')

export const consumeTrend = (period: Period) =>
  useAsyncData(
    async query => {
      const fields = { deviceType: -1, business_mode: 5, consume_type: 'all' } as const
      const days = toList<ConsumeDay>(await GetConsumeTrend({ ...fields, ...query }))
      return days.filter(({ date_time }) => date_time)
    },
    period,
    { when: () => can({ oneOf: [数据分析, 消费分析] }) && wholeDays(period.start, period.end) >= 1 },
  )
