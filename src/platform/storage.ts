// Stores data on the device, as JSON.
import { host } from './host'

// If the device can't store anything, the app still works. It asks for the missing data again.

function parse<T>(text: string | null): T | undefined {
  return text ? JSON.parse(text) : undefined
}

const createStorage = (getStorage: () => Storage) => ({
  get<T>(key: string) {
    try {
      return parse<T>(getStorage().getItem(key))
    } catch (error) {
      console.warn(error)
    }
  },
  set(key: string, value: unknown) {
    try {
      getStorage().setItem(key, JSON.stringify(value))
    } catch (error) {
      console.warn(error)
    }
  },
})
export const storage = createStorage(() => localStorage)

/** The same for this browser tab only, until it is closed. */
export const tabStorage = createStorage(() => sessionStorage)

/** Runs when another browser tab has changed the value of this key, or may have. */
export function onStoredElsewhere(key: string, run: () => unknown) {
  addEventListener('storage', event => event.key === key && run())
  // After a visit to another website, "back" may restore this page from the browser's cache, exactly as it was. It has
  // missed all changes since.
  addEventListener('pageshow', event => event.persisted && run())
}

/** Stores secrets, encrypted if the device supports it. Unlike the others, `set` rejects if it fails. */
export const secrets = {
  get: <T>(key: string) =>
    host.secrets
      .get(key)
      .then(parse<T>)
      .catch(console.warn),
  set: (key: string, value: unknown) => host.secrets.set(key, JSON.stringify(value)),
}
