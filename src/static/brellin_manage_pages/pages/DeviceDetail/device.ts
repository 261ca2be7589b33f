// The texts on the page of a device.
import type { DeviceRow, DeviceRunningOverview } from '@/api/device'
import type { InfoRows } from '@/components/record'
import { controllersOf, EnumDeviceType, hasController, metersWater, pulseText } from '@/utils/devices'
import { yuan } from '@/utils/money'
import { durationSince, withAge } from '@/utils/times'
import { fixed } from '@/utils/values'

/** The numbers of the device's controllers. If there are none, one empty text, so that their row is still shown. */
function controllersToShow(device: DeviceRow) {
  const ids = controllersOf(device)
  return ids.length ? ids : ['']
}

export const baseInfo = (device: DeviceRow, openController: (id: string) => void): InfoRows => [
  { label: '设备编号：', value: device.device_id },
  { label: '设备名称：', value: device.device_name },
  ...(hasController(device.device_type) ? controllersToShow(device) : []).map(id => ({
    label: '控制器设备号：',
    value: id,
    tap: id ? () => openController(id) : undefined,
  })),
  metersWater(device.device_type) && {
    label: '设备脉冲：',
    value: device.pulse === undefined ? '' : pulseText(device),
  },
  { label: '设备类型：', value: EnumDeviceType[device.device_type] },
  { label: '设备分组：', value: device.group_name },
  { label: '导入时间：', value: withAge(device.createat), wide: true },
  { label: '最后活动时间：', value: withAge(device.last_update_time), wide: true },
  { label: '备注：', value: device.description, wide: true },
]

const tons = (litres = 0) => fixed(litres / 1000) + '吨'
/** Converts joules to kilowatt hours. */
const energy = (joules = 0) => fixed(joules / 3_600_000, 4) + '度'
const money = (amount?: number) => yuan(amount) + '元'
const count = (value?: number) => fixed(value, 0)

/**
 * Describes what happened to a device since it went online. For a water purifier, also its consumption, costs and
 * profit.
 */
export function sentencesOf(overview: Partial<DeviceRunningOverview>, isPurifier: boolean) {
  return [
    `该设备上线${durationSince(overview.device_create_at)}以来， 共消费金额${money(overview.total_consume_money)}，` +
      `产生了${count(overview.total_consume_count)}笔订单，次单价:${money(overview.avg_consume_money)}； ` +
      `维修${count(overview.repair_total_count)}次，维护${count(overview.maintain_count)}次；`,
    isPurifier &&
      `总用电${energy(overview.total_consume_energy)}(电费${money(overview.total_consume_energy_money)})； ` +
        `原水共使用${tons(overview.total_refill_water_volume)}` +
        `(水费 ${money(overview.total_refill_water_volume_money)})，` +
        `产生纯水${tons(overview.total_consume_water_volume)}，废水 ${tons(overview.total_waste_water_volume)}，` +
        `总废水比：${fixed(overview.total_waste_water_volume_rate)}%`,
    isPurifier &&
      `总共使用成本:${money(overview.total_cost_money)}，毛利:${money(overview.total_profit_money)}。`,
  ].filter(sentence => sentence !== false)
}
