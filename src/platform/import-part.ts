// Loads the parts of the app that are imported on demand. In a release build, every import() goes through `importPart`.

/** Only a reload of the app can help: a new release has replaced this part, or the browser won't request it again. */
export class ReloadRequiredError extends Error {}

const loadedFiles = new Set<string>()

/** Downloads a file completely, so that it is in the browser's cache. Returns false if it no longer exists. */
async function fetchFile(file: string, cache?: RequestCache) {
  const reply = await fetch(file, { cache })
  await reply.arrayBuffer()
  if (!reply.ok && reply.status !== 404) throw new Error(`${file}: ${reply.status}`)
  return reply.ok
}

/**
 * Returns undefined if the browser couldn't load the part. Errors in the part's own code are thrown, because a reload
 * wouldn't fix them.
 */
async function attempt<T>(load: () => Promise<T>) {
  try {
    return await load()
  } catch (error) {
    if (!/import|preload|MIME/i.test(String(error))) throw error
  }
}

/**
 * Loads a part of the app. `files` are the scripts and styles that it needs.
 *
 * Firefox never requests a script again if an import() couldn't load it. So there, all files are downloaded before
 * anything is imported.
 */
export async function importPart<T>(load: () => Promise<T>, files: string[]) {
  const first = navigator.userAgent.includes('Firefox') ? undefined : await attempt(load)
  if (first) return first
  // Download the files to find out what is wrong.
  const filesExist = await Promise.all(
    files.filter(file => !loadedFiles.has(file)).map(file => fetchFile(file)),
  )
  const part = filesExist.includes(false) ? undefined : await attempt(load)
  if (part) {
    files.forEach(loadedFiles.add, loadedFiles)
    return part
  }
  // If the app itself isn't available either, a reload would only make things worse.
  if (!(await fetchFile(location.pathname, 'no-store'))) throw new Error('No app')
  throw new ReloadRequiredError(files[0])
}
