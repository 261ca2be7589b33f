/** A row that a picker offers: what is read, and what it stands for. */
export interface Option<V = unknown> {
  name: string
  value: V
}

/** Names by the servers' codes. */
export type Table<C extends number | string = number> = { readonly [code in C]?: string }

/**
 * The rows of a table, in the order of `codes`. Without these, numbers go from 0 up, however the table is written, and
 * texts as they stand there. `all` is what "全部" stands for: it comes first, in place of the table's own.
 */
/* @__NO_SIDE_EFFECTS__ */
export function options<C extends number | string, A = never>(
  table: Table<C>,
  { all, codes = codesOf(table) }: { all?: A; codes?: C[] } = {},
): Option<C | A>[] {
  const rows = codes.map(code => ({ name: table[code]!, value: code }))
  return all === undefined ? rows : [{ name: '全部', value: all }, ...rows.filter(row => row.name !== '全部')]
}

/** Records as a picker takes them, by their ids. */
export const named = <Id>(records: { id: Id; name: string }[] = []): Option<Id>[] =>
  records.map(({ id, name }) => ({ name, value: id }))

const codesOf = <C extends number | string>(table: Table<C>) =>
  Object.keys(table)
    .map(code => (/^-?\d+$/.test(code) ? Number(code) : code) as C)
    .filter(code => table[code] !== undefined)

/** The table the other way round: the code of each name. */
/* @__NO_SIDE_EFFECTS__ */
export const byName = <T extends Table>(table: T) =>
  Object.fromEntries(options(table).map(({ name, value }) => [name, value])) as {
    readonly [C in keyof T as T[C] & string]: C
  }
