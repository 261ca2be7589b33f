// What the sensors of a plant mean. Each is read as counts of a 12-bit converter.
const COUNTS = 4096

/** The thermistor's least resistance at some temperatures, in ohm by ℃. */
const KNOWN = [
  [-14, 63627],
  [-13, 60446],
  [0, 31341],
  [25, 9779],
  [50, 3515],
  [100, 632],
]
const COLDEST = KNOWN[0][0]
const MOST = 65535

/** Between two of them, its logarithm follows the inverse of the absolute temperature. */
function leastOhms(degrees: number) {
  const next = Math.max(
    1,
    KNOWN.findIndex(([known]) => known >= degrees),
  )
  const [[t1, r1], [t2, r2]] = [KNOWN[next - 1], KNOWN[next]]
  const inverse = (celsius: number) => 1 / (celsius + 273.15)
  const way = (inverse(degrees) - inverse(t1)) / (inverse(t2) - inverse(t1))
  return Math.round(r1 * (r2 / r1) ** way)
}
const THERMISTOR = Array.from({ length: 115 }, (_, row) => leastOhms(row + COLDEST))

/** In whole ℃; −20 where there is no temperature. */
function toTemperature(count: number) {
  const ohms = ((COUNTS - count) * 5100) / count
  const row = ohms <= MOST ? THERMISTOR.findIndex(least => least <= ohms) : -1
  return row < 0 ? -20 : row + COLDEST
}

/** A transmitter of 4 to 20 mA: −1 while there is none. */
const transmitter = (full: number, perCount: number) => (count: number) =>
  count < 200 ? -1 : count <= 496 ? 0 : count >= 2482 ? full : (count - 496) * perCount

/** In MPa, m and A. */
const toPressure = transmitter(1, 5.03 / 10000)
const toWaterLevel = transmitter(4, 4 / 1985.9)
const toCurrent = transmitter(100, 50.36 / 1000)

const kinds = {
  pressure: { convert: toPressure, decimals: 4 },
  water_level: { convert: toWaterLevel, decimals: 2 },
  electric_current: { convert: toCurrent, decimals: 2 },
  temperature: { convert: toTemperature, decimals: 2 },
}

/** The text of a count, as the text of what it means. */
export function readingText(kind: keyof typeof kinds, value: string | undefined) {
  const { convert, decimals } = kinds[kind]
  return convert(Number(value)).toFixed(decimals)
}
