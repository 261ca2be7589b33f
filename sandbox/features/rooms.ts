// The names of buildings and floors, and the list of rooms without devices.
import type { GetListFloors, GetListOnlyBuilding, GetListRooms } from '../../src/api/building'
import { answer, needs } from '../answer'
import { integer, matching, orNull } from '../fields'
import { paginate, refuse } from '../protocol'
import { buildingsOf } from './buildings'
import { devicesOf } from './devices'

/**
 * Answers three lookups of a project's places, all read from buildingsOf. Two of them reduce
 * buildings, or the floors of one building, to an id and a name. The third walks from buildings
 * through floors to rooms, leaves out the rooms that hold a device and cuts the rest into pages.
 * placesWithId narrows the list at each level.
 */
const toIdAndName = ({ id, name }: { id: string; name: string }) => ({ id, name })

/** Returns the place with this id in a list, or all places if the id is null. */
function placesWithId<Place extends { id: string }>(places: Place[], id: string | null) {
  // A null id keeps the whole list, even an empty one. An id that matches nothing is refused, so a
  // caller that passes an id can read element 0 of the result.
  const found = places.filter(place => id === null || place.id === id)
  return found.length || id === null ? found : refuse('error_args', `nothing has the id ${id}`)
}

answer<typeof GetListOnlyBuilding>()('listonlybuilding', {}, ({ project }) =>
  buildingsOf(project).map(toIdAndName),
)

const id = matching(/./)
answer<typeof GetListFloors>()('listfloors', { buildingid: id }, ({ fields, project }) =>
  placesWithId(buildingsOf(project), fields.buildingid)[0].floors.map(toIdAndName),
)

answer<typeof GetListRooms>()(
  'listroomsbyfloorid',
  { building_id: orNull(id), floor_id: orNull(id), page_index: integer, page_size: integer },
  needs(16, ({ fields, project }) => {
    // Rooms are compared by identity, so a device's place must hold the same room objects as the
    // building tree. A device without a place adds undefined, which equals no room.
    const roomsWithDevices = new Set(devicesOf(project).map(({ place }) => place?.room))
    const rooms = placesWithId(buildingsOf(project), fields.building_id).flatMap(building =>
      placesWithId(building.floors, fields.floor_id).flatMap(floor =>
        floor.rooms
          .filter(room => !roomsWithDevices.has(room))
          .map(room => ({ building_name: building.name, floor_name: floor.name, room_name: room.name })),
      ),
    )
    return paginate(rooms, fields)
  }),
)
