// What residents have reported and nobody has finished yet.
import { answer, needs } from '../answer'
import { isQuiet } from '../data'
import { word } from '../fields'
import { perProject, some } from '../seed'
import { byType, devicesOf, type Device } from './devices'

const workOrdersOf = perProject('work orders', (dice, project) => {
  const devices = devicesOf(project)
  const orders = (reported: Device[]) =>
    reported.map(({ device_type }) => ({ device_type, status: dice(4) ? 'untreat' : 'handling' }))
  return {
    repairs: orders(devices.filter(({ repair_status }) => repair_status)),
    complaints: orders(some(dice, isQuiet(project) ? 0 : 4, devices)),
  }
})

type WorkOrders = ReturnType<typeof workOrdersOf>['repairs']
const count = (orders: WorkOrders, status: string) => orders.filter(order => order.status === status).length

answer(
  'gethomecontent',
  { user_role: word('admin', 'operate') },
  needs(27, ({ project }) => {
    const { repairs, complaints } = workOrdersOf(project)
    return {
      work_order: {
        untreat_repair_count: count(repairs, 'untreat'),
        untreat_complaint_count: count(complaints, 'untreat'),
      },
    }
  }),
)

answer(
  'device_repair_statistics',
  { type: word('0', '1') },
  needs(27, ({ fields, project }) => {
    const { repairs, complaints } = workOrdersOf(project)
    return byType(fields.type === '0' ? repairs : complaints, (device_type, orders) => ({
      device_type,
      untreat: count(orders, 'untreat'),
      handling: count(orders, 'handling'),
    }))
  }),
)
