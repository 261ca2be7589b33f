// What is told of each new device, what must be right about it, and what follows.
import type { DeviceForm } from '@/components/devices/device-form'
import type { Check } from '@/platform/feedback'
import { EnumDeviceTypeIndex } from '@/utils/devices'

/** What is another for each device; the rest stays for the next one. */
export const emptyDevice = () => ({
  device_id: '',
  /** Its code says that the IMEI is needed. */
  isIMEI: false,
  imei: '',
  device_name: '',
  description: '',
  control_device_id: '',
})

export const checks = (form: DeviceForm & ReturnType<typeof emptyDevice>): Check[] => [
  [form.device_id || form.device_name, '请输入设备编号或设备名称'],
  [!form.device_id.includes('.'), '请输入正确的设备编号'],
  [!form.isIMEI || form.imei, '请输入IMEI号'],
  [form.device_id.length <= 9, '设备编号的长度只能小于等于9'],
  [form.building_id, '请选择设备地址'],
  [form.device_type !== undefined, '请选择设备类型'],
  [form.group_id !== undefined, '请选择设备分组'],
]

/** What can be done with a device of this type once it was added. */
export function followsFor(type = -1) {
  const { 零售机, 洗衣机, 吹风机, 洗鞋机, 解绑机 } = EnumDeviceTypeIndex
  const isOneOf = (...types: number[]) => types.includes(type)
  return {
    reboot: !isOneOf(零售机),
    result: !isOneOf(零售机, 解绑机),
    calibration: !isOneOf(洗衣机, 洗鞋机, 吹风机),
  }
}
