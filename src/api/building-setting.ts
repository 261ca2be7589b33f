// The times of day at which the devices of a building can be used, for each device type.
import { call, type Paging } from './call'

export interface BuildingSetting {
  id: string
  building_id: string
  building_name: string
  device_type: number
  /** Lists of `SupplySlot` as JSON text, or empty. */
  service_time?: string
  appointment_supply_time?: string
}

/** The times contain a date, "2024-03-31 08:00", which has no meaning. */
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

/** Without a building, the change applies to all of them. */
export const AddBuildingSettings = call<{
  building_settings: Omit<BuildingSetting, 'id' | 'building_id' | 'building_name'> & {
    building_id: string | null
  }
}>('addbuildingsettings')
export const DeleteBuildingSettings = call<{ id: string }>('deletebuildingsettings')

/** With a `supply_id`, the new slot replaces that one, and "[]" deletes it. Without one, the new slot is added. */
interface Change {
  id: string
  supply_id?: string
}
export const UpdateSaveServiceTime = call<Change & { service_time: string }>('saveservicetime')
export const UpdateSaveAppointmentSupplyTime = call<Change & { appointment_supply_time: string }>(
  'saveappointmentsupplytime',
)
