// Keeps things from running twice at the same time, such as changes of the same record. Each has a name, which is locked
// meanwhile.

const locked = new Set<string>()

/** How long to wait for another tab, in ms. Phones suspend tabs in the background, and those never unlock anything. */
const MAX_WAIT = 20_000

/**
 * Locks a name for all browser tabs, and returns a function that unlocks it. If another tab has locked it, waits until
 * that tab unlocks it, or with `ifAvailable` returns undefined. Some browsers have no shared locks, or don't allow them
 * because the operator has blocked cookies. Then other tabs aren't considered.
 */
export const lockInAllTabs = (name: string, { ifAvailable = false } = {}) =>
  new Promise<(() => void) | undefined>((resolve, reject) => {
    const hold = (lock: Lock | null) =>
      lock ? new Promise<void>(unlock => resolve(unlock)) : resolve(undefined)
    const waiting = new AbortController()
    if (!ifAvailable) setTimeout(() => waiting.abort(), MAX_WAIT)
    // Browsers don't allow both options together.
    const options = ifAvailable ? { ifAvailable } : { signal: waiting.signal }
    navigator.locks.request(name, options, hold).catch(reject)
  }).catch(() => () => {})

/**
 * Locks some names, with `inAllTabs` for other browser tabs, too. Returns a function that unlocks them, or undefined if
 * one of them is locked already. If another tab has locked it, `onUnlocked` is called when that tab unlocks it.
 */
export async function lock(wanted: string[], inAllTabs: boolean, onUnlocked: () => void) {
  if (wanted.some(name => locked.has(name))) return undefined
  const names = [...new Set(wanted)]
  for (const name of names) locked.add(name)
  const unlocks = inAllTabs
    ? await Promise.all(names.map(name => lockInAllTabs(name, { ifAvailable: true })))
    : []
  const unlock = () => {
    for (const name of names) locked.delete(name)
    for (const unlockTabs of unlocks) unlockTabs?.()
  }
  const taken = unlocks.indexOf(undefined)
  if (taken < 0) return unlock
  unlock()
  void navigator.locks.request(names[taken], onUnlocked)
}
