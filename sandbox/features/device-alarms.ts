// Alarms from the analysis of devices: their numbers by place, the alarms of each device, and closing them.
import type {
  CloseBuildingAlarms,
  CloseDeviceAlarms,
  GetBuildingAlarms,
  GetDeviceAlarmHandles,
  GetDeviceAlarmResults,
  GetDeviceAlarms,
  GetFloorAlarms,
} from '../../src/api/device-alarm'
import type { AlarmField } from '../../src/utils/alarms'
import { answer, needs } from '../answer'
import { isQuiet, type Operator, type Project } from '../data'
import { listOf, matching, oneOf, text, type Field } from '../fields'
import { refuse } from '../protocol'
import { addSeconds, daysAgo, guid, perProject, range, sample } from '../seed'
import { nowhere, placeFields } from './buildings'
import { rowOf } from './device-records'
import { deviceOf, devicesOf, isLaundry, type Device } from './devices'

/** The code and the text of each type of alarm. The keys are the fields with the number of such alarms. */
const types: Record<AlarmField, { code: number; text: string }> = {
  no_billing_count: { code: 1, text: '近3次消费的用水量为0升，没有扣费' },
  water_leakage_count: { code: 12, text: '没有订单时仍有水流，可能漏水' },
  low_voltage_count: { code: 5, text: '供电电压低于9V' },
  low_water_temp_count: { code: 9, text: '近7天的平均水温低于35℃' },
  low_consume_count: { code: 2, text: '近7天的使用次数低于同楼层平均值的20%' },
  high_current_count: { code: 6, text: '阀门电流高于600mA，阀芯可能卡住' },
  low_water_velocity_count: { code: 11, text: '近7天的平均流速低于3L/min' },
  long_offline_count: { code: 14, text: '超过72小时没有上报数据' },
  high_voltage_count: { code: 4, text: '供电电压高于15V' },
  low_current_count: { code: 7, text: '阀门电流低于50mA，接线可能松动' },
  disassemble_nut_count: { code: 13, text: '进水口螺母被拆卸' },
  out_of_use_count: { code: 3, text: '超过30天没有人使用' },
}
/**
 * `Object.keys` is typed as plain strings, hence the cast. It is sound as long as `types` has
 * exactly the keys of `AlarmField`, which its type demands.
 */
const alarmFields = Object.keys(types) as AlarmField[]
/**
 * These can't be closed for whole buildings, only by their ids through `closeDeviceAlarms`.
 */
const FATAL: AlarmField[] = ['no_billing_count', 'water_leakage_count']

/** How an operator closed some alarms. Alarms of a device that were closed together share this record. */
interface Closing {
  /**
   * The id of the first alarm in the group that was closed.
   */
  id: string
  handle_by_name: string
  handle_at: string
  description: string
}
interface Alarm {
  id: string
  /**
   * The device object itself. Alarms are matched to devices by identity, not by id.
   */
  device: Device
  type: AlarmField
  create_at: string
  /** Missing while the alarm is open. */
  closing?: Closing
}

const recordsOf = perProject('device alarms', (dice, project): Alarm[] => {
  // Moves the time back by less than 80,000 seconds, which is under a day. An alarm raised with
  // `days` 3 is thus between three and four days old.
  const raise = (device: Device, type: AlarmField, days: number): Alarm => ({
    id: guid('device alarm', project.projectappid, String(dice(1e9))),
    device,
    type,
    create_at: addSeconds(daysAgo(days), -dice(80_000)),
  })
  const devices = isQuiet(project) ? [] : devicesOf(project)
  // Showers are type 0, hence the negation.
  const showers = devices.filter(({ device_type }) => !device_type)
  // These two types depend on the state of a device and are raised separately below, so they
  // aren't drawn at random for open alarms.
  const usualFields = alarmFields.filter(
    field => !['long_offline_count', 'disassemble_nut_count'].includes(field),
  )
  // Offline devices get one alarm, and so do laundry devices with an alert. Some showers are drawn
  // in addition: 60 showers mean 10 draws. The sets drop repeated draws, so a shower gets one to
  // three alarms, each of a different type.
  const openAlarms = [
    ...devices.filter(({ status }) => status === 3).map(device => raise(device, 'long_offline_count', 3)),
    ...devices
      .filter(device => device.alert_status && isLaundry(device))
      .map(device => raise(device, 'disassemble_nut_count', dice(3))),
    ...[...new Set(sample(dice, showers.length / 6, showers))].flatMap(device =>
      [...new Set(sample(dice, 1 + dice(3), usualFields))].map(type => raise(device, type, dice(7))),
    ),
  ]
  // `range` includes both ends, so there are one to three alarms and `alarms[0]` exists. `days` is
  // 8 to 67, and the closing comes one day nearer to today, which puts it after each of its
  // alarms.
  const pastAlarms = sample(dice, showers.length / 8, showers).flatMap(device => {
    const days = 8 + dice(60)
    const alarms = range(0, dice(3)).map(() => raise(device, alarmFields[dice(alarmFields.length)], days))
    const closing = {
      id: alarms[0].id,
      handle_by_name: '欧阳雨桐',
      handle_at: daysAgo(days - 1),
      description: '已到现场检查，清洗滤网并重新校准，恢复正常',
    }
    // All copies refer to the same `closing` object. `deviceAlarmHandles` groups by this object,
    // so a copy for each alarm would split the group.
    return alarms.map(alarm => ({ ...alarm, closing }))
  })
  // Newest first. `statistics` and `deviceAlarmHandles` rely on it when they take the time of a
  // group from its first alarm.
  return [...openAlarms, ...pastAlarms].sort((a, b) => b.create_at.localeCompare(a.create_at))
})

/** The alarms in the order of the devices, i.e. by place. When a device is deleted, its alarms disappear, too. */
const alarmsOf = (project: Project) =>
  devicesOf(project).flatMap(device => recordsOf(project).filter(alarm => alarm.device === device))
const isOpen = ({ closing }: Alarm) => !closing

function countsOf(alarms: Alarm[]) {
  // Starts with all types at 0, so that a row has every field even if it has no such alarm.
  const counts = {
    count: alarms.length,
    no_billing_count: 0,
    water_leakage_count: 0,
    low_voltage_count: 0,
    low_water_temp_count: 0,
    low_consume_count: 0,
    high_current_count: 0,
    low_water_velocity_count: 0,
    long_offline_count: 0,
    high_voltage_count: 0,
    low_current_count: 0,
    disassemble_nut_count: 0,
    out_of_use_count: 0,
  }
  for (const { type } of alarms) counts[type]++
  return counts
}

/**
 * A `Map` compares objects by identity and accepts undefined as a key. Groups come in the order of
 * their first alarm, and the alarms within them keep their order.
 */
function groupBy(alarms: Alarm[], keyOf: (alarm: Alarm) => unknown) {
  const groups = new Map<unknown, Alarm[]>()
  for (const alarm of alarms) groups.set(keyOf(alarm), [...(groups.get(keyOf(alarm)) ?? []), alarm])
  return [...groups.values()]
}

/** The fields that describe a device's place. If it has none, the names are empty. */
function placeOf({ place }: Device) {
  const { building_name, floor_name, room_name, ...ids } = placeFields(place)
  const names = place
    ? { building_name, floor_name, room_name }
    : { building_name: '', floor_name: '', room_name: '' }
  // A device without a floor gets `nowhere` as its floor, so `deviceAlarms` can ask for such
  // devices by that id like for any floor.
  return { ...ids, ...names, floor_id: ids.floor_id || nowhere }
}

/** Counts the alarms of each building, floor or device, depending on `level`. */
function statistics(alarms: Alarm[], level: 'building_id' | 'floor_id' | 'device_id') {
  // Works out the possible keys and picks the one for `level`.
  const idOf = ({ device }: Alarm) => ({ ...placeOf(device), device_id: device.device_id })[level]
  const rowsOf = (some: Alarm[]) => {
    const rows = groupBy(some, idOf).map(group => {
      const [{ device, create_at }] = group
      // Undefined for buildings and floors, which leaves the last four fields of the row undefined
      // as well. For a device, `total_alarm_count` counts its open and closed alarms together,
      // whichever list the row is in.
      const rowDevice = level === 'device_id' ? device : undefined
      return {
        ...placeOf(device),
        ...countsOf(group),
        device_id: rowDevice?.device_id,
        device_type: rowDevice?.device_type,
        total_alarm_count: rowDevice && alarms.filter(alarm => alarm.device === rowDevice).length,
        alarm_time: rowDevice && create_at,
      }
    })
    return rows.length ? rows : ('[]' as const)
  }
  // Each list is grouped on its own. A device with two open alarms and one closed alarm has a row
  // in both, with a `count` of 2 and 1.
  const [openAlarms, closedAlarms] = [alarms.filter(isOpen), alarms.filter(alarm => !isOpen(alarm))]
  return {
    untreat_count: openAlarms.length,
    treated_count: closedAlarms.length,
    untreat_list: rowsOf(openAlarms),
    treated_list: rowsOf(closedAlarms),
  }
}

/**
 * An empty id stands for all buildings.
 */
const alarmsInBuilding = (project: Project, id: string) =>
  alarmsOf(project).filter(({ device }) => !id || placeOf(device).building_id === id)

answer<typeof GetBuildingAlarms>()(
  'buildingAlarms',
  { building_id: text },
  needs(103, ({ fields, project }) =>
    statistics(alarmsInBuilding(project, fields.building_id), 'building_id'),
  ),
)
answer<typeof GetFloorAlarms>()(
  'floorAlarms',
  { building_id: text },
  needs(103, ({ fields, project }) => statistics(alarmsInBuilding(project, fields.building_id), 'floor_id')),
)
answer<typeof GetDeviceAlarms>()(
  'deviceAlarms',
  { floor_id: text },
  needs(103, ({ fields, project }) =>
    statistics(
      alarmsOf(project).filter(({ device }) => placeOf(device).floor_id === fields.floor_id),
      'device_id',
    ),
  ),
)

const alarmsOfDevice = (project: Project, id: string) => {
  // The id arrives as text, while devices are looked up by number.
  const device = deviceOf(project, Number(id))
  return { device, alarms: alarmsOf(project).filter(alarm => alarm.device === device) }
}

answer<typeof GetDeviceAlarmResults>()(
  'deviceAlarmResults',
  { device_id: matching(/^\d+$/), with_suggestion: oneOf('1') },
  needs(103, ({ fields, project }) => {
    const { device, alarms } = alarmsOfDevice(project, fields.device_id)
    const { group_name, net_type } = rowOf(project, device)
    // Closed alarms aren't among the results; they are found through `deviceAlarmHandles`.
    const results = alarms.filter(isOpen).map(({ id, type, create_at }) => ({
      id,
      result: types[type].code,
      result_msg: types[type].text,
      create_at,
      suggestion_html:
        '<p><b>处理建议</b></p><ol><li>检查接线和<span style="color:#d8481f">滤网</span></li><li>重启设备后再测试一次</li></ol>',
    }))
    return {
      ...placeOf(device),
      device_id: device.device_id,
      device_type: device.device_type,
      device_group_name: group_name,
      device_net_type: net_type,
      results: results.length ? results : '[]',
    }
  }),
)

answer<typeof GetDeviceAlarmHandles>()(
  'deviceAlarmHandles',
  { device_id: matching(/^\d+$/) },
  needs(103, ({ fields, project }) => {
    const { alarms } = alarmsOfDevice(project, fields.device_id)
    // Alarms closed together form one group, and all open ones form another, as their key is
    // undefined. With two open alarms and three closed together there are two handles, and the
    // total is 5.
    const handles = groupBy(alarms, ({ closing }) => closing).map(group => {
      const [{ id, create_at, closing }] = group
      // For open alarms the details of the closing are empty strings.
      const { handle_by_name = '', handle_at = '', description = '' } = closing ?? {}
      const status = closing ? 2 : 1
      return { id, ...countsOf(group), alarm_time: create_at, status, handle_by_name, handle_at, description }
    })
    return { total_alarm_count: alarms.length, handles: handles.length ? handles : '[]' }
  }),
)

// ---- Closing

const pictures = listOf(matching(/^data:image\/(jpeg|png);base64,./))
/**
 * Here the pictures come as JSON text, or as an empty string if there are none. The text has to be
 * parsed before the list can be checked.
 */
const optionalPictures: Field<string[]> = value => (value === '' ? [] : pictures(JSON.parse(String(value))))
const note = matching(/\S/)

/**
 * Makes one record for each device: closing three alarms of one device and one of another gives
 * two records. The alarms passed in are the stored ones, since filtering doesn't copy them, so
 * assigning `closing` is all it takes to close them. The answer is the text `'True'`, not a
 * boolean.
 */
function close(alarms: Alarm[], { name }: Operator, description: string) {
  for (const group of groupBy(alarms, ({ device }) => device)) {
    const [{ id }] = group
    const closing = { id, handle_by_name: name, handle_at: daysAgo(0), description }
    for (const alarm of group) alarm.closing = closing
  }
  return 'True'
}

answer<typeof CloseBuildingAlarms>()(
  'closeBuildingAlarms',
  { description: note, expression: matching(/^[a-z_]+:[\da-f-]+(,[\da-f-]+)*$/), images: optionalPictures },
  needs(110, ({ fields: { description, expression }, project, operator }) => {
    // The pattern allows exactly one colon, so there are always two parts: the type and the ids of
    // buildings, separated by commas.
    const [name, ids] = expression.split(':')
    // The type comes without its ending: `low_voltage` finds `low_voltage_count`, and an unknown
    // one finds nothing and is refused.
    const type = alarmFields.find(field => field === name + '_count')
    if (!type || FATAL.includes(type)) refuse('error_args', `${name} can't be closed in buildings`)
    // Alarms that are already closed are left out, or their earlier record would be replaced.
    const alarms = alarmsOf(project).filter(
      alarm =>
        isOpen(alarm) && alarm.type === type && ids.split(',').includes(placeOf(alarm.device).building_id),
    )
    return alarms.length ? close(alarms, operator, description) : 'False'
  }),
)

answer<typeof CloseDeviceAlarms>()(
  'closeDeviceAlarms',
  { result_id: text, description: note, images: pictures },
  needs(110, ({ fields: { result_id, description }, project, operator }) => {
    // `result_id` may hold several ids with commas between them. Ids that are unknown or already
    // closed are skipped, and the answer is `'False'` only if none is left.
    const alarms = alarmsOf(project).filter(alarm => isOpen(alarm) && result_id.split(',').includes(alarm.id))
    return alarms.length ? close(alarms, operator, description) : 'False'
  }),
)
