// Buildings with their floors and rooms, and what their devices do.
import type { BuildingTree } from '@/utils/buildings'
import { call, type Figures, type Paging } from './call'
import { deviceConsumption, type PlaceIds } from './device'

/** A building or a floor by its name. */
interface NamedPlace {
  id: string
  name: string
}

export const GetBuildingInfo = call<object, BuildingTree>('listsimplifybuilding')
export const GetListOnlyBuilding = call<object, NamedPlace[]>('listonlybuilding')
export const GetListFloors = call<{ buildingid: string }, NamedPlace[]>('listfloors')

export type EmptyRoom = Record<`${'building' | 'floor' | 'room'}_name`, string>

/** Rooms without devices. Null stands for all buildings, or all floors. */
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
/** A building with its devices of one type, by their state. */
export interface BuildingStatRow extends NamedPlace {
  device_count: Figures<typeof deviceCount>
}

export const GetBuildingStatistics = call<
  PlaceIds & Paging & { start: string; end: string; device_type: number },
  { rows: BuildingStatRow[]; count: number }
>('getBuildingStatistics', { numbers: { ...deviceCount, count: Number } })

const consumption = { ...deviceConsumption, school_staff_count: Number, active_staff_count: Number }
/** What a building's residents used in a period, and how many of them. */
export type BuildingConsumeFigures = Figures<typeof consumption>

/** For ids with commas between them, in their order. */
export const GetBuildingListStatisticsConsume = call<
  { start: string; end: string; building_id: string },
  BuildingConsumeFigures[]
>('getBuildingListStatisticsConsume', { numbers: consumption })
