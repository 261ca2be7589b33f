// The query, the filters and the cards of the maintenance page.
import type { Paging } from '@/api/call'
import { GetDeviceList, type DeviceRow, type MaintainedDevices, type PlaceIds } from '@/api/device'
import { withNote, type RecordCard } from '@/components/record'
import { devicePlace, type Place } from '@/utils/buildings'
import {
  allTypesOption,
  EnumDeviceStatus,
  EnumNetworkTypeMarker,
  excludeTypes,
  NETTYPE_DATA,
  offeredTypes,
  typesWithService,
  typeOptions,
} from '@/utils/devices'
import type { Option } from '@/utils/options'

/** The `maintain_status` of devices under maintenance. */
export const MAINTAINED = 1

export const tabs: Option<1 | 3>[] = [
  { name: '未维护', value: 3 },
  { name: '维护中', value: MAINTAINED },
]
export const types = [
  allTypesOption,
  ...typeOptions(excludeTypes(offeredTypes, 82, 83, 90), typesWithService),
]
export const networks = [{ name: '全部', value: 0 }, ...NETTYPE_DATA]

export interface Query extends PlaceIds {
  maintain_status: 1 | 3
  device_addr: string
  /** Undefined until the operator has chosen a type. The list shows all types then. The same goes for `net_type`. */
  device_type?: number
  net_type?: number
}

export const loadDevices = ({ device_type = -1, net_type = 0, ...fields }: Query & Paging) =>
  GetDeviceList({ ...fields, device_type, net_type, status: -1 })

/**
 * Returns the devices for a request about many devices. Undefined if none are selected.
 *
 * `includesUnloaded`: the operator has selected all devices, but only the first pages of the list have loaded. Then the
 * request is for the whole place, so that it includes the others. It can't contain a device number or a network as
 * filters: if the operator has set one of these, only the loaded devices are sent.
 */
export function devicesFor(
  selectedDevices: DeviceRow[],
  includesUnloaded: boolean,
  { building_id, floor_id, room_id, device_type = -1, device_addr, net_type }: Omit<Query, 'maintain_status'>,
): MaintainedDevices | undefined {
  if (!selectedDevices.length) return
  if (includesUnloaded && building_id && !device_addr && !net_type)
    return { device_ids: '', device_type, building_id, floor_id, room_id }
  const [first, ...others] = selectedDevices.map(({ device_id }) => device_id)
  return { device_ids: `${first}${others.map(id => `,${id}`).join('')}` }
}

/** "3号楼/2层/201", or "3号楼/全部" for all floors. */
export const addressText = ([building, floor, room]: Place[]) =>
  [building.text, ...(floor.value ? [floor.text, room.text] : ['全部'])].join('/')

const colors: Record<string, string | undefined> = { 正常: 'var(--green)', 异常: 'var(--red)' }

export function maintainedDeviceCard(device: DeviceRow): RecordCard {
  const status = EnumDeviceStatus[device.status]
  const network = EnumNetworkTypeMarker[device.net_type]
  return {
    title: devicePlace(device),
    status: { text: status, color: colors[status ?? ''] ?? 'var(--blue)' },
    rows: [
      { value: withNote(device.device_name, device.device_id), wide: true },
      !!network && { value: network },
    ],
  }
}
