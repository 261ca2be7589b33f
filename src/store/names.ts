// For records with a unique name, such as device groups and roles: keeps a new one from being added twice.
import { Failure } from '@/api/failure'
import type { Needs } from '@/utils/permissions'
import { toList } from '@/utils/values'
import { requirePermission } from './permission'

interface NamedRecord {
  id: string | number
  name: string
}

/**
 * The `once` option of `mutate` for adding such a record. `list` returns the records whose names contain the text, or
 * simply all.
 */
export const onceNamed = (
  kind: string,
  sent: { name: string },
  { needs, list }: { needs: Needs; list: (name: string) => Promise<unknown> },
) => ({
  kind,
  what: `${kind}“${sent.name}”`,
  searchKey: sent.name,
  sent,
  async find(name: string) {
    requirePermission(needs)
    const records = toList<NamedRecord>(await list(name))
    return records.filter(each => each.name === name).map(({ id }) => String(id))
  },
})

/**
 * Throws if the name is taken. Call it right before sending. By then, `mutate` has recognised a record that the
 * operator added in an earlier attempt, so it isn't rejected here as somebody else's.
 */
export function throwIfNameTaken(name: string, existingRecords: NamedRecord[], message: string) {
  if (existingRecords.some(each => each.name === name)) throw new Failure(message, 'refused')
}
