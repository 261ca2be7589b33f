// Events between pages that don't know each other.
import { getCurrentScope, onScopeDispose } from 'vue'

/**
 * The kinds of data that can change. Code that changes something calls `notifyChanged` with its topic, and everything
 * that shows this topic reloads.
 */
export type Topic =
  | 'applyment'
  | 'banner'
  | 'booking'
  | 'card'
  | 'charge rule'
  | 'contact'
  | 'coupon'
  | 'damage'
  | 'device'
  | 'device alarm'
  | 'device group'
  | 'gateway'
  | 'gift'
  | 'held coupon'
  | 'merchant entry'
  | 'notice'
  | 'operator'
  | 'order'
  | 'platform gateway'
  | 'project entry'
  | 'quota'
  | 'rate'
  | 'renewal'
  | 'resident'
  | 'role'
  | 'room'
  | 'sensor setting'
  | 'test'
  | 'test status'
  | 'user group'
  | 'warning'
  | 'water time'
  | 'withdrawal'
  | 'work order'

export interface Change {
  topic: Topic
  record?: object
}

type Listener<T> = (value: T) => unknown
const listeners = new Map<string, Set<Listener<unknown>>>()

/** Adds a listener. It is removed when the calling component is unmounted. */
export function on<T>(event: string, listener: Listener<T>) {
  const eventListeners = listeners.get(event) ?? new Set()
  listeners.set(event, eventListeners.add(listener as Listener<unknown>))
  if (getCurrentScope()) onScopeDispose(() => eventListeners.delete(listener as Listener<unknown>))
}

/** Calls all listeners, and returns their results. */
export const emit = (event: string, value?: unknown) =>
  [...(listeners.get(event) ?? [])].map(listener => listener(value))

/**
 * Announces that data has changed. Whatever shows the topic reloads as soon as it is visible. With the changed
 * `record`, a list can update its row instead. Resolves when everything visible has reloaded.
 */
export async function notifyChanged(topic: Topic, record?: object) {
  emit('changed', { topic, record } satisfies Change)
  await Promise.all(emit('changed ' + topic, record))
}

/**
 * Connects `notifyChanged` between the app and a page in a frame. `send` is called with each change on this side. Call
 * the returned function with each change that arrives from the other side.
 */
export function shareChanges(send: (change: Change) => void) {
  /** Whether a received change is being announced. It must not be sent back. */
  let isReceived = false
  on<Change>('changed', change => isReceived || send(change))
  return ({ topic, record }: Change) => {
    isReceived = true
    void notifyChanged(topic, record)
    isReceived = false
  }
}
