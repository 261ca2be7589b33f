// Buildings with their floors and rooms, and what their devices do.
import type { BuildingTree } from '@/utils/buildings'
import { call, type Paging } from './call'
import type { DeviceConsumeFigures, PlaceIds } from './device'

/** A building or a floor by its name. */
interface NamedPlace {
  id: string
  name: string
}

export const GetBuildingInfo = call<object, BuildingTree>('listsimplifybuilding')
export const GetListOnlyBuilding = call<object, NamedPlace[]>('listonlybuilding')
export const GetListFloors = call<{ buildingid: string }, NamedPlace[]>('listfloors')

/** Rooms without devices. Null stands for all buildings, or all floors. */
export const GetListrooms = call<
  Paging & { building_id: string | null; floor_id: string | null },
  { rows: Record<`${'building' | 'floor' | 'room'}_name`, string>[]; total_count: number }
>('listroomsbyfloorid')

/** A building with its devices of one type, by their state. */
export interface BuildingStatRow extends NamedPlace {
  device_count: Record<
    | 'total_count'
    | 'normal_count'
    | 'unnormal_count'
    | 'consume_count'
    | 'maintain_count'
    | 'repair_count'
    | 'early_warning_count',
    number
  >
}

export const GetBuildingStatistics = call<
  PlaceIds & Paging & { start: string; end: string; device_type: number },
  { rows: BuildingStatRow[]; count: number }
>('getBuildingStatistics')

/** What a building's residents used in a period, and how many of them. */
export interface BuildingConsumeFigures extends DeviceConsumeFigures {
  school_staff_count: number
  active_staff_count: number
}

/** For ids with commas between them, in their order. */
export const GetBuildingListStatisticsConsume = call<
  { start: string; end: string; building_id: string },
  BuildingConsumeFigures[]
>('getBuildingListStatisticsConsume')
