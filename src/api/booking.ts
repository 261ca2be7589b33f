// When devices can be booked.
import { call } from './call'

export interface UseTimePeriod {
  id?: string
  /** 0 drinking water, 1 showers, 2 washing, 5 hair dryers, 6 shoes, 7 drying: not the codes of devices. */
  device_type: number
  /** How many bookings were not used. */
  missed_count: number
}

export const UseTimeList = call<{ type: 1 }, UseTimePeriod[]>('useTimeList', {
  numbers: { device_type: Number, missed_count: Number },
})
export const UseTimeDelete = call<{ id: string }>('useTimeDelete')
