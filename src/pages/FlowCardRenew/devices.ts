// The cards for devices in renewal orders, and the filters for their lists.
import type { RenewDevice, RenewDeviceQuery, RenewOrder } from '@/api/renewal'
import type { Filter } from '@/components/filters'
import { withNote, type InfoRows, type RecordCard } from '@/components/record'
import { recordPlace } from '@/utils/buildings'
import { RENEWAL_TYPE, renewalIcon, renewalName } from '@/utils/renewals'
import { dueText, isWithinDays, withAge } from '@/utils/times'

export const placeFilters: Filter<RenewDeviceQuery>[] = [
  { title: '设备地址', kind: 'building', field: ['building_id', 'floor_id', 'room_id'] },
]
export const recordFilters: Filter<RenewDeviceQuery>[] = [
  ...placeFilters,
  { title: '设备类型', kind: 'select', field: 'device_type', options: RENEWAL_TYPE },
  { title: '设备编号', kind: 'text', field: 'search', code: true },
]

const card = (device: RenewDevice, name: string, rows: InfoRows): RecordCard => ({
  title: recordPlace(device),
  icon: renewalIcon(device.type),
  rows: [{ value: withNote(name, device.device_id), wide: true }, ...rows],
})

const states: { [status: number]: RecordCard['status'] } = {
  0: { text: '待续费', color: 'var(--red)' },
  1: { text: '待续费', color: 'var(--orange)' },
  3: { text: '续费失败', color: 'var(--red)' },
  4: { text: '已续费', color: 'var(--green)' },
  9: { text: '已放弃', color: 'var(--red)' },
}

/** The card of a device whose data card has to be renewed. */
export const dueCard = (device: RenewDevice, name = renewalName(device.type)): RecordCard => ({
  ...card(device, name, [
    { label: '到期时间:', value: dueText(device.expenses_expiry_time), wide: true },
    { label: '最后上线时间:', value: dueText(device.heartbeat_time), wide: true },
  ]),
  status: states[device.status],
})

/** The card of a device that was renewed or abandoned. `rows` say when. */
export const doneCard = (device: RenewDevice, name: string, rows: InfoRows): RecordCard => ({
  ...card(device, name, [
    { label: '到期时间：', value: dueText(device.expenses_expiry_time), wide: true },
    ...rows,
  ]),
  status: { ...states[device.status], ...(device.status !== 4 && { color: 'var(--text-light)' }) },
})

/** The day by which an order has to be renewed. Red from a week before. */
export const expiryRow = ({ expiration_time: end }: Pick<RenewOrder, 'expiration_time'>) => ({
  label: '到期时间：',
  value: dueText(end),
  wide: true,
  color: isWithinDays(end, 7) ? 'var(--red)' : undefined,
})

export const timeRow = (label: string, time = '') => ({ label, value: withAge(time), wide: true })
