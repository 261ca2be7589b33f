// The buildings of a project with their floors and rooms.
import type { GetBuildingInfo } from '../../src/api/building'
import { answer } from '../answer'
import { isEmpty, isLarge } from '../data'
import { guid, perProject, range } from '../seed'

/**
 * Generates the buildings of a project as a tree of floors and rooms, and answers the request for
 * that tree. Ids are made from the project's id and the path of numbers to the place, while names
 * show just the number, so floor 3 has rooms 301, 302 and so on. An empty project has no
 * buildings. Other features look places up here and describe them with `placeFields`.
 */
export const buildingsOf = perProject('buildings', (dice, project) => {
  const id = (...place: number[]) => guid('place', project.projectappid, ...place.map(String))
  return range(1, isEmpty(project) ? 0 : 3 + dice(4)).map(building => ({
    id: id(building),
    name: `${building}号楼`,
    floors: range(1, 2 + dice(5)).map(floor => ({
      id: id(building, floor),
      name: `${floor}层`,
      rooms: range(1, (isLarge(project) ? 24 : 4) + dice(9)).map(room => ({
        id: id(building, floor, room),
        name: `${floor * 100 + room}`,
      })),
    })),
  }))
})

/** The building id of everything that has no place. */
export const nowhere = '00000000-0000-0000-0000-000000000001'

type Building = ReturnType<typeof buildingsOf>[number]
type Floor = Building['floors'][number]
/**
 * The three must belong together, as `placeFields` copies their ids and names without checking.
 */
export interface Place {
  building: Building
  floor: Floor
  room: Floor['rooms'][number]
}

/** The fields that describe a place in a response. */
export const placeFields = (place?: Place) => ({
  building_id: place?.building.id ?? nowhere,
  floor_id: place?.floor.id ?? '',
  room_id: place?.room.id ?? '',
  building_name: place?.building.name ?? '未分配',
  floor_name: place?.floor.name ?? '未分配',
  room_name: place?.room.name ?? '未分配',
})

/**
 * Buildings and floors appear in the response only as object keys, so one text has to carry both
 * name and id.
 */
const label = ({ name, id }: { name: string; id: string }) => `${name}#_#${id}`

answer<typeof GetBuildingInfo>()('listsimplifybuilding', {}, ({ project }) => {
  const floors = (building: ReturnType<typeof buildingsOf>[number]) =>
    Object.fromEntries(building.floors.map(floor => [label(floor), floor.rooms.map(label)]))
  return Object.fromEntries(buildingsOf(project).map(building => [label(building), floors(building)]))
})
