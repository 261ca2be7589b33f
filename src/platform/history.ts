// The browser's history. Each open page has an entry in it, so that the back key, reloading and typed addresses work.

/** What the app stores in the entry of a page. */
export interface HistoryEntry {
  /** The position of the page in the stack of open pages. 0 is the first one. */
  depth: number
  /** Identifies the relaunch after which the page was opened. The next one closes it for good. */
  run: string
  /** The page was opened without a permission check. */
  unchecked?: boolean
  /** The project when the page was opened. Another browser tab may have switched projects since. */
  project?: string
}

/** Null if the address was typed, or opened by a link from outside. */
export const currentEntry = (): HistoryEntry | null => history.state
export const currentAddress = () => location.hash.slice(1)

let steps: Promise<unknown> = Promise.resolve()

/** Moving in the history is asynchronous, so each step waits for the one before. */
const inOrder = (step: () => unknown) => (steps = steps.then(step))

/** Resolves when all moves that have been requested so far are done. */
export const historySettled = () => steps

/** Writes the entry of a page, as a new one or over the current one. */
export const writeEntry = (how: 'pushState' | 'replaceState', entry: HistoryEntry, address: string) =>
  inOrder(() => history[how](entry, '', '#' + address))

/** Set while the app itself is moving in the history: the depth of the entry that it goes to, and how to end the step. */
let ownMove: { depth: number; end(): void } | undefined

/** Goes forward by this number of entries, or back if it is negative. */
export const moveInHistory = (entries: number) =>
  inOrder(
    () =>
      new Promise<void>(done => {
        // If there is no such entry, nothing happens.
        const late = setTimeout(() => ownMove?.end(), 500)
        ownMove = {
          depth: (currentEntry()?.depth ?? 0) + entries,
          end() {
            clearTimeout(late)
            ownMove = undefined
            done()
          },
        }
        go(entries)
      }),
  )

/** Links in frames add history entries between ours. The Navigation API skips them; in older browsers they count. */
function go(by: number) {
  const { navigation } = window as { navigation?: Navigation }
  const target = navigation?.entries()[navigation.currentEntry.index + by]
  if (target) navigation!.traverseTo(target.key).committed.catch(console.warn)
  else history.go(by)
}

interface Navigation {
  currentEntry: { index: number }
  entries(): { key: string }[]
  traverseTo(key: string): { committed: Promise<unknown> }
}

/** Calls `listen` when the operator has moved in the history or typed an address, but not after `moveInHistory`. */
export const onOperatorMove = (listen: (entry: HistoryEntry | null) => unknown) =>
  addEventListener('popstate', () => {
    const entry = currentEntry()
    // The app may also arrive at an address that was typed, but whose page had no time to open. And the operator may go
    // back at the same time, and so further than the app.
    const isOwn = !!ownMove && !!entry && entry.depth >= ownMove.depth
    ownMove?.end()
    if (!isOwn) listen(entry)
  })
