// Converts the raw values of a plant's sensors, which come from a 12-bit A/D converter.
const COUNTS = 4096

/**
 * Pairs of a temperature in ℃ and a resistance in ohms. This is the lowest resistance of the thermistor at which that
 * temperature is reported.
 */
const REFERENCE_POINTS = [
  [-14, 63627],
  [-13, 60446],
  [0, 31341],
  [25, 9779],
  [50, 3515],
  [100, 632],
]
const COLDEST = REFERENCE_POINTS[0][0]
const MAX_OHMS = 65535

/**
 * Interpolates between two reference points. The logarithm of the resistance depends linearly on the inverse of the
 * absolute temperature.
 */
function minOhmsAt(degrees: number) {
  const nextIndex = Math.max(
    1,
    REFERENCE_POINTS.findIndex(([celsius]) => celsius >= degrees),
  )
  const [[t1, r1], [t2, r2]] = [REFERENCE_POINTS[nextIndex - 1], REFERENCE_POINTS[nextIndex]]
  const inverse = (celsius: number) => 1 / (celsius + 273.15)
  const fraction = (inverse(degrees) - inverse(t1)) / (inverse(t2) - inverse(t1))
  return Math.round(r1 * (r2 / r1) ** fraction)
}
const THERMISTOR = Array.from({ length: 115 }, (_, row) => minOhmsAt(row + COLDEST))

/** Returns the temperature in whole ℃. -20: out of range, or there is no sensor. */
function toTemperature(count: number) {
  const ohms = ((COUNTS - count) * 5100) / count
  const row = ohms <= MAX_OHMS ? THERMISTOR.findIndex(minOhms => minOhms <= ohms) : -1
  return row < 0 ? -20 : row + COLDEST
}

/** For sensors with an output of 4 to 20 mA. `maxValue` is the end of the range. Returns -1 if there is no sensor. */
const transmitter = (maxValue: number, perCount: number) => (count: number) =>
  count < 200 ? -1 : count <= 496 ? 0 : count >= 2482 ? maxValue : (count - 496) * perCount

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

/** Converts a raw value to the displayed one. Both are texts. */
export function readingText(kind: keyof typeof kinds, value: string | undefined) {
  const { convert, decimals } = kinds[kind]
  return convert(Number(value)).toFixed(decimals)
}
