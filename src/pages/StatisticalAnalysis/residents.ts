// Prepares the data for the cards about residents.
import type { StaffTrend } from '@/api/home'
import type { BuildingStaffCount, StaffOverview } from '@/api/statistics'
import { changeOf } from '@/components/figures'
import { placeText } from '@/utils/buildings'
import { monthAndDay } from '@/utils/times'
import { toList } from '@/utils/values'
import type { Scope } from './statistics'

type Overview = Partial<StaffOverview>

const newcomers = ({ newstaff_count }: Overview) => newstaff_count
const consumers = ({ consume_count }: Overview) => consume_count?.total_count
/** All registered residents except the dormant ones. */
function atSchool({ staff_count, sleeping_user_count: asleep }: Overview) {
  const all = staff_count?.total_count
  return typeof all === 'number' && typeof asleep === 'number' ? all - asleep : undefined
}

/** The numbers of residents, and how they have changed since the previous period. */
export function residentFigures(now: Overview, before: Overview = {}) {
  if (!Object.keys(now).length) return
  const change = (count: (of: Overview) => number | undefined) => changeOf(count(now), count(before))
  const top = now.staff_count?.total_count || 0
  const sleep = now.sleeping_user_count || 0
  return {
    all: {
      top,
      maleCount: now.staff_count?.male_count || 0,
      femaleCount: now.staff_count?.female_count || 0,
    },
    center: { value: newcomers(now) || 0, change: change(newcomers) },
    school: { value: top - sleep, change: change(atSchool) },
    sleep: { value: sleep },
    consume: { value: consumers(now) || 0, change: change(consumers) },
  }
}
export type ResidentFigures = NonNullable<ReturnType<typeof residentFigures>>

/** The maximum number of days for the presets "近7天" (2) and "近30天" (3). */
const maxDays: Record<number, number | undefined> = { 2: 7, 3: 31 }

/** The active and the new residents of each day. The server returns two lists, which belong together by position. */
export function activeNewUsers(
  trend: Partial<StaffTrend>,
  { hasOwnFilters, preset }: Pick<Scope, 'hasOwnFilters' | 'preset'>,
) {
  const newcomers = toList<{ count: number }>(trend.new_staff_trend)
  const days = toList<{ time: string; count: number }>(trend.active_staff_trend).map(
    ({ time, count }, at) => ({ date: monthAndDay(time), active: count, new: newcomers[at]?.count }),
  )
  const isEmpty = days.every(day => !day.active && !day.new)
  return days.length < 2 || isEmpty ? undefined : days.slice(0, hasOwnFilters ? undefined : maxDays[preset])
}

/** The residents of each building as bars, the last building first. */
export function buildingUsers(rows: BuildingStaffCount[]) {
  const buildings = [...rows].reverse()
  return rows.length
    ? {
        yData: buildings.map(({ building_name }) => placeText(building_name)),
        chartData: [
          { name: '活跃用户', data: buildings.map(({ active_count }) => active_count) },
          { name: '总人数', data: buildings.map(({ total_count }) => total_count) },
        ],
      }
    : undefined
}
