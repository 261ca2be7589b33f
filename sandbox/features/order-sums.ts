// The sums of orders in a period. The statistics page sends ten requests about the same orders at once, and there may
// be a million of them. So they are processed only once, for all groups of sums, and not stored.
import type { Project } from '../data'
import { refuse } from '../protocol'
import { perProject } from '../seed'
import { entriesOf, versionOf, type Order } from './books'
import { buildingsOf } from './buildings'
import { devicesAt, devicesOf } from './devices'
import { sourceOf } from './orders'

/** The flow rate in litres per minute. 0: there was no water. */
const speedOf = ({ litres, seconds }: Order) => (litres ? (litres * 60) / seconds : 0)

/** The properties by which orders are grouped. */
const groupings = {
  device: ({ device }: Order) => device,
  type: ({ device }: Order) => device.device_type,
  source: ({ device }: Order) => sourceOf(device),
  resident: ({ resident }: Order) => resident,
  day: ({ create_at }: Order) => create_at.slice(0, 10),
  status: ({ status }: Order) => status,
  /** 0: paid from the balance, 1: paid directly. */
  payChannel: ({ channel }: Order) => (channel ? 1 : 0),
  temperature: ({ temperature }: Order) => temperature,
  speed: speedOf,
}

const emptyTotal = () => ({
  count: 0,
  money: 0,
  refunded: 0,
  seconds: 0,
  litres: 0,
  /** The number of orders with water, and the sums of their temperatures and flow rates. Needed for averages. */
  ordersWithWater: 0,
  temperature: 0,
  speed: 0,
})
export type Total = ReturnType<typeof emptyTotal>

type Sums = { [Grouping in keyof typeof groupings]: Map<ReturnType<(typeof groupings)[Grouping]>, Total> }

function addUp(orders: Iterable<Order>) {
  const groups = Object.values(groupings).map(keyOf => ({ keyOf, totals: new Map<unknown, Total>() }))
  for (const order of orders) {
    const { money, status, refundedMoney = money, seconds, litres, temperature } = order
    const speed = speedOf(order)
    for (const { keyOf, totals } of groups) {
      const key = keyOf(order)
      let total = totals.get(key)
      if (!total) totals.set(key, (total = emptyTotal()))
      total.count++
      total.money += money
      if (status === 'refund') total.refunded += refundedMoney
      total.seconds += seconds
      total.litres += litres
      if (!litres) continue
      total.ordersWithWater++
      total.temperature += temperature
      total.speed += speed
    }
  }
  return Object.fromEntries(Object.keys(groupings).map((name, at) => [name, groups[at].totals])) as Sums
}

type PlaceIds = Parameters<typeof devicesAt>[1]

/** Rejects the request unless the place exists. The floor must be in this building, and the room on this floor. */
function checkPlace(project: Project, { building_id, floor_id, room_id }: PlaceIds) {
  const hasId = (id?: string) => (place: { id: string }) => !id || place.id === id
  const floors = buildingsOf(project)
    .filter(hasId(building_id))
    .flatMap(building => building.floors.filter(hasId(floor_id)))
  const isPlace = floors.some(floor => floor.rooms.some(hasId(room_id)))
  if ((building_id || floor_id || room_id) && !isPlace) refuse('error_args', 'there is no such place')
}

interface SumQuery extends PlaceIds {
  start: string
  end: string
  /** -1 or empty: all types. */
  device_type: number | ''
}

const cacheOf = perProject('order sums', () => new Map<string, { sums: Sums; from: number; until: number }>())

export function sumsOf(project: Project, { start, end, device_type, ...place }: SumQuery) {
  checkPlace(project, place)
  const found = devicesAt(project, place).filter(
    device => device_type === '' || device_type === -1 || device.device_type === device_type,
  )
  // If all devices match, don't filter by device: orders on devices that have left the project count, too.
  const devices = found.length < devicesOf(project).length ? found : undefined

  const cache = cacheOf(project)
  const from = Date.now()
  for (const [key, entry] of cache) if (from < entry.from || from > entry.until) cache.delete(key)
  const key = [versionOf(project), start, end, devices?.map(({ device_id }) => device_id)].join()
  const cachedEntry = cache.get(key)
  if (cachedEntry) return cachedEntry.sums

  const sums = addUp(entriesOf(project, 'order', { start, end, devices }))
  // New orders are created all the time, so the sums soon expire. The longer they took to calculate, the longer they
  // are kept.
  const now = Date.now()
  cache.set(key, { sums, from, until: now + 10 * (now - from) })
  return sums
}
