// Warnings from the project's server.
import type {
  CloseSystemNotify,
  GetSystemNotifyCloseRecords,
  GetSystemNotifyDetail,
  GetSystemNotifyList,
  WarningCloseRecord,
  WarningRecord,
} from '../../src/api/warning'
import { answer, needs } from '../answer'
import { isEmpty, isQuiet, userId } from '../data'
import { dateTime, integer, matching, orEmpty, text, type Field } from '../fields'
import { pathOf, storePicture } from '../pictures'
import { paginate, refuse } from '../protocol'
import { addSeconds, daysAgo, perProject, range, sample } from '../seed'
import { devicesOf, gatewayOf, isLaundry, type Device } from './devices'
import { residentsOf } from './residents'

/** The fields that describe a device. In the address, an "F" follows the floor. */
function deviceFields({ device_id, device_type, device_name, place }: Device) {
  // Each part falls back separately, so a device without a place gets the substitute text three
  // times, with the F still after the second.
  const names = [place?.building, place?.floor, place?.room].map(each => each?.name ?? '未分配')
  return {
    deviceaddr: device_id,
    device_type,
    device_name,
    address: `${names[0]} ${names[1]}F ${names[2]}`,
  }
}
/**
 * For warnings that concern no single device. The type is -1 because 0 is a real device type, so a
 * search for a certain type does not find these warnings.
 */
const noDeviceFields = { deviceaddr: 0, device_type: -1, device_name: '', address: '' }

/** In the sample data, a warning is repeated about once a day. The latest ones may still be open. */
const warningsOf = perProject('warnings', (dice, project) => {
  // Leaves before the first shower and the first resident are read below.
  if (isEmpty(project) || isQuiet(project)) return []
  // Repeats a warning the given number of times, of which the first ones, up to the number in
  // open, get status 1 and the rest status 2.
  const raise = (times: number, open: number, warning: Omit<WarningRecord, 'status' | 'createat'>) =>
    range(1, times).map((nth): WarningRecord => {
      // Each repetition lies a day further back, plus 5 minutes and a random part. If the dice
      // give 100, the third one is 2 * 1440 + 5 + 100 = 2985 minutes old.
      const minutes = (nth - 1) * 1440 + 5 + dice(900)
      return { ...warning, status: nth > open ? 2 : 1, createat: addSeconds(daysAgo(0), -60 * minutes) }
    })

  const devices = devicesOf(project)
  // Type 0 is the shower, so the negation selects exactly the devices of that type.
  const showers = devices.filter(({ device_type }) => !device_type)
  const [shower] = showers
  const [resident] = residentsOf(project)
  // The groups are joined and then sorted from new to old. Comparing the times as text is enough,
  // as they begin with the largest unit. The closing records rely on this order.
  return [
    ...devices
      .filter(device => device.alert_status && isLaundry(device))
      .flatMap(device =>
        raise(1 + dice(3), 1, {
          ...deviceFields(device),
          notify_type: 10,
          level: 5,
          tip: `${device.device_id}进水口螺母松动?水压只有标准值的${20 + dice(50)}%`,
          msg: '进水口螺母拆卸报警',
        }),
      ),
    ...devices
      .filter(({ status }) => status === 3)
      .flatMap(device =>
        raise(1, 1, {
          ...deviceFields(device),
          notify_type: 10,
          level: 2,
          tip: `${device.device_id}离线`,
          msg: '设备超过24小时没有上报数据',
        }),
      ),
    ...raise(12, 2, {
      ...deviceFields(shower),
      notify_type: 1,
      level: 3,
      tip: `${shower.device_id}不计量`,
      msg: '连续3次消费的用水量为0升，请检查流量计的接线和叶轮是否被水垢卡住，必要时更换流量计',
    }),
    ...sample(dice, 30, showers).flatMap(device =>
      raise(1, 0, {
        ...deviceFields(device),
        notify_type: 13,
        level: 1,
        tip: `${device.device_id}消费过低`,
        msg: '近7天的消费额低于同楼层平均值的20%',
      }),
    ),
    ...raise(2, 1, {
      ...noDeviceFields,
      notify_type: 11,
      level: 4,
      tip: `网关${devices.map(({ device_id }) => gatewayOf(device_id)).find(Boolean)}离线`,
      msg: '网关30分钟没有心跳，经它联网的设备无法使用',
    }),
    ...raise(1, 1, {
      ...noDeviceFields,
      notify_type: 12,
      level: 1,
      tip: '消费额比上周同期下降35%&用水量上升',
      msg: '可能有设备不计费',
    }),
    ...raise(3, 1, {
      ...noDeviceFields,
      notify_type: 14,
      level: 3,
      tip: `${resident.name}（${resident.phone}）一小时内充值12次后全部提现，累计金额超过5000元`,
      msg: '请核实是否为本人操作',
    }),
  ].sort((a, b) => b.createat.localeCompare(a.createat))
})

/** Records of how warnings were closed. In the sample data, there is one for each title with closed warnings. */
const closingsOf = perProject('closings', (dice, project): WarningCloseRecord[] => {
  const closedWarnings = warningsOf(project).filter(({ status }) => status === 2)
  // A map keeps the last value set for a key. The warnings come newest first, so they are reversed
  // to let the newest one of each title win: of three closed 2, 3 and 4 days back, the one from 2
  // days back stays.
  const latestByTip = new Map(closedWarnings.toReversed().map(warning => [warning.tip, warning]))
  // The closing is dated 240 seconds, or four minutes, after the warning it belongs to.
  return [...latestByTip.values()].map(({ tip, createat }) => ({
    create_by_name: '欧阳雨桐',
    create_time: addSeconds(createat, 240),
    tip,
    description: '已到现场检查，重新拧紧并测试，恢复正常',
    images: dice(2) ? ['螺母', '水压表'].map(pathOf).join(',') : '',
  }))
})

answer<typeof GetSystemNotifyList>()(
  'getsystemnotifylist',
  {
    status: integer,
    notify_type: integer,
    level: integer,
    device_type: integer,
    tip: text,
    msg: text,
    start: orEmpty(dateTime),
    end: orEmpty(dateTime),
    page_index: integer,
    page_size: integer,
  },
  needs(103, ({ fields, project }) => {
    const { status, notify_type, level, device_type, tip, msg, start, end } = fields
    // For status, kind and level, 0 means no filter, but for the device type it is -1, as 0 is a
    // type. The title matches by a part of it or by the exact device id. An empty start sorts
    // before every time and needs no check, whereas an empty end would exclude everything.
    const found = warningsOf(project).filter(
      warning =>
        (!status || warning.status === status) &&
        (!notify_type || warning.notify_type === notify_type) &&
        (!level || warning.level === level) &&
        (device_type === -1 || warning.device_type === device_type) &&
        (String(warning.deviceaddr) === tip || warning.tip.includes(tip)) &&
        warning.msg.includes(msg) &&
        warning.createat >= start &&
        (!end || warning.createat <= end),
    )
    const { rows, total_count: count } = paginate(found, fields)
    return { rows, count }
  }),
)

answer<typeof GetSystemNotifyDetail>()(
  'getsystemnotifydetail',
  { tip: text },
  needs(103, ({ fields, project }) => {
    const sameWarnings = warningsOf(project).filter(({ tip }) => tip === fields.tip)
    // The ID is just the position among the warnings with this title, so it can't be used to find
    // a warning again.
    const rows = sameWarnings.map(({ createat, msg, tip }, at) => ({
      ID: String(at),
      CreateAt: createat,
      Content: msg,
      Tip: tip,
    }))
    // No result is sent as the text [] instead of an array, as it is for the closing records.
    return { rows: rows.length ? rows : '[]', count: rows.length }
  }),
)

answer<typeof GetSystemNotifyCloseRecords>()(
  'closelistrecords',
  { tip: text },
  needs(103, ({ fields, project, origin }) => {
    const records = closingsOf(project).filter(({ tip }) => tip === fields.tip)
    // Inserts the origin at the beginning and after each comma, so a,b becomes two complete
    // addresses. An empty text is returned as it is, because its beginning would match, too, and
    // yield an address without a picture.
    const toUrls = (paths: string) => paths && paths.replace(/^|,/g, start => start + origin)
    return records.length ? records.map(({ images, ...each }) => ({ ...each, images: toUrls(images) })) : '[]'
  }),
)

/** A list of up to three pictures as JSON text, or an empty text. */
const images: Field<string[]> = value => {
  // An empty text means no pictures and is valid. A JSON array without elements is not: it ends in
  // undefined, like one with four pictures.
  if (value === '') return []
  const pictures: unknown = JSON.parse(String(value))
  const isPicture = (each: unknown) => /^data:image\/(jpeg|png);base64,./.test(String(each))
  return Array.isArray(pictures) && pictures.length && pictures.length < 4 && pictures.every(isPicture)
    ? pictures
    : undefined
}

answer<typeof CloseSystemNotify>()(
  'closesystemnotify',
  { tip: text, description: matching(/^\S+$/), image: images, cause: text, create_by: text },
  needs(110, ({ fields, project, operator }) => {
    const { tip, description, image, cause, create_by } = fields
    // The app sends the id of the operator, which has to be the one derived from the account and
    // the project.
    if (create_by !== userId(operator.phone, project))
      refuse('error_args', 'create_by is not who is signed in')
    // A closing applies to all warnings with the same title and message, not to a single one.
    const sameWarnings = warningsOf(project).filter(warning => warning.tip === tip && warning.msg === cause)
    if (!sameWarnings.length) refuse('info_not_exist')
    // One open warning is enough to go on. The check for no matches has to come first, since every
    // is true for an empty list.
    if (sameWarnings.every(({ status }) => status === 2)) refuse('error_record_status')
    // Changes the stored warnings, so the next list shows them as closed.
    for (const warning of sameWarnings) warning.status = 2
    // Put in front, as the newest record. The pictures are stored only here, after all checks, so
    // a refused request leaves none behind.
    closingsOf(project).unshift({
      create_by_name: operator.name,
      create_time: daysAgo(0),
      tip,
      description,
      images: image.map(storePicture).join(','),
    })
  }),
)
