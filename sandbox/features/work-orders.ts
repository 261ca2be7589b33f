// What residents have reported of the devices.
import dayjs from 'dayjs'
import { answer, needs } from '../answer'
import { isQuiet } from '../data'
import { moment, text, whole, word } from '../fields'
import { guid, perProject, some } from '../seed'
import { page } from '../wire'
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
const finished = ['treat', 'evaluated', 'close', 'canceled', 'finished']

const workOrdersOf = perProject('work orders', (dice, project) => {
  const devices = devicesOf(project)
  const report = (order_type: 0 | 1, { place, ...device }: Device, status: string, days: number) => {
    const neighbours = residentsOf(project).filter(each => each.place?.building.id === place?.building.id)
    const [resident] = some(dice, 1, neighbours.length ? neighbours : residentsOf(project))
    const texts = order_type ? complaints : faults
    return {
      id: guid('work order', project.projectappid, String(dice(1e9))),
      order_type,
      status,
      device_type: device.device_type,
      device_addr: device.device_id,
      device_name: device.device_name,
      building_name: place?.building.name ?? '',
      floor_name: place?.floor.name ?? '',
      room_name: place?.room.name ?? '',
      create_at: dayjs()
        .subtract(10 + dice(days * 1440), 'minute')
        .format('YYYY-MM-DD HH:mm:ss'),
      staff_id: resident.id,
      staff_name: resident.name,
      phone: resident.phone,
      description: texts[dice(texts.length)],
    }
  }
  const open = (type: 0 | 1, reported: Device[]) =>
    reported.map(device => report(type, device, dice(4) ? 'untreat' : 'handling', 3))
  const past = (type: 0 | 1, count: number) =>
    some(dice, isQuiet(project) ? 0 : count, devices).map(device =>
      report(type, device, finished[dice(finished.length)], 40),
    )
  return [
    ...open(
      0,
      devices.filter(({ repair_status }) => repair_status),
    ),
    ...open(1, some(dice, isQuiet(project) ? 0 : 4, devices)),
    ...past(0, 60),
    ...past(1, 20),
  ].sort((a, b) => b.create_at.localeCompare(a.create_at))
})

type WorkOrders = ReturnType<typeof workOrdersOf>
const ofType = (orders: WorkOrders, type: number) => orders.filter(({ order_type }) => order_type === type)
const count = (orders: WorkOrders, status: string) => orders.filter(order => order.status === status).length

answer(
  'gethomecontent',
  { user_role: word('admin', 'operate') },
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

answer(
  'device_repair_statistics',
  { type: word('0', '1') },
  needs(27, ({ fields, project }) =>
    byType(ofType(workOrdersOf(project), Number(fields.type)), (device_type, orders) => ({
      device_type,
      untreat: count(orders, 'untreat'),
      handling: count(orders, 'handling'),
    })),
  ),
)

answer(
  'listRepair',
  { staff_id: text, type: whole, start: moment, end: moment, page_index: whole, page_size: whole },
  needs(27, ({ fields, project }) => {
    const { staff_id, type, start, end } = fields
    const found = ofType(workOrdersOf(project), type).filter(
      order => order.staff_id === staff_id && order.create_at >= start && order.create_at <= end,
    )
    const { rows, total_count } = page(found, fields)
    return { rows, count: total_count }
  }),
)
