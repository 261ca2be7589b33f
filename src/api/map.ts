// Finds addresses and places with a map service. Points are texts, "longitude,latitude", in the coordinate system of
// Chinese maps (GCJ-02), which the payment service uses as well.
import gcoord from 'gcoord'
import { host } from '@/platform/host'
import { MAP_KEY, MAP_SERVER_ADDR } from '@/utils/settings'
import { toList } from '@/utils/values'
import { SHORT_TIMEOUT } from './call'
import { Failure } from './failure'

export interface Place {
  name: string
  /** Province, city and district. */
  area: string
  /** The rest of the address. */
  address: string
  point: string
}

const positionFailure = () => new Failure('获取位置失败', 'refused')

async function requestMap<Reply>(path: string, query: Record<string, string>) {
  if (!MAP_KEY) throw positionFailure()
  const url = `${MAP_SERVER_ADDR}${path}?${new URLSearchParams({ ...query, key: MAP_KEY })}`
  try {
    const { body } = await host.http({ url, method: 'GET', timeout: SHORT_TIMEOUT })
    const reply = JSON.parse(body) as Reply & { status: string }
    if (reply.status === '1') return reply
  } catch {
    // Handled below
  }
  throw positionFailure()
}

/** The service returns an empty list for a missing text. */
const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/** The address of a point. */
export async function GetAddress(point: string) {
  const { regeocode } = await requestMap<{ regeocode?: { formatted_address: unknown } }>(
    '/v3/geocode/regeo',
    {
      location: point,
    },
  )
  const address = textOf(regeocode?.formatted_address)
  if (!address) throw positionFailure()
  return address
}

/** Places with this name, the nearest ones first. */
export async function SearchPlaces(keywords: string, point: string): Promise<Place[]> {
  const { tips } = await requestMap<{ tips: unknown }>('/v3/assistant/inputtips', {
    keywords,
    ...(point && { location: point }),
  })
  return toList<Record<string, unknown>>(tips)
    .map(({ name, district, address, location }) => ({
      name: textOf(name),
      area: textOf(district),
      address: textOf(address),
      point: textOf(location),
    }))
    .filter(({ point }) => point)
}

/** The position of this phone. */
export async function GetPosition() {
  try {
    const { longitude, latitude } = await host.position()
    const point = gcoord.transform([longitude, latitude], gcoord.WGS84, gcoord.GCJ02)
    return point.map(degrees => degrees.toFixed(6)).join()
  } catch {
    throw positionFailure()
  }
}
