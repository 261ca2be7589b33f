// Buildings with their floors and rooms, and statistics about their devices.
import type { BuildingTree } from '@/utils/buildings'
import { call, type NumberFields, type Paging } from './call'
import { deviceConsumption, type PlaceIds } from './device'

/** A building or a floor. */
interface NamedPlace {
  id: string
  name: string
}

export const GetBuildingInfo = call<object, BuildingTree>('listsimplifybuilding')
export const GetListOnlyBuilding = call<object, NamedPlace[]>('listonlybuilding')
export const GetListFloors = call<{ buildingid: string }, NamedPlace[]>('listfloors')

export type EmptyRoom = Record<`${'building' | 'floor' | 'room'}_name`, string>

/** Rooms that have no devices. Null means all buildings or all floors. */
export const GetListRooms = call<
  Paging & { building_id: string | null; floor_id: string | null },
  { rows: EmptyRoom[]; total_count: number }
>('listroomsbyfloorid', { numbers: { total_count: Number } })

const deviceCount = {
  total_count: Number,
  normal_count: Number,
  unnormal_count: Number,
  consume_count: Number,
  maintain_count: Number,
  repair_count: Number,
  early_warning_count: Number,
}
/** The number of a building's devices in each state, for one device type. */
export interface BuildingStatRow extends NamedPlace {
  device_count: NumberFields<typeof deviceCount>
}

export const GetBuildingStatistics = call<
  PlaceIds & Paging & { start: string; end: string; device_type: number },
  { rows: BuildingStatRow[]; count: number }
>('getBuildingStatistics', { numbers: { ...deviceCount, count: Number } })

const consumption = { ...deviceConsumption, school_staff_count: Number, active_staff_count: Number }
/**
 * The total consumption in a building during a period, and the number of its residents and of those who were active.
 */
export type BuildingConsumeFigures = NumberFields<typeof consumption>

/** Takes several ids, separated by commas, and returns the figures in the same order. */
export const GetBuildingListStatisticsConsume = call<
  { start: string; end: string; building_id: string },
  BuildingConsumeFigures[]
>('getBuildingListStatisticsConsume', { numbers: consumption })
