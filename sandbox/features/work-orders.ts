// Work orders: repairs and complaints that residents have reported.
import type { GetListRepair, GetRepairStatusCounts, GetRepairTypeCounts } from '../../src/api/work-order'
import type { GetHomeContent } from '../../src/api/home'
import { answer, needs } from '../answer'
import { isEmpty, isLarge, isQuiet, phones, userId, type Project } from '../data'
import { dateTime, integer, oneOf, optional, orEmpty, text, type Values } from '../fields'
import { pathOf } from '../pictures'
import { addSeconds, daysAgo, guid, perProject, sample, update } from '../seed'
import { paginate } from '../protocol'
import { entriesOf, type Order } from './books'
import { placeFields } from './buildings'
import { damageSymptomsOf } from './damage'
import { rowOf } from './device-records'
import { byType, devicesOf, type Device } from './devices'
import { residentsOf } from './residents'

const faults = [
  '水温忽冷忽热，洗到一半变凉',
  '不出水',
  '刷卡没有反应',
  '漏水，地面积水，已用盆接着。隔壁房间的墙面也开始渗水，请尽快安排师傅上门，晚上七点以后都有人在',
  '',
]
const complaints = ['没有用水却扣了费', '洗衣中途停止，钱没有退', '扣费金额不对']
const closedStatuses = ['treat', 'evaluated', 'close', 'canceled', 'finished']

/** The order that a complaint is about: the last one on this device in the two days before. Undefined if none. */
function orderBefore(project: Project, device: Device, end: string) {
  const start = addSeconds(end, -2 * 86_400)
  return [...entriesOf(project, 'order', { start, end, devices: [device] })].at(-1)
}

const noUsage = { consume_time: undefined, consume_money: undefined, consume_timing: undefined }

/**
 * The fields that tell which order a complaint is about. Some versions of the residents' app send the order's id,
 * others a record as JSON text.
 */
function orderFields({ id, seconds, money }: Order, asRecord: boolean) {
  const usage = { consume_time: seconds + 12, consume_money: money, consume_timing: seconds }
  return asRecord
    ? { extend: JSON.stringify({ order_id: id, ...usage }), ...noUsage }
    : { extend: id, ...usage }
}

export const workOrdersOf = perProject('work orders', (dice, project) => {
  const devices = devicesOf(project)
  const symptoms = damageSymptomsOf(project).map(({ name }) => name)
  /** Creates a report within a period of `days` days that ended `ago` days ago. */
  const report = (order_type: 0 | 1, device: Device, status: string, days: number, ago = 0) => {
    const create_at = addSeconds(daysAgo(ago), -60 * (10 + dice(days * 1440)))
    const order = order_type ? orderBefore(project, device, create_at) : undefined
    const neighbours = residentsOf(project).filter(
      ({ place }) => place?.building.id === device.place?.building.id,
    )
    const [neighbour] = sample(dice, 1, neighbours.length ? neighbours : residentsOf(project))
    const resident = order?.resident ?? neighbour
    const texts = order_type ? complaints : faults
    const asRecord = dice(2) > 0
    return {
      id: guid('work order', project.projectappid, String(dice(1e9))),
      order_type,
      status,
      device_type: device.device_type,
      device_addr: device.device_id,
      device_name: device.device_name,
      group_name: rowOf(project, device).group_name,
      ...placeFields(device.place ?? resident.place),
      create_at,
      staff_id: resident.id,
      staff_name: resident.name,
      phone: resident.phone,
      description: texts[dice(texts.length)],
      damage_status: JSON.stringify(order_type ? [] : [...new Set(sample(dice, dice(3), symptoms))]),
      pictures: order_type ? [] : sample(dice, dice(4), ['花洒', '地面', '显示屏']),
      ...(order ? orderFields(order, asRecord) : { extend: '', ...noUsage }),
      /** The id of the operator who is handling the report. */
      processpersonid: ['untreat', 'canceled'].includes(status) ? '' : userId(phones.technician, project),
    }
  }
  const openReports = (type: 0 | 1, reportedDevices: Device[]) =>
    reportedDevices.map(device => report(type, device, dice(4) ? 'untreat' : 'handling', 3))
  const pastReports = (type: 0 | 1, count: number, days = 40, ago = 0) =>
    sample(dice, isQuiet(project) ? 0 : count, devices).map(device =>
      report(type, device, closedStatuses[dice(closedStatuses.length)], days, ago),
    )
  const brokenDevices = devices.filter(({ repair_status }) => repair_status)
  const orders = [
    // Some devices were reported several times.
    ...openReports(0, [...brokenDevices, ...sample(dice, isLarge(project) ? 45 : 3, brokenDevices)]),
    ...openReports(1, sample(dice, isQuiet(project) ? 0 : 4, devices)),
    ...pastReports(0, 60),
    ...pastReports(1, 20),
    ...pastReports(0, 500, 365, 40),
  ].sort((a, b) => b.create_at.localeCompare(a.create_at))
  if (!isQuiet(project) && !isEmpty(project)) {
    const [unreadableReport, ...others] = orders.filter(
      ({ order_type, status }) => !order_type && status === 'untreat',
    )
    // Remove the device from one report. The device still counts as broken, so choose one that was reported several
    // times.
    const hasSeveral = ({ device_addr }: (typeof orders)[number]) =>
      others.filter(other => other.device_addr === device_addr).length > 1
    const withoutDevice = others.find(hasSeveral) ?? others[0]
    // The list of symptoms in another report is cut off, so it can't be read.
    unreadableReport.damage_status = '["花洒不出水'
    update(withoutDevice, { device_addr: 0, device_name: '', group_name: '' })
  }
  return orders
})
export type WorkOrder = ReturnType<typeof workOrdersOf>[number]

/** Returns a report in the format of the server. */
export const workOrderOf = ({ pictures, ...order }: WorkOrder, origin: string) => ({
  ...order,
  img_url_list: pictures.map(name => origin + pathOf(name)),
})

const ofType = (orders: WorkOrder[], type: number) => orders.filter(({ order_type }) => order_type === type)
const count = (orders: WorkOrder[], status: string) => orders.filter(order => order.status === status).length

answer<typeof GetHomeContent>()(
  'gethomecontent',
  { user_role: oneOf('admin', 'operate') },
  needs(27, ({ project }) => {
    const orders = workOrdersOf(project)
    return {
      work_order: {
        untreat_repair_count: count(ofType(orders, 0), 'untreat'),
        untreat_complaint_count: count(ofType(orders, 1), 'untreat'),
      },
    }
  }),
)

answer<typeof GetRepairTypeCounts>()(
  'device_repair_statistics',
  { type: oneOf('0', '1') },
  needs(27, ({ fields, project }) => {
    const types = byType(ofType(workOrdersOf(project), Number(fields.type)), (device_type, orders) => ({
      device_type,
      untreat: count(orders, 'untreat'),
      handling: count(orders, 'handling'),
    }))
    return types.length ? types : '[]'
  }),
)

// ---- The lists

/** The filters that must be equal to the field with the same name. */
const exactFilters = {
  status: optional(oneOf('', 'untreat', 'handling', ...closedStatuses)),
  device_addr: optional(text),
  processpersonid: optional(text),
  building_id: optional(text),
  floor_id: optional(text),
  room_id: optional(text),
  staff_id: optional(text),
}
const filters = {
  ...exactFilters,
  type: optional(integer),
  device_type: optional(orEmpty(integer)),
  damage_status: optional(text),
  phone: optional(text),
  start: optional(orEmpty(dateTime)),
  end: optional(orEmpty(dateTime)),
  page_index: integer,
  page_size: integer,
}

/** Finds the reports that match all filters. Missing and empty filters are ignored. */
function findReports(project: Project, fields: Values<typeof filters>) {
  const { type, device_type = '', damage_status = '', phone = '', start, end } = fields
  const names = Object.keys(exactFilters) as (keyof typeof exactFilters)[]
  return workOrdersOf(project).filter(
    order =>
      names.every(name => !fields[name] || String(order[name]) === fields[name]) &&
      (type === undefined || order.order_type === type) &&
      (device_type === '' || device_type === -1 || order.device_type === device_type) &&
      order.damage_status.includes(damage_status) &&
      order.phone.includes(phone) &&
      order.create_at >= (start || '') &&
      order.create_at <= (end || daysAgo(0)),
  )
}

answer<typeof GetListRepair>()(
  'listRepair',
  filters,
  needs(27, ({ fields, project, origin }) => {
    const { rows, total_count } = paginate(findReports(project, fields), fields, order =>
      workOrderOf(order, origin),
    )
    return { rows, count: total_count }
  }),
)

answer<typeof GetRepairStatusCounts>()(
  'status_statistics',
  filters,
  needs(27, ({ fields, project }) => {
    const orders = findReports(project, fields)
    const states = [...new Set(orders.map(({ status }) => status))]
    return states.length ? states.map(status => ({ status, total_count: count(orders, status) })) : '[]'
  }),
)
