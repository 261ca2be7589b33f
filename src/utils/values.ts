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

/** A figure with so many decimals. What wasn't told or measured counts as 0. */
export const fixed = (figure: unknown, decimals = 2) => (Number(figure) || 0).toFixed(decimals)

/** What a figure of the rows adds up to. What wasn't told counts as 0. */
export const sumOf = <Row>(rows: Row[], figure: (row: Row) => number | null | undefined) =>
  rows.reduce((sum, row) => sum + (figure(row) || 0), 0)

/**
 * Makes numbers of the texts in the fields named `{ count: Number }`, wherever they stand in the reply. What doesn't read
 * as a number stays. Lists can be long and phones old, so the reply itself is changed.
 */
export function readNumbers(reply: unknown, fields: Record<string, NumberConstructor>) {
  if (Array.isArray(reply)) for (const entry of reply) readNumbers(entry, fields)
  else if (isRecord(reply))
    for (const name in reply) {
      const value = reply[name]
      if (typeof value === 'object') readNumbers(value, fields)
      else if (typeof value === 'string' && fields[name] === Number && value.trim() && isFinite(+value))
        reply[name] = Number(value)
    }
}
