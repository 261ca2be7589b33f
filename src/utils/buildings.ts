// The project's buildings, floors and rooms: options for pickers, and texts for pages.
import { isRecord, toList } from './values'

/** The buildings, floors and rooms as servers send them. Each key or text has the format "name#_#id". */
export type BuildingTree = Record<string, Record<string, string[]>>

/** A building, a floor or a room, as an option of a picker. */
export interface Place {
  text: string
  value: string
  children?: Place[]
}

const ALL: Place = { text: '全部', value: '' }
/** An empty option for a building without floors, or a floor without rooms: each column of a picker needs a row. */
const NONE: Place = { text: '', value: '' }
/** The id of the building that servers use for records without a place. */
const UNPLACED = '00000000-0000-0000-0000-000000000001'

/**
 * Creates a `Place`. Its children are only created when they are needed: a project has thousands of rooms, and the
 * picker shows those of one floor.
 */
const place = (label: string, createChildren?: () => Place[]): Place => {
  const [text, value] = label.split('#_#')
  let children: Place[] | undefined
  return {
    text,
    value,
    get children() {
      return (children ??= createChildren?.())
    },
  }
}

/** An option that has the same text in all columns. */
const inAllColumns = (text: string, value = ''): Place => ({
  text,
  value,
  children: [{ text, value: '', children: [{ text, value: '' }] }],
})

// A malformed entry must not make all other places unavailable. So an entry without a name and an id is left out, and
// one whose content can't be read counts as empty.
const isLabel = (label: unknown): label is string => typeof label === 'string' && label.includes('#_#')
const entriesOf = (tree: unknown) =>
  Object.entries(isRecord(tree) ? tree : {}).filter(([label]) => isLabel(label))

/** Returns the options for a picker. For filters, `all` adds "全部" to each column, and `unplaced` also adds "未分配". */
export function places(tree: BuildingTree, { all = false, unplaced = false } = {}): Place[] {
  const firstOption = all ? ALL : NONE
  const rooms = (floor: unknown) => {
    const labels = toList(floor).filter(isLabel)
    return [...(all || !labels.length ? [firstOption] : []), ...labels.map(label => place(label))]
  }
  const floors = (building: unknown) => {
    const entries = entriesOf(building)
    return [
      ...(all || !entries.length ? [{ ...firstOption, children: [firstOption] }] : []),
      ...entries.map(([label, floor]) => place(label, () => rooms(floor))),
    ]
  }
  return [
    ...(all ? [inAllColumns('全部')] : []),
    ...(all && unplaced ? [inAllColumns('未分配', UNPLACED)] : []),
    ...entriesOf(tree).map(([label, building]) => place(label, () => floors(building))),
  ]
}

/** Finds a building, a floor and a room by their ids. Stops at the first id that doesn't exist. */
export function placesAt(buildings: Place[], ids: string[]): Place[] {
  const path: Place[] = []
  for (const id of ids) {
    const next = (path.length ? path.at(-1)!.children : buildings)?.find(({ value }) => value === id)
    if (!next) break
    path.push(next)
  }
  return path
}

/** A place as text: "3号楼/2楼/201". Missing names are left out. */
export function placeText(building?: string, floor?: string, room?: string) {
  if (!building || [building, floor, room].every(name => name === '未分配')) return '未分配'
  return [building, floor, room].filter(Boolean).join('/')
}

/** The place that is chosen in a filter as text: "3号楼/2楼/201", or "3号楼/全部". */
export function scopeText(selection: Place[]) {
  const allIndex = selection.findIndex(({ value }) => !value)
  return (allIndex < 0 ? selection : selection.slice(0, allIndex + 1)).map(({ text }) => text).join('/')
}

interface PlaceNames {
  building_name?: string
  floor_name?: string
  room_name?: string
}

/** The place of a record as text. */
export const recordPlace = ({ building_name, floor_name, room_name }: PlaceNames) =>
  placeText(building_name, floor_name, room_name)

/** The place of a device as text: "3号楼/2层/201". Its floor is usually a number, so "层" is added. */
export function devicePlace({ building_name, floor_name, room_name }: PlaceNames) {
  const needsSuffix = floor_name && building_name !== '未分配' && !floor_name.endsWith('层')
  return placeText(building_name, needsSuffix ? floor_name + '层' : floor_name, room_name)
}

/** Reads the place from a text in which the first, third and fifth word are the building, floor and room. */
export const placeOf = (area: unknown) =>
  `${area ?? ''}`
    .split(' ')
    .filter((word, index) => word && [0, 2, 4].includes(index))
    .join('/') || '未分配'
