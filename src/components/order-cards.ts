// Shows consumption orders and work orders as cards, for pages that list them among other things.
import type { ConsumeRecord } from '@/api/order'
import type { WorkOrderRecord } from '@/api/work-order'
import { recordPlace } from '@/utils/buildings'
import { deviceLook } from '@/utils/device-looks'
import { EnumDeviceType, EnumDeviceTypeIndex, metersWater } from '@/utils/devices'
import { flowSpeedText, usageTimeText, EnumConsumeOrderStatus, EnumConsumeOrderType } from '@/utils/orders'
import { EnumRepairStatus } from '@/utils/service'
import { durationText, timeAgo } from '@/utils/times'
import { toList } from '@/utils/values'
import { isMissing, withNote, withUnit, type InfoRows, type RecordCard } from './record'

/**
 * What a resident has used, what it cost, and their balance. With `byDevice`, all orders belong to the same device, so
 * the card shows the resident's name in its place.
 */
export function usageCard(order: ConsumeRecord, byDevice = false): RecordCard {
  const { consume_type, device_id, consume_money, create_at, status, balance, mobile_phone } = order
  const type = EnumConsumeOrderType[consume_type] ?? ''
  return {
    title: byDevice ? order.staff_name : `${type} ${device_id ?? ''}`,
    icon: deviceLook(order.device_type).icon,
    status: { text: withUnit(consume_money, '￥'), color: 'var(--red)' },
    rows: [
      byDevice && { label: type, value: mobile_phone, wide: true },
      { value: create_at },
      { value: EnumConsumeOrderStatus[status] },
      // A sale has no duration.
      ...(consume_type === 'retail' ? [] : usageRows(order)),
      !isMissing(balance) && { label: '账户余额:', value: withUnit(balance, '￥', String), wide: true },
    ],
  }
}

function usageRows(order: ConsumeRecord): InfoRows {
  const { device_type, consume_type, charge_option, keep_time, water_temp } = order
  const isHairDryer = device_type === EnumDeviceTypeIndex.吹风机
  const speed = flowSpeedText(order)
  const [speedLabel, unit] = consume_type === 'blower' ? ['用电速度：', '度/分钟'] : ['水量流速：', '升/分钟']
  return [
    { label: '消费时长：', value: durationText(keep_time) },
    !isHairDryer && charge_option === 0 && speed !== '无' && { label: speedLabel, value: `${speed} ${unit}` },
    {
      label: metersWater(device_type) ? '用水时长：' : '使用时长：',
      value: usageTimeText(order),
    },
    !isHairDryer && !!water_temp && { label: '水温：', value: `${water_temp}℃` },
  ]
}

/** What is broken: the options that the resident has selected, or else their own description. */
function damageText({ damage_status, description }: WorkOrderRecord) {
  const names = toList<string>(damage_status)
  return names.length || damage_status !== '[]' ? names.join(',') : description
}

/** "2024-03-31 08:30:00 (5分钟前)" */
export const withTimeAgo = (time?: string) => time && `${time} (${timeAgo(time)})`

const usualStates = ['待处理', '处理中', '已处理', '已评价', '已关闭', '已取消']

/** What was reported and where, and the status. */
export function workOrderCard(order: WorkOrderRecord): RecordCard {
  const { order_type, status, device_type, device_addr, create_at, description } = order
  const isComplaint = order_type === 1
  const type = EnumDeviceType[device_type] ?? '其它'
  const state = EnumRepairStatus[status] ?? '无'
  return {
    title: recordPlace(order),
    status: { text: state, color: state === '待处理' ? 'var(--red)' : undefined },
    rows: [
      { label: '设备类型', value: withNote(type, device_addr || ''), wide: true },
      {
        label: isComplaint ? '投诉时间' : '报修时间',
        value: withTimeAgo(create_at),
        wide: true,
      },
      { label: isComplaint ? '投诉描述' : '故障说明', value: description || '空', wide: true },
      !usualStates.includes(state) && { value: damageText(order), wide: true },
    ],
  }
}
