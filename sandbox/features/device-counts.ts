// The number of devices in each state.
import type { GetBuildingStatistics } from '../../src/api/building'
import type { GetDeviceOverviewStatistics, GetDeviceStatistics } from '../../src/api/device'
import { answer, needs } from '../answer'
import { day, integer, oneOf, optional, text } from '../fields'
import { paginate } from '../protocol'
import { buildingsOf } from './buildings'
import { devicesLike, kindFilter } from './device-records'
import { byType, type Device } from './devices'

/**
 * Counts the devices once per state; the states overlap, so the numbers don't add up to `total`. A
 * device with `status` 0, `consume_status` 2 and `alert_status` 1 counts as online, as running and
 * as a warning. A device with a `status` other than 0, 3 or 6 still counts in `total`.
 */
function countsOf(devices: Device[]) {
  const count = (isMatch: (device: Device) => boolean) => devices.filter(isMatch).length
  return {
    total: devices.length,
    online: count(({ status }) => status === 0),
    offline: count(({ status }) => status === 3),
    maintained: count(({ status }) => status === 6),
    running: count(({ status, consume_status }) => status === 0 && consume_status === 2),
    repairs: count(({ repair_status }) => repair_status === 1),
    warnings: count(({ alert_status }) => alert_status === 1),
  }
}

answer<typeof GetDeviceStatistics>()(
  'getDeviceStatistics',
  {
    ...kindFilter,
    status: oneOf('-1'),
    group_id: oneOf('-1'),
    net_type: oneOf('0'),
  },
  needs(20, ({ fields, project }) => {
    const counts = countsOf(devicesLike(project, fields))
    // `free_count` can't become negative, because `countsOf` counts a device as running only if
    // its `status` is also 0. With 10 devices online and 3 of them running, 7 are free.
    return {
      total_count: counts.total,
      online_count: counts.online,
      offline_count: counts.offline,
      run_count: counts.running,
      free_count: counts.online - counts.running,
      maintain_count: counts.maintained,
      repair_count: counts.repairs,
      early_warning_count: counts.warnings,
    }
  }),
)

const place = { building_id: optional(text), floor_id: optional(text), room_id: optional(text) }
answer<typeof GetDeviceOverviewStatistics>()(
  'getDeviceOverviewStatistics',
  { ...place, device_type: optional(integer) },
  ({ fields, project }) =>
    byType(devicesLike(project, fields), (device_type, devices) => {
      // Receives the devices of a single type, so these counts are per type, under other field
      // names than in `getDeviceStatistics`.
      const counts = countsOf(devices)
      return {
        device_type,
        device_total_count: counts.total,
        device_online_count: counts.online,
        device_offline_count: counts.offline,
        device_consume_count: counts.running,
        device_maintain_count: counts.maintained,
        device_repair_count: counts.repairs,
        device_early_warning_count: counts.warnings,
      }
    }),
)

// Only returns buildings with devices that match the filters.
answer<typeof GetBuildingStatistics>()(
  'getBuildingStatistics',
  {
    start: day,
    end: day,
    device_type: integer,
    building_id: text,
    floor_id: text,
    room_id: text,
    page_index: integer,
    page_size: integer,
  },
  needs(20, ({ fields, project }) => {
    const devices = devicesLike(project, fields)
    const all = buildingsOf(project).map(({ id, name }) => {
      // This `place` is the device's own, not the constant with the request fields above. A device
      // without a place matches no building here and is missing from the rows.
      const counts = countsOf(devices.filter(({ place }) => place?.building.id === id))
      const device_count = {
        total_count: counts.total,
        normal_count: counts.online,
        unnormal_count: counts.offline,
        consume_count: counts.running,
        maintain_count: counts.maintained,
        repair_count: counts.repairs,
        early_warning_count: counts.warnings,
      }
      return { id, name, device_count }
    })
    // Empty buildings must go before the pages are cut. If 5 of 12 buildings have matching
    // devices, `paginate` gets 5 rows, and `count` is about those. Filtering afterwards would
    // leave gaps in the pages and count all 12.
    const { rows, total_count: count } = paginate(
      all.filter(({ device_count }) => device_count.total_count),
      fields,
    )
    return { rows, count }
  }),
)
