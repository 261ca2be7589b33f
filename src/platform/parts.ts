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

/** Gives nothing where the browser didn't get the part. One that fails by itself would do so after a new start, too. */
async function attempt<T>(load: () => Promise<T>) {
  try {
    return await load()
  } catch (error) {
    if (!/import|preload|MIME/i.test(String(error))) throw error
  }
}

/**
 * Loads a part, which needs these files. Firefox never asks again for a script that an import() didn't get, nor for one
 * that such a script imports: there, nothing is imported before all of it has come.
 */
export async function bring<T>(load: () => Promise<T>, files: string[]) {
  const first = navigator.userAgent.includes('Firefox') ? undefined : await attempt(load)
  if (first) return first
  // The files tell why.
  const there = await Promise.all(files.filter(file => !came.has(file)).map(file => fetchFile(file)))
  const part = there.includes(false) ? undefined : await attempt(load)
  if (part) {
    files.forEach(came.add, came)
    return part
  }
  // Nobody wants to start anew where the app itself can't be had.
  if (!(await fetchFile(location.pathname, 'no-store'))) throw new Error('No app')
  throw new Gone(files[0])
}
