// The times at which devices can be booked.
import { call } from './call'

export interface UseTimePeriod {
  id?: string
  /**
   * 0: drinking water, 1: showers, 2: washing, 5: hair dryers, 6: shoe washers, 7: drying. These are not the usual
   * codes of device types.
   */
  device_type: number
  /** The number of missed bookings. */
  missed_count: number
}

export const UseTimeList = call<{ type: 1 }, UseTimePeriod[]>('useTimeList', {
  numbers: { device_type: Number, missed_count: Number },
})
export const UseTimeDelete = call<{ id: string }>('useTimeDelete')
