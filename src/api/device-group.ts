// Device groups. All devices of a group have the same type, model and prices.
import { toList } from '@/utils/values'
import { call } from './call'

export interface DeviceGroupRow {
  id: number
  name: string
  description?: string
  device_type: number
  device_model: string
  device_model_name: string
  rate_id: string
  /** 1: the price can also be changed over Bluetooth. */
  enable_ble_rate?: 0 | 1
}

interface GroupQuery {
  name: string
  /** -1: all. */
  device_type: number
  page_index: number | '-1'
  page_size: number | '-1'
}

/** With page "-1", returns all groups. */
export const GetListDeviceGroup = (query: GroupQuery) =>
  call<GroupQuery & { device_net_type: '0' }, { rows: DeviceGroupRow[]; total_count: number }>(
    'listdevicegroup',
    { numbers: { id: Number, device_type: Number, enable_ble_rate: Number, total_count: Number } },
  )({ ...query, device_net_type: '0' })

/** All groups whose name contains this text, of one device type or of all. */
export const getAllDeviceGroups = async (name = '', device_type = -1) =>
  toList<DeviceGroupRow>(await GetListDeviceGroup({ name, device_type, page_index: '-1', page_size: '-1' }))

/** Loads the current state of a group. */
export const findDeviceGroup = async (id?: number) =>
  (await getAllDeviceGroups()).find(group => group.id === id)

export interface DeviceModelRow {
  name: string
  /** The code of the device model. */
  value: string
  device_type: number
}
export const GetDeviceModel = call<object, DeviceModelRow[]>('getDeviceModel', {
  numbers: { device_type: Number },
})

interface GroupSettings {
  name: string
  description?: string
  device_model: string
}
export const AddDeviceGroup = call<{ device_group: GroupSettings & { device_type: number } }>(
  'addDeviceGroup',
)
export const UpdateDeviceGroup = call<{ device_group: GroupSettings & { id: number } }>('updateDeviceGroup')
export const DeleteDeviceGroup = call<{ id: number }>('deleteDeviceGroup')

export const UpdateDeviceGroupRate = call<{
  group_id: number
  rate_id: string
  /** The operator's id. */
  system_user_id: string
  enable_ble_rate: 0 | 1
}>('updateDeviceRate')
