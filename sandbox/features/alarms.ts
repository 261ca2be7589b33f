// What washers and dryers report of themselves, and the orders that went wrong on them.
import { answer } from '../answer'
import { isQuiet } from '../data'
import { listOf, whole } from '../fields'
import { daysAgo, perProject, some, sumMoney } from '../seed'
import { page } from '../wire'
import { orderOf } from './consumption'
import { byType, devicesOf, isLaundry } from './devices'
import { residentsOf } from './residents'

answer('findDeviceAlarmCountByDeviceType', { device_types: listOf(whole) }, ({ fields, project }) => {
  const alarms = devicesOf(project).filter(
    ({ device_type, alert_status }) => alert_status && fields.device_types.includes(device_type),
  )
  return byType(alarms, (device_type, { length: total }) => ({ device_type, total }))
})

const remarks = ['进水超时', '门锁故障，衣物未取出', '排水异常', '设备启动后断电']

const unusualOrdersOf = perProject('unusual orders', (dice, project) =>
  some(dice, isQuiet(project) ? 0 : 5, devicesOf(project).filter(isLaundry)).map((device, at) => {
    const { device_id, device_type, place } = device
    const finished_time = daysAgo(dice(4))
    return {
      order_id: `${finished_time.slice(0, 10).replaceAll('-', '')}${3_000_000 + at}`,
      device_id,
      device_type,
      staff_phone: some(dice, 1, residentsOf(project))[0].phone,
      building_name: place?.building.name ?? '',
      floor_name: place?.floor.name ?? '',
      room_name: place?.room.name ?? '',
      finished_time,
      remarks: remarks[at % remarks.length],
      consume_money: orderOf(device).fen / 100,
    }
  }),
)

answer('listconsumeunusualorder', { page_index: whole, page_size: whole }, ({ fields, project }) => {
  const orders = unusualOrdersOf(project)
  const { rows, total_count: count } = page(orders, fields)
  return { rows, count, total_money: sumMoney(orders, order => order.consume_money) }
})
