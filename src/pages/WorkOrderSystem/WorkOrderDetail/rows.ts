// The rows for a work order: the report, the phone from which it was sent, and how it was handled.
import type { HandlingRecord, WorkOrder, WorkOrderRecord } from '@/api/work-order'
import { withTimeAgo } from '@/components/order-cards'
import { isMissing, withUnit, type InfoRows, type RecordCard } from '@/components/record'
import { readRecord } from '@/platform/address'
import { devicePlace, recordPlace } from '@/utils/buildings'
import { EnumDeviceType, metersWater } from '@/utils/devices'
import { yuan } from '@/utils/money'
import { EnumRepairStatus } from '@/utils/service'
import { toList } from '@/utils/values'

export const isComplaint = ({ order_type }: WorkOrderRecord) => order_type === 1

/** Returns only web addresses. The pictures come from residents, so their URLs can't be trusted. */
export const pictures = (addresses: unknown) =>
  toList<unknown>(addresses).filter(
    (address): address is string => typeof address === 'string' && /^https?:\/\//i.test(address),
  )

interface ConsumeInfo {
  order_id?: string | null
  consume_time?: number
  consume_money?: number
  consume_timing?: number
}

const isObject = (value: unknown): value is string => typeof value === 'string' && /^\{.*\}$/s.test(value)

/** The consumption order that a complaint is about. */
function consumeInfo(order: WorkOrderRecord): ConsumeInfo {
  const { extend, consume_time, consume_money, consume_timing } = order
  if (isObject(extend)) return readRecord(extend) as unknown as ConsumeInfo
  return { order_id: extend, consume_time, consume_money, consume_timing }
}

/** The number of the consumption order, if its duration is only in its own record. Otherwise empty. */
export const consumptionOrderId = ({ extend }: WorkOrderRecord) =>
  isObject(extend) ? `${readRecord(extend).order_id ?? ''}` : ''

/**
 * The rows about the report. `seconds` is the duration of the consumption order, if it was loaded from its own record.
 */
export function workOrderRows(order: WorkOrderRecord, seconds?: number): InfoRows {
  const { device_type, device_addr, status, create_at, damage_status, phone, description } = order
  const info = consumeInfo(order)
  const times = [info.consume_time, info.consume_timing, order.consume_timing]
  const duration = seconds ?? times.find(Boolean) ?? times.find(time => !isMissing(time))
  const complaint = isComplaint(order)
  return [
    { label: '设备名称', value: order.device_name },
    { label: '设备编号', value: device_addr },
    { label: '设备类型', value: EnumDeviceType[device_type] },
    { label: '设备分组', value: order.group_name },
    { label: '处理状态', value: EnumRepairStatus[status] },
    { label: '设备地址', value: recordPlace(order) },
    { label: '提交时间', value: withTimeAgo(create_at) },
    { label: '工单用户', value: order.staff_name },
    !complaint && { label: '故障原因', value: toList(damage_status), kind: 'chips' },
    complaint && { label: '消费订单', value: info.order_id, kind: 'order', link: '查看' },
    complaint && { label: '订单时长', value: withUnit(duration, '秒') },
    complaint && { label: '消费金额', value: info.consume_money ? `${yuan(info.consume_money)}元` : '0元' },
    complaint && {
      label: metersWater(device_type) ? '用水时长' : '使用时长',
      value: withUnit(info.consume_time, '秒'),
    },
    { label: '联系方式', value: phone, kind: 'phone' },
    { label: complaint ? '投诉描述' : '故障说明', value: description, wide: true },
  ]
}

/** The phone from which the resident has sent the report. */
export const phoneRows = (order: WorkOrder): InfoRows => [
  { label: '用户手机号', value: order.phone, kind: 'phone' },
  { label: 'APP版本', value: order.app_version },
  { label: '手机型号', value: order.mobile_model },
  { label: '系统版本', value: order.system_version },
  { label: '系统类型', value: order.system_type },
  { label: '设备类型', value: order.mobile_ui_mode },
  { label: '网络类型', value: order.connection_type },
]

/** Five stars, `count` of them filled. */
function stars(count = 0) {
  const filledStars = Math.max(0, Math.min(count, 5))
  return '★'.repeat(filledStars) + '☆'.repeat(5 - filledStars)
}

export function handlingCard(record: HandlingRecord): RecordCard {
  const { status, result, images, create_at, create_name, operation_type } = record
  const isByOperator = operation_type === 'admin_reply'
  const time = withTimeAgo(create_at)
  const starsRow = (label: string, count?: number) => ({ label, value: stars(count), color: 'var(--orange)' })
  const rows: InfoRows =
    status === 'evaluated'
      ? [
          starsRow('服务质量：', record.service_quality_stars),
          starsRow('服务态度：', record.service_attitude_stars),
          starsRow('服务效率：', record.service_efficiency_stars),
          { label: '评价内容：', value: record.evaluate_content },
          { label: '评价时间：', value: time },
        ]
      : [
          { label: isByOperator ? '处理备注: ' : '追加反馈: ', value: result },
          { label: '时间：', value: time },
          { label: isByOperator ? '处理人：' : '用户：', value: create_name },
        ]
  return {
    title: EnumRepairStatus[status],
    icon: 'time',
    rows: rows.map(row => row && { ...row, wide: true }),
    img: pictures([images]),
  }
}

/** Another report of the same device. */
export function otherReportCard(order: WorkOrderRecord): RecordCard {
  return {
    title: toList(order.damage_status).join() || '无',
    icon: 'device',
    rows: [
      { label: '用户手机号', value: order.phone, wide: true },
      { label: '设备类型', value: EnumDeviceType[order.device_type], wide: true },
      { label: '设备地址', value: devicePlace(order), wide: true },
      { label: '创建时间', value: order.create_at, wide: true },
      { label: '处理状态', value: EnumRepairStatus[order.status], wide: true },
    ],
  }
}
