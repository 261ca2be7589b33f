// The names of buildings and floors, and the list of rooms without devices.
import type { GetListFloors, GetListOnlyBuilding, GetListRooms } from '../../src/api/building'
import { answer, needs } from '../answer'
import { matching, orNull, whole } from '../fields'
import { paginate, refuse } from '../protocol'
import { buildingsOf } from './buildings'
import { devicesOf } from './devices'

const named = ({ id, name }: { id: string; name: string }) => ({ id, name })

/** Returns the place with this id in a list, or all places if the id is null. */
function chosen<Place extends { id: string }>(places: Place[], id: string | null) {
  const found = places.filter(place => id === null || place.id === id)
  return found.length || id === null ? found : refuse('error_args', `nothing has the id ${id}`)
}

answer<typeof GetListOnlyBuilding>()('listonlybuilding', {}, ({ project }) => buildingsOf(project).map(named))

const id = matching(/./)
answer<typeof GetListFloors>()('listfloors', { buildingid: id }, ({ fields, project }) =>
  chosen(buildingsOf(project), fields.buildingid)[0].floors.map(named),
)

answer<typeof GetListRooms>()(
  'listroomsbyfloorid',
  { building_id: orNull(id), floor_id: orNull(id), page_index: whole, page_size: whole },
  needs(16, ({ fields, project }) => {
    const used = new Set(devicesOf(project).map(({ place }) => place?.room))
    const rooms = chosen(buildingsOf(project), fields.building_id).flatMap(building =>
      chosen(building.floors, fields.floor_id).flatMap(floor =>
        floor.rooms
          .filter(room => !used.has(room))
          .map(room => ({ building_name: building.name, floor_name: floor.name, room_name: room.name })),
      ),
    )
    return paginate(rooms, fields)
  }),
)
