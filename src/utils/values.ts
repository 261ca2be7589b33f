// Reads the values in responses. Servers send an empty list as the text "[]", a list of ids as JSON text, and true if
// there is nothing to send. Some send numbers as text.

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Returns the list in a response, or in a page of a list, whatever its format. Leaves out null entries. */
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

/** Returns the record in a response, or an empty one if there is anything else. */
export const toRecord = <T extends object>(value: unknown) => (isRecord(value) ? value : {}) as Partial<T>

/** Formats a number with this many decimals. Missing values count as 0. */
export const fixed = (figure: unknown, decimals = 2) => (Number(figure) || 0).toFixed(decimals)

/** The sum of a number over all rows. Missing values count as 0. */
export const sumOf = <Row>(rows: Row[], figure: (row: Row) => number | null | undefined) =>
  rows.reduce((sum, row) => sum + (figure(row) || 0), 0)

/**
 * Converts texts to numbers in the given fields, such as `{ count: Number }`, at any depth of a response. Texts that
 * aren't numbers stay. Changes the response itself, because copying a long list would be slow on old phones.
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
