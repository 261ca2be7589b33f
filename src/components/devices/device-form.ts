// The form for adding or editing a device.
import type { DeviceSettings } from '@/api/device'
import { EnumPrimaryNetwork, hasController } from '@/utils/devices'
import { options, type Option } from '@/utils/options'

export const portCounts: Option<number>[] = [1, 2].map(value => ({ name: String(value), value }))
export const consumeModes = options({ 1: '单人', 2: '多人' })

/** The networks that a device can prefer, by its network type. */
const networksByType: Record<number, number[] | undefined> = {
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
  options(EnumPrimaryNetwork, { codes: [0, ...(networksByType[nettype] ?? [])] })

/**
 * Whether a device has to join the project after it was added or edited. Without that, devices on a mobile network
 * don't communicate with the project.
 */
export const mustJoinProject = (nettype: number) => [2, 6, 48, 64].includes(nettype)

/** Returns the form for a device. Settings that are missing get default values. */
export const toForm = (device: Partial<DeviceSettings>) => ({
  device_id: String(device.device_id ?? ''),
  device_name: device.device_name ?? '',
  building_id: device.building_id ?? '',
  floor_id: device.floor_id ?? '',
  room_id: device.room_id ?? '',
  device_type: device.device_type ?? undefined,
  group_id: device.group_id,
  primary_consume_net_type: device.primary_consume_net_type ?? 0,
  /** 0: unknown. */
  port_count: device.port_count ?? 0,
  /** Only used if `port_count` is unknown. */
  mult_port_mode: device.mult_port_mode ?? 0,
  consume_mode: device.consume_mode ?? 1,
  description: device.description ?? '',
  control_device_id: String(device.control_device_id || ''),
})
export type DeviceForm = ReturnType<typeof toForm>

/** Returns the settings to send. The network type and the IMEI are only sent for a new device. */
export const toDevice = (form: DeviceForm & { imei?: string }, net_type?: number): DeviceSettings => ({
  group_id: form.group_id!,
  device_type: form.device_type!,
  port_count: form.port_count,
  consume_mode: form.consume_mode,
  net_type,
  primary_consume_net_type: form.primary_consume_net_type,
  building_id: form.building_id,
  floor_id: form.floor_id,
  room_id: form.room_id,
  description: form.description,
  imei: form.imei,
  mult_port_mode: form.port_count ? (form.port_count > 1 ? 1 : 0) : form.mult_port_mode,
  device_id: form.device_id,
  ...(form.device_name && { device_name: form.device_name }),
  ...(hasController(form.device_type) &&
    form.control_device_id && { control_device_id: form.control_device_id }),
})
