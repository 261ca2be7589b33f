// The number of residents, how many of them are new, and how many have used a device.
import type { GetNewStaffTrend } from '../../src/api/home'
import type { GetBuildingStaffCountStatistics, GetStaffOverview } from '../../src/api/statistics'
import { answer, needs } from '../answer'
import { dateTime } from '../fields'
import { datesIn } from '../seed'
import { entriesOf } from './books'
import { buildingsOf } from './buildings'
import { sumsOf } from './order-sums'
import { residentsOf, type Resident } from './residents'

/**
 * Both are compared with `create_at` as text, and both ends are included.
 */
const period = { start: dateTime, end: dateTime }

answer<typeof GetStaffOverview>()(
  'getstaffoverview',
  period,
  needs(64, ({ fields: { start, end }, project }) => {
    // The counts describe everyone registered by `end`, not just those of the period. Only the new
    // ones are also compared with `start`. Men and women may add up to less than the total, since
    // `sex` can be 0.
    const residents = residentsOf(project).filter(({ create_at }) => create_at <= end)
    const count = (isMatch: (resident: Resident) => boolean) => residents.filter(isMatch).length
    return {
      staff_count: {
        total_count: residents.length,
        male_count: count(({ sex }) => sex === 1),
        female_count: count(({ sex }) => sex === 2),
      },
      newstaff_count: count(({ create_at }) => create_at >= start),
      sleeping_user_count: count(({ active_status }) => active_status === 2),
      consume_count: { total_count: sumsOf(project, { start, end, device_type: '' }).resident.size },
    }
  }),
)

answer<typeof GetBuildingStaffCountStatistics>()(
  'getbuildingstaffcountstatistics',
  period,
  needs(64, ({ fields, project }) => {
    // Collected once for all buildings. It contains the resident objects themselves, so the lookup
    // below needs those from `residentsOf`, not copies.
    const { resident: consumers } = sumsOf(project, { ...fields, device_type: '' })
    return buildingsOf(project).map(({ id, name }) => {
      // Residents without a place match no building, so the totals of the buildings can add up to
      // less than the number of residents.
      const residents = residentsOf(project).filter(({ place }) => place?.building.id === id)
      return {
        building_name: name,
        active_count: residents.filter(resident => consumers.has(resident)).length,
        total_count: residents.length,
      }
    })
  }),
)

answer<typeof GetNewStaffTrend>()(
  'getnewstafftrend',
  period,
  needs(64, ({ fields, project }) => {
    // Every date gets an entry in advance, so days on which nothing happened are still returned
    // with 0. The set counts a resident once a day: three orders by one person on the same date
    // make 1.
    const days = new Map(datesIn(fields).map(date => [date, { registered: 0, active: new Set<Resident>() }]))
    // The period must be checked first, because a date outside it has no entry in `days` and the
    // increment would throw.
    for (const { create_at } of residentsOf(project))
      if (create_at >= fields.start && create_at <= fields.end) days.get(create_at.slice(0, 10))!.registered++
    // Has no check of its own: it relies on `entriesOf` keeping to the period.
    for (const { create_at, resident } of entriesOf(project, 'order', fields))
      days.get(create_at.slice(0, 10))!.active.add(resident)
    // The first trend carries no dates. Its values match the second by position, as a map keeps
    // the order in which its keys were added.
    return {
      new_staff_trend: [...days.values()].map(({ registered }) => ({ count: registered })),
      active_staff_trend: [...days].map(([date, { active }]) => ({
        time: `${date} 00:00:00`,
        count: active.size,
      })),
    }
  }),
)
