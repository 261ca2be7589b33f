// The fields and the checks for a new device, and the steps after it was added.
import type { DeviceForm } from '@/components/devices/device-form'
import type { Check } from '@/platform/feedback'
import { EnumDeviceTypeIndex } from '@/utils/devices'

/** The fields that are cleared for the next device. All others keep their values. */
export const emptyDevice = () => ({
  device_id: '',
  /** Whether the IMEI is required, according to the scanned code. */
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

/**
 * Returns the steps after a device of this type was added: whether to restart it, whether to show the dialog with the
 * result, and whether that offers a calibration.
 */
export function stepsAfterImport(type = -1) {
  const { 零售机, 洗衣机, 吹风机, 洗鞋机, 解绑机 } = EnumDeviceTypeIndex
  const isOneOf = (...types: number[]) => types.includes(type)
  return {
    reboot: !isOneOf(零售机),
    result: !isOneOf(零售机, 解绑机),
    calibration: !isOneOf(洗衣机, 洗鞋机, 吹风机),
  }
}
