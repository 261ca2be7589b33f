// Bookings of devices that residents have missed.
import { call, type Paging } from './call'

export interface AppointmentRecord {
  staff_id: string
  user_name: string
  phone: string
  sex: number
  /** The resident's group. */
  group_name: string
  device_id: string
  device_type: number
  device_group_name: string
  building_name: string
  floor_name: string
  room_name: string
  /** A date as text, or a timestamp in ms. */
  appointment_expiry_time: string | number
}

interface Reply {
  rows: AppointmentRecord[]
  total_count: number
}
const numbers = { sex: Number, device_type: Number, total_count: Number }

export const GetAppointmentList = call<
  { phone: string; start_time: string; end_time: string } & Paging,
  Reply
>('appointmentlist', { numbers })

export const GetStaffAppointmentList = call<{ staff_id: string } & Paging, Reply>('staffappointmentlist', {
  numbers,
})
