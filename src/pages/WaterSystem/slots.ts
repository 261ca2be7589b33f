// Converts the times of day in a building's setting between the format of the server and the one that is displayed.
import { GetBuildingSettingsDetails, type BuildingSetting, type SupplySlot } from '@/api/building-setting'
import { fromTo } from '@/components/record'
import { dateText } from '@/utils/times'
import { toList } from '@/utils/values'

export interface Slot {
  /** Missing if the slot hasn't been saved yet. */
  id?: string
  /** "08:00 ~ 19:00" */
  time: string
  /** Whether the slot is only for residents who have booked. Otherwise, it is for everybody. */
  booked: boolean
}

export const DEFAULT_TIME = '08:00 ~ 19:00'

export const kindOf = ({ booked }: Slot) => (booked ? '预约时段' : '服务时段')

const clockTime = (time: unknown) => /\d\d:\d\d/.exec(`${time}`)?.[0] ?? ''

const toSlots = (text: string | undefined, booked: boolean): Slot[] =>
  toList<SupplySlot>(text).map(({ id, start_time, end_time }) => ({
    id,
    time: fromTo(clockTime(start_time), clockTime(end_time)),
    booked,
  }))

export const serviceSlots = ({ service_time }: BuildingSetting) => toSlots(service_time, false)
export const bookedSlots = ({ appointment_supply_time }: BuildingSetting) =>
  toSlots(appointment_supply_time, true)

/** For `once`: returns the ids of all slots with these times in a setting. */
export async function findSlots({ setting, time, booked }: Omit<Slot, 'id'> & { setting: string }) {
  const found = await GetBuildingSettingsDetails({ id: setting })
  return (booked ? bookedSlots : serviceSlots)(found)
    .filter(slot => slot.time === time)
    .map(({ id }) => id)
}

/** Converts a slot to the format of the server. */
export function slotText({ id, time }: Pick<Slot, 'id' | 'time'>) {
  const [start_time, end_time] = time.split(' ~ ').map(clock => `${dateText(Date.now())} ${clock}`)
  return JSON.stringify([{ start_time, end_time, id }])
}
