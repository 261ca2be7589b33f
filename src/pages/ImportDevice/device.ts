// What a device is added with, and what must be right about it.
import type { NewDevice } from '@/api/device'
import { EnumDeviceTypeIndex, EnumPrimaryNetwork } from '@/utils/devices'
import { options, type Option } from '@/utils/options'

export const portCounts: Option<number>[] = [1, 2].map(value => ({ name: String(value), value }))
export const consumeModes = options({ 1: '单人', 2: '多人' })

/** What the page shows for a type. */
export function shownFor(type = -1) {
  const { 零售机, 开水机, 洗衣机, 管线机, 吹风机, 洗鞋机, 烘干机, 解绑机 } = EnumDeviceTypeIndex
  const isOneOf = (...types: number[]) => types.includes(type)
  return {
    ports: isOneOf(开水机, 管线机, 吹风机),
    controller: isOneOf(洗衣机, 洗鞋机, 烘干机),
    calibration: !isOneOf(洗衣机, 洗鞋机, 吹风机),
    result: !isOneOf(零售机, 解绑机),
    reboot: !isOneOf(零售机),
  }
}

/** Which of its networks a device can prefer, by the type of its network. */
const preferable: Record<number, number[] | undefined> = {
  1: [1],
  2: [2],
  4: [4],
  5: [1],
  6: [6],
  7: [7],
  16: [7],
  32: [4, 7],
  48: [4],
  64: [6, 4],
  80: [4, 1],
}
export const networksOf = (nettype = 0) =>
  options(EnumPrimaryNetwork, { codes: [0, ...(preferable[nettype] ?? [])] })

/** Devices on a mobile network reach the project only once they have joined it. */
export const joins = (nettype: number) => [2, 6, 48, 64].includes(nettype)

/** What is another for each device. */
export const emptyDevice = () => ({
  device_id: '',
  /** Its code says that the IMEI is needed. */
  isIMEI: false,
  imei: '',
  device_name: '',
  description: '',
  control_device_id: '',
})

/** The next device starts with what was chosen for the last one. */
export const startForm = (last: Partial<NewDevice>) => ({
  ...emptyDevice(),
  building_id: last.building_id ?? '',
  floor_id: last.floor_id ?? '',
  room_id: last.room_id ?? '',
  device_type: last.device_type,
  group_id: last.group_id,
  primary_consume_net_type: 0,
  port_count: last.port_count ?? 1,
  consume_mode: last.consume_mode ?? 1,
})
export type DeviceForm = ReturnType<typeof startForm>

export const checks = (form: DeviceForm): [holds: unknown, refusal: string][] => [
  [form.device_id || form.device_name, '请输入设备编号或设备名称'],
  [!form.device_id.includes('.'), '请输入正确的设备编号'],
  [!form.isIMEI || form.imei, '请输入IMEI号'],
  [form.device_id.length <= 9, '设备编号的长度只能小于等于9'],
  [form.building_id, '请选择设备地址'],
  [form.device_type !== undefined, '请选择设备类型'],
  [form.group_id !== undefined, '请选择设备分组'],
]

/** The record that the server takes. What the type doesn't show is not sent, or as usual. */
export function toDevice(form: DeviceForm, net_type: number): NewDevice {
  const shows = shownFor(form.device_type)
  const port_count = shows.ports ? form.port_count : 1
  return {
    group_id: form.group_id!,
    device_type: form.device_type!,
    port_count,
    consume_mode: shows.ports ? form.consume_mode : 1,
    net_type,
    primary_consume_net_type: form.primary_consume_net_type,
    building_id: form.building_id,
    floor_id: form.floor_id,
    room_id: form.room_id,
    description: form.description,
    imei: form.imei,
    mult_port_mode: port_count > 1 ? 1 : 0,
    device_id: form.device_id,
    ...(form.device_name && { device_name: form.device_name }),
    ...(shows.controller && form.control_device_id && { control_device_id: form.control_device_id }),
  }
}
