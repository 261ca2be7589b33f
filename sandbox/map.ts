// Simulates a map service with tiles that show made-up streets. It can also search for places, and find the address of
// a position.
import { Hono } from 'hono'
import { html } from 'hono/html'
import { range } from './seed'

/** The distance between two streets, in degrees. */
const STEP = 0.004
const eastwardStreets = ['学府路', '滨江路', '清源路', '人民路', '北环路', '学院路', '书院路', '湖滨路']
const northwardStreets = ['梧桐街', '银杏街', '文化街', '青年街', '桂花街', '东湖街', '体育街']
const districts = ['西湖区', '滨江区', '东湖区']

const nameOf = (names: string[], at: number) => names[((at % names.length) + names.length) % names.length]
const areaAt = (longitude: number) => '浙江省杭州市' + nameOf(districts, Math.floor(longitude * 5))

const streetAt = (longitude: number, latitude: number) =>
  `${nameOf(eastwardStreets, Math.round(latitude / STEP))}${(Math.round(longitude * 10_000) % 400) + 1}号`

const places: [name: string, longitude: number, latitude: number][] = [
  ['南山职业技术学院', 120.1503, 30.2841],
  ['南山职业技术学院（滨江校区）', 120.2117, 30.1986],
  ['滨江理工大学', 120.1861, 30.2012],
  ['东湖师范学院学生公寓', 120.3322, 30.3157],
  ['杭州国际大学城职业技能培训中心及青年教师公寓与后勤综合服务楼二期工程', 120.1944, 30.2093],
]

const searchResults = places.map(([name, ...point]) => ({
  name,
  district: areaAt(point[0]),
  address: streetAt(...point),
  location: point.join(),
}))
/** A search result without a position. Map services write an empty list if a value is missing. */
const busLine = { name: '学院路公交专线', district: '浙江省杭州市', address: [], location: [] }

// ---- Tiles, in the usual projection of web maps

const longitudeOf = (x: number, z: number) => (x / 2 ** z) * 360 - 180
const latitudeOf = (y: number, z: number) =>
  (Math.atan(Math.sinh(Math.PI * (1 - (2 * y) / 2 ** z))) * 180) / Math.PI

/** The streets between two edges of a tile, with their names and their positions in px. */
function streets(names: string[], from: number, to: number, z: number) {
  const step = STEP * 2 ** Math.max(0, 14 - z)
  const [low, high] = [Math.min(from, to), Math.max(from, to)]
  return range(Math.floor(low / step), Math.ceil(high / step)).map(at => ({
    at: ((at * step - from) / (to - from)) * 256,
    name: nameOf(names, Math.round((at * step) / STEP)),
  }))
}

function tile(x: number, y: number, z: number) {
  const horizontalStreets = streets(eastwardStreets, latitudeOf(y, z), latitudeOf(y + 1, z), z)
  const verticalStreets = streets(northwardStreets, longitudeOf(x, z), longitudeOf(x + 1, z), z)
  return html`<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256" font-size="11" fill="#7d8494">
    <rect width="256" height="256" fill="#eef0ea" />
    <path
      d="${horizontalStreets.map(({ at }) => `M0 ${at}h256`).join('')}${verticalStreets.map(({ at }) => `M${at} 0v256`).join('')}"
      stroke="#fff"
      stroke-width="14"
    />
    ${horizontalStreets.map(({ at, name }) => html`<text x="24" y="${at + 4}">${name}</text>`)}
    ${verticalStreets.map(
      ({ at, name }) =>
        html`<text x="${at + 4}" y="200" transform="rotate(-90 ${at + 4} 200)">${name}</text>`,
    )}
  </svg>`
}

export const map = new Hono()
  .get('/tiles/:z/:x/:y', c => {
    const { x, y, z } = c.req.param()
    return c.body(String(tile(Number(x), Number(y), Number(z))), 200, { 'content-type': 'image/svg+xml' })
  })
  .use('/v3/*', async (c, next) => {
    if (!c.req.query('key')) return c.json({ status: '0', info: 'INVALID_USER_KEY' })
    await next()
  })
  .get('/v3/geocode/regeo', c => {
    const [longitude, latitude] = (c.req.query('location') ?? '').split(',').map(Number)
    const formatted_address = areaAt(longitude) + streetAt(longitude, latitude)
    return c.json({ status: '1', regeocode: { formatted_address } })
  })
  .get('/v3/assistant/inputtips', c => {
    const keywords = c.req.query('keywords') ?? ''
    return c.json({
      status: '1',
      tips: [...searchResults, busLine].filter(({ name }) => name.includes(keywords)),
    })
  })
