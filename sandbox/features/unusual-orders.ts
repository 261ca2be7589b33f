// Orders of washers and dryers that went wrong.
import { answer } from '../answer'
import { isQuiet } from '../data'
import { whole } from '../fields'
import { daysAgo, perProject, some, sumMoney } from '../seed'
import { page } from '../wire'
import { entriesOf, newestFirst } from './books'
import { devicesOf, isLaundry } from './devices'
import { endOf, recordOf } from './orders'

const remarks = ['进水超时', '门锁故障，衣物未取出', '排水异常', '设备启动后断电']

/** The last orders of some washers and dryers. */
const unusualOrdersOf = perProject('unusual orders', (dice, project) => {
  const devices = new Set(some(dice, isQuiet(project) ? 0 : 5, devicesOf(project).filter(isLaundry)))
  const lastOf = [...devices].flatMap(device => {
    const period = { start: daysAgo(4), end: daysAgo(0), devices: [device] }
    return newestFirst(entriesOf(project, 'order', period)).slice(0, 1)
  })
  return lastOf.map((order, at) => ({ order, remarks: remarks[at % remarks.length] }))
})

answer('listconsumeunusualorder', { page_index: whole, page_size: whole }, ({ fields, project }) => {
  const unusual = unusualOrdersOf(project)
  const { rows, total_count: count } = page(unusual, fields, ({ order, remarks }) => ({
    ...recordOf(project, order),
    staff_phone: order.resident.phone,
    finished_time: endOf(order),
    remarks,
  }))
  return { rows, count, total_money: sumMoney(unusual, ({ order }) => order.money) }
})
