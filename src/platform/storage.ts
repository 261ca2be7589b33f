// What the app remembers on this device between two starts. Values are written as JSON.
import { device } from './device'

function parse<T>(text: string | null): T | undefined {
  try {
    return text ? JSON.parse(text) : undefined
  } catch {
    return undefined
  }
}

export const storage = {
  get: <T>(key: string) => parse<T>(localStorage.getItem(key)),
  set: (key: string, value: unknown) => localStorage.setItem(key, JSON.stringify(value)),
}

/** The same for what nobody else may read: the device protects it where it can. */
export const secrets = {
  get: async <T>(key: string) => parse<T>(await device.secrets.get(key)),
  set: (key: string, value: unknown) => device.secrets.set(key, JSON.stringify(value)),
}
