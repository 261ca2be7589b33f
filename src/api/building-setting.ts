// At which times of the day the devices of a building serve, for each type of devices.
import { call, type Paging } from './call'

export interface BuildingSetting {
  id: string
  building_id: string
  building_name: string
  device_type: number
  /** JSON texts of lists of `SupplySlot`, or nothing. */
  service_time?: string
  appointment_supply_time?: string
}

/** Its times have a day, "2024-03-31 08:00", which doesn't count. */
export interface SupplySlot {
  id?: string
  start_time: string
  end_time: string
}

export const GetBuildingSettingsList = call<Paging, { rows: BuildingSetting[]; total_count: number }>(
  'buildingsettingslist',
  { numbers: { device_type: Number, total_count: Number } },
)

export const GetBuildingSettingsDetails = call<{ id: string }, BuildingSetting>('buildingsettingsdetails', {
  numbers: { device_type: Number },
})

/** Without a building, it is about all of them. */
export const AddBuildingSettings = call<{
  building_settings: Omit<BuildingSetting, 'id' | 'building_id' | 'building_name'> & {
    building_id: string | null
  }
}>('addbuildingsettings')
export const DeleteBuildingSettings = call<{ id: string }>('deletebuildingsettings')

/** `supply_id` names the slot that the given one replaces; "[]" removes it. Without it, the given one is added. */
interface Change {
  id: string
  supply_id?: string
}
export const UpdateSaveServiceTime = call<Change & { service_time: string }>('saveservicetime')
export const UpdateSaveAppointmentSupplyTime = call<Change & { appointment_supply_time: string }>(
  'saveappointmentsupplytime',
)
