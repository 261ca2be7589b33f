/*
 * Checks the figures about residents and their changes, the daily trend, and the bars of the
 * buildings. The functions get plain objects shaped like responses, often with fields missing,
 * since a missing value must not turn into a wrong change or an empty chart.
 */
import { expect, test } from 'vitest'
import { activeNewUsers, buildingUsers, residentFigures } from './residents'

const counts = (total_count: number) => ({ total_count, male_count: 0, female_count: 0 })

test('the figures show the change since the previous period if both values are known', () => {
  const now = {
    staff_count: counts(320),
    newstaff_count: 5,
    sleeping_user_count: 20,
    consume_count: { total_count: 90 },
  }
  const changes = (before?: object) => {
    const { center, school, consume } = residentFigures(now, before)!
    return [center, school, consume].map(({ change }) => change?.text)
  }
  // 5 - 8 = -3 new residents. At school are 320 - 20 = 300 now and 320 - 30 = 290 before, so +10.
  // An equal value gives '+0', not a missing change.
  expect(changes({ ...now, newstaff_count: 8, sleeping_user_count: 30 })).toEqual(['-3', '+10', '+0'])
  // Each figure lacks a value it needs from the previous period, so none is compared with 0.
  expect(changes({ staff_count: counts(300), sleeping_user_count: null, consume_count: null })).toEqual([
    undefined,
    undefined,
    undefined,
  ])
  expect(changes()).toEqual([undefined, undefined, undefined])

  // A missing figure is 0. In an empty response, there are no figures at all.
  const { school, consume } = residentFigures({ staff_count: counts(7) }, now)!
  // Without a dormant count, 7 - 0 = 7 is shown, but there is no change, because that needs both
  // numbers. `toEqual` ignores the undefined `change`.
  expect([school, consume]).toEqual([{ value: 7 }, { value: 0 }])
  expect(residentFigures({}, now)).toBeUndefined()
})

test('a preset period shows only as many days as it names, any other period all of them', () => {
  // Only the active list has dates. The new residents are matched to them by position.
  const trend = (active: number[], registered: number[]) => ({
    active_staff_trend: active.map((count, at) => ({ time: `2024-03-${10 + at} 00:00:00`, count })),
    new_staff_trend: registered.map(count => ({ count })),
  })
  const long = trend(Array(40).fill(1), [])
  const days = (preset: number, hasOwnFilters = false) =>
    activeNewUsers(long, { preset, hasOwnFilters })?.length
  // Preset 2 keeps 7 days and preset 3 keeps 31. -1 has no limit, and own filters lift the limit
  // of a preset.
  expect([days(2), days(3), days(-1), days(2, true)]).toEqual([7, 31, 40, 40])

  const page = { preset: 2, hasOwnFilters: false }
  expect(activeNewUsers(trend([0, 4], [1, 0]), page)).toEqual([
    { date: '03-10', active: 0, new: 1 },
    { date: '03-11', active: 4, new: 0 },
  ])
  // A single day, days with only zeros, and missing lists all give no chart.
  for (const empty of [trend([3], [3]), trend([0, 0], [0, 0]), {}])
    expect(activeNewUsers(empty, page)).toBeUndefined()
})

test('the last building comes first, also when the chart is drawn again', () => {
  const rows = ['1号楼', '2号楼'].map((building_name, at) => ({
    building_name,
    active_count: at,
    total_count: 9,
  }))
  // Both calls get the same `rows`. If the function reversed them in place, the second result
  // would be the wrong way round.
  for (const { yData, chartData } of [buildingUsers(rows)!, buildingUsers(rows)!])
    expect([yData, chartData[0].data]).toEqual([
      ['2号楼', '1号楼'],
      [1, 0],
    ])
})
