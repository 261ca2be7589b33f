import { Failure } from './failure'

/**
 * Saves what a form holds: a new record, or the one with this `id`. A new one that got no answer may have arrived: before
 * anything is sent again, `find` looks for it, and from then on it is changed.
 */
export function saveOnce<Entered>(
  id: string | undefined,
  find: (sent: Entered) => Promise<string | undefined>,
  save: (entered: Entered, id?: string) => Promise<unknown>,
) {
  let unanswered: Entered | undefined
  return async (entered: Entered) => {
    if (unanswered) id ??= await find(unanswered)
    unanswered = undefined
    try {
      await save(entered, id)
    } catch (error) {
      if (error instanceof Failure && error.kind === 'unanswered') unanswered = entered
      throw error
    }
  }
}
