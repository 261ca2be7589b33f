// Tables with the names of the servers' codes, and the options for pickers that are made from them.

/** An option of a picker: the displayed name, and its value. */
export interface Option<V = unknown> {
  name: string
  value: V
}

/** Names by the servers' codes. */
export type Table<C extends number | string = number> = { readonly [code in C]?: string }

/**
 * Makes options from a table, in the order of `codes`. By default, numbers are in ascending order from 0, and other
 * codes follow as in the table. `all` is the value of the option "全部", which comes first and replaces that of the
 * table.
 */
/* @__NO_SIDE_EFFECTS__ */
export function options<C extends number | string, A = never>(
  table: Table<C>,
  { all, codes = codesOf(table) }: { all?: A; codes?: C[] } = {},
): Option<C | A>[] {
  const rows = codes.map(code => ({ name: table[code]!, value: code }))
  return all === undefined ? rows : [{ name: '全部', value: all }, ...rows.filter(row => row.name !== '全部')]
}

/** Makes options from records. Their values are the ids. */
export const toOptions = <Id>(records: { id: Id; name: string }[] = []): Option<Id>[] =>
  records.map(({ id, name }) => ({ name, value: id }))

const codesOf = <C extends number | string>(table: Table<C>) =>
  Object.keys(table)
    .map(code => (/^-?\d+$/.test(code) ? Number(code) : code) as C)
    .filter(code => table[code] !== undefined)

/** Inverts a table: returns the codes by name. */
/* @__NO_SIDE_EFFECTS__ */
export const byName = <T extends Table>(table: T) =>
  Object.fromEntries(options(table).map(({ name, value }) => [name, value])) as {
    readonly [C in keyof T as T[C] & string]: C
  }
