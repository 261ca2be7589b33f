// The parts of the app that come when they are needed. Each import() of a release build goes through here.

/** Only a new start can bring this part: a new release has taken its place, or the browser has given it up. */
export class Gone extends Error {}

const came = new Set<string>()

/** Fetches it whole, so that the browser has it. False: it is no longer there. */
async function fetchFile(file: string, cache?: RequestCache) {
  const reply = await fetch(file, { cache })
  await reply.arrayBuffer()
  if (!reply.ok && reply.status !== 404) throw new Error(`${file}: ${reply.status}`)
  return reply.ok
}

/**
 * Loads a part, which needs these files. Firefox never asks again for a script that an import() didn't get, nor for one
 * that such a script imports: there, nothing is imported before all of it has come.
 */
export async function bring<T>(load: () => Promise<T>, files: string[]) {
  if (!navigator.userAgent.includes('Firefox'))
    try {
      return await load()
    } catch {
      // The files tell why, below.
    }
  const there = await Promise.all(files.filter(file => !came.has(file)).map(file => fetchFile(file)))
  if (!there.includes(false))
    try {
      const part = await load()
      files.forEach(came.add, came)
      return part
    } catch {
      // It was there, and still the browser doesn't take it.
    }
  // Nobody wants to start anew where the app itself can't be had.
  if (!(await fetchFile(location.pathname, 'no-store'))) throw new Error('No app')
  throw new Gone()
}
