// Messages between pages that don't know each other.
import { getCurrentScope, onScopeDispose } from 'vue'

const listeners = new Map<string, Set<(value: unknown) => void>>()

/** Listens until the component that asked is gone. */
export function on<T>(event: string, listener: (value: T) => void) {
  const all = listeners.get(event) ?? new Set()
  listeners.set(event, all.add(listener as (value: unknown) => void))
  if (getCurrentScope()) onScopeDispose(() => all.delete(listener as (value: unknown) => void))
}

export const emit = (event: string, value?: unknown) =>
  [...(listeners.get(event) ?? [])].forEach(listener => listener(value))

/**
 * Whoever changes data says what was changed; lists that show it load anew when they are next seen. With the `record`
 * as it is now, a list may do with bringing its row up to date.
 */
export const changed = (topic: string, record?: object) => emit('changed ' + topic, record)
