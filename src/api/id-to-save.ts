/**
 * The id that a form saves its record with; without one, it is new. A new one that was sent without an answer may have
 * arrived: `find` looks for it, and from then on it is changed.
 */
export function idToSave<Sent>(
  id: string | undefined,
  find: (sent: Sent) => Promise<string | undefined>,
): (next: Sent) => Promise<string | undefined> {
  let last: Sent | undefined
  return async next => {
    if (last) id ??= await find(last)
    last = next
    return id
  }
}
