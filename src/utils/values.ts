// Servers answer an empty list as the text "[]", a list of ids as JSON text, and nothing at all as true.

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
