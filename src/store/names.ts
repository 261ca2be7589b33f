// What is known by its name, such as a device group or a role: how a new one is added, once, under a name of its own.
import { Failure } from '@/api/failure'
import type { Needs } from '@/utils/permissions'
import { toList } from '@/utils/values'
import { need } from './permission'

interface Named {
  id: string | number
  name: string
}

/** How one is found that was sent without an answer. `list` gives those whose names hold this text, or all. */
export const onceNamed = (
  word: string,
  sent: { name: string },
  { needs, list }: { needs: Needs; list: (name: string) => Promise<unknown> },
) => ({
  kind: word,
  what: `${word}“${sent.name}”`,
  sought: sent.name,
  sent,
  async find(name: string) {
    need(needs)
    const found = toList<Named>(await list(name))
    return found.filter(each => each.name === name).map(({ id }) => String(id))
  },
})

/** Right before it is sent: by then, one's own that has arrived without an answer was found, and isn't refused here. */
export function refuseTaken(name: string, known: Named[], refusal: string) {
  if (known.some(each => each.name === name)) throw new Failure(refusal, 'refused')
}
