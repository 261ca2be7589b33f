// Servers answer an empty list as the text "[]", a list of ids as JSON text, nothing at all as true, and some of them
// write numbers as texts.

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** A reply that should be a list, or a page of one, whatever form it came in. Entries that hold nothing are left out. */
export function toList<T>(value: unknown): T[] {
  if (isRecord(value)) return toList(value.rows)
  if (Array.isArray(value)) return value.filter(entry => entry !== null && entry !== undefined)
  if (typeof value !== 'string' || !value.trim().startsWith('[')) return []
  try {
    return toList(JSON.parse(value))
  } catch {
    return []
  }
}

/** A reply that should be a record; anything else counts as an empty one. */
export const toRecord = <T extends object>(value: unknown) => (isRecord(value) ? value : {}) as Partial<T>

/** The same reply with the numbers that these fields hold, wherever they stand in it. */
export function readNumbers(value: unknown, fields: readonly string[]): unknown {
  if (!fields.length) return value
  if (Array.isArray(value)) return value.map(each => readNumbers(each, fields))
  if (!isRecord(value)) return value
  const isNumber = (name: string, inner: unknown) =>
    fields.includes(name) && typeof inner === 'string' && /^-?\d+(\.\d+)?$/.test(inner)
  return Object.fromEntries(
    Object.entries(value).map(([name, inner]) => [
      name,
      isNumber(name, inner) ? Number(inner) : readNumbers(inner, fields),
    ]),
  )
}
