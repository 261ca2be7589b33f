// Missed bookings: a resident booked a device, but didn't use it in time.
import dayjs from 'dayjs'
import type { GetAppointmentList, GetStaffAppointmentList } from '../../src/api/appointment'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { dateTime, integer, matching, text } from '../fields'
import { paginate } from '../protocol'
import { perProject, sample } from '../seed'
import { placeFields } from './buildings'
import { rowOf } from './device-records'
import { devicesOf } from './devices'
import { residentsOf, staffOf } from './residents'

/** Newest first. Some residents have missed many. */
export const missedBookingsOf = perProject('missed bookings', (dice, project) => {
  // Only devices of these three types get missed bookings.
  const devices = devicesOf(project).filter(({ device_type }) => [0, 3, 9].includes(device_type))
  const residents = sample(dice, 12, residentsOf(project))
  // The inner roll limits the outer one, so residents at the front of the list are picked more
  // often: with 12 residents, an inner 0 leaves only the first, and an inner 11 leaves all twelve.
  // The times need no sorting, as each booking is 17 hours older than the one before: 1, 18, 35
  // hours ago, and 1072 for a 64th.
  return sample(dice, 64, devices).map((device, at) => ({
    resident: residents[dice(1 + dice(residents.length))],
    device,
    expiredAt: dayjs()
      .subtract(1 + 17 * at, 'hour')
      .format('YYYY-MM-DD HH:mm:ss'),
  }))
})
type MissedBooking = ReturnType<typeof missedBookingsOf>[number]

/**
 * Joins the resident, the device and its place into one flat row. Residents and devices both have
 * a `group_name`, so that of the device is renamed.
 */
function toResponse(project: Project, { resident, device, expiredAt }: MissedBooking) {
  const { id: staff_id, name: user_name, phone, sex, group_name } = staffOf(project, resident)
  const { device_id, device_type, group_name: device_group_name } = rowOf(project, device)
  const { building_name, floor_name, room_name } = placeFields(device.place)
  return {
    staff_id,
    user_name,
    phone,
    sex,
    group_name,
    device_id: String(device_id),
    device_type,
    device_group_name,
    building_name,
    floor_name,
    room_name,
    appointment_expiry_time: expiredAt,
  }
}

answer<typeof GetAppointmentList>()(
  'appointmentlist',
  {
    page_index: integer,
    page_size: integer,
    phone: matching(/^\d*$/),
    start_time: dateTime,
    end_time: dateTime,
  },
  needs(30, ({ fields, project }) => {
    const { phone, start_time, end_time } = fields
    // Comparing the times as texts works because year, month, day and time stand in this order
    // with fixed widths. Both limits are inclusive. Part of a phone number is enough, and an empty
    // one matches every resident.
    const found = missedBookingsOf(project).filter(
      ({ resident, expiredAt }) =>
        resident.phone.includes(phone) && expiredAt >= start_time && expiredAt <= end_time,
    )
    return paginate(found, fields, booking => toResponse(project, booking))
  }),
)

/** This endpoint returns the time as a timestamp in ms. */
answer<typeof GetStaffAppointmentList>()(
  'staffappointmentlist',
  { page_index: integer, page_size: integer, staff_id: text },
  needs(30, ({ fields, project }) => {
    const found = missedBookingsOf(project).filter(({ resident }) => resident.id === fields.staff_id)
    // The spread has to come first, so that the number replaces the text of the same name.
    return paginate(found, fields, booking => ({
      ...toResponse(project, booking),
      appointment_expiry_time: dayjs(booking.expiredAt).valueOf(),
    }))
  }),
)
