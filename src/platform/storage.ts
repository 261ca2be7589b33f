// What the app remembers on this device between two starts. Values are written as JSON.
import { device } from './device'

// A device that keeps nothing is no reason to stop: what is missing is asked for again.

function parse<T>(text: string | null): T | undefined {
  return text ? JSON.parse(text) : undefined
}

const keeping = (place: () => Storage) => ({
  get<T>(key: string) {
    try {
      return parse<T>(place().getItem(key))
    } catch (error) {
      console.warn(error)
    }
  },
  set(key: string, value: unknown) {
    try {
      place().setItem(key, JSON.stringify(value))
    } catch (error) {
      console.warn(error)
    }
  },
})
export const storage = keeping(() => localStorage)

/** The same for this tab of the browser alone, until it is closed. */
export const tabStorage = keeping(() => sessionStorage)

/** Another tab of the browser has written something else there. */
export const onKeptElsewhere = (key: string, run: () => unknown) =>
  addEventListener('storage', event => event.key === key && run())

/** The same for what nobody else may read: the device protects it where it can. */
export const secrets = {
  get: <T>(key: string) =>
    device.secrets
      .get(key)
      .then(parse<T>)
      .catch(console.warn),
  set: (key: string, value: unknown) => device.secrets.set(key, JSON.stringify(value)),
}
