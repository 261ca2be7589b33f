import { isRecord, toList } from './values'

// The project's buildings, floors and rooms, each named "name#_#id" in the servers' tree.
export type BuildingTree = Record<string, Record<string, string[]>>

/** A building, a floor or a room, as a picker's columns take them. */
export interface Place {
  text: string
  value: string
  children?: Place[]
}

const ALL: Place = { text: '全部', value: '' }
/** Where a building has no floors yet, or a floor no rooms: a picker's columns all need a row. */
const NONE: Place = { text: '', value: '' }
/** Records that were placed nowhere stand in a building of their own. */
const UNPLACED = '00000000-0000-0000-0000-000000000001'

/** What it holds is made once somebody looks: a project has thousands of rooms, and a picker shows those of one floor. */
const place = (label: string, inside?: () => Place[]): Place => {
  const [text, value] = label.split('#_#')
  let children: Place[] | undefined
  return {
    text,
    value,
    get children() {
      return (children ??= inside?.())
    },
  }
}

/** One entry that goes through all levels. */
const alone = (text: string, value = ''): Place => {
  const room = { text, value: '' }
  return { text, value, children: [{ ...room, children: [room] }] }
}

// One odd entry must not take the others from every page that asks for a place: what has no name and id is left out, and
// what holds no floors or rooms is empty.
const isLabel = (label: unknown): label is string => typeof label === 'string' && label.includes('#_#')
const entriesOf = (tree: unknown) =>
  Object.entries(isRecord(tree) ? tree : {}).filter(([label]) => isLabel(label))

/** `all` puts "全部" before every level, for filters; `unplaced` offers "未分配" too. */
export function places(tree: BuildingTree, { all = false, unplaced = false } = {}): Place[] {
  const first = all ? ALL : NONE
  const rooms = (floor: unknown) => {
    const labels = toList(floor).filter(isLabel)
    return [...(all || !labels.length ? [first] : []), ...labels.map(label => place(label))]
  }
  const floors = (building: unknown) => {
    const entries = entriesOf(building)
    return [
      ...(all || !entries.length ? [{ ...first, children: [first] }] : []),
      ...entries.map(([label, floor]) => place(label, () => rooms(floor))),
    ]
  }
  return [
    ...(all ? [alone('全部')] : []),
    ...(all && unplaced ? [alone('未分配', UNPLACED)] : []),
    ...entriesOf(tree).map(([label, building]) => place(label, () => floors(building))),
  ]
}

/** What stands at the ids of a building, a floor and a room; less where an id leads nowhere. */
export function placesAt(buildings: Place[], ids: string[]): Place[] {
  const found: Place[] = []
  for (const id of ids) {
    const next = (found.length ? found.at(-1)!.children : buildings)?.find(({ value }) => value === id)
    if (!next) break
    found.push(next)
  }
  return found
}

/** Where somebody lives: "3号楼/2楼/201". Names that are not given are left out. */
export function placeText(building?: string, floor?: string, room?: string) {
  if (!building || [building, floor, room].every(name => name === '未分配')) return '未分配'
  return [building, floor, room].filter(Boolean).join('/')
}

/** What a filter covers: "3号楼/2楼/201", or "3号楼/全部". */
export function scopeText(chosen: Place[]) {
  const all = chosen.findIndex(({ value }) => !value)
  return (all < 0 ? chosen : chosen.slice(0, all + 1)).map(({ text }) => text).join('/')
}

interface PlaceNames {
  building_name?: string
  floor_name?: string
  room_name?: string
}

/** The same of a record. */
export const recordPlace = ({ building_name, floor_name, room_name }: PlaceNames) =>
  placeText(building_name, floor_name, room_name)

/** Where a device stands. Its floor is mostly a number: "3号楼/2层/201". */
export function devicePlace({ building_name, floor_name, room_name }: PlaceNames) {
  const isNumber = floor_name && building_name !== '未分配' && !floor_name.endsWith('层')
  return placeText(building_name, isNumber ? floor_name + '层' : floor_name, room_name)
}

/** Its names as they are, from a text whose first, third and fifth word are building, floor and room. */
export const placeOf = (area: unknown) =>
  `${area ?? ''}`
    .split(' ')
    .filter((word, at) => word && [0, 2, 4].includes(at))
    .join('/') || '未分配'
