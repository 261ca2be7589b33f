// Messages between pages that don't know each other.
import { getCurrentScope, onScopeDispose } from 'vue'

/** What can change: by these names, whoever shows it hears of whoever changes it. */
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

/** Listens until the component that asked is gone. */
export function on<T>(event: string, listener: Listener<T>) {
  const all = listeners.get(event) ?? new Set()
  listeners.set(event, all.add(listener as Listener<unknown>))
  if (getCurrentScope()) onScopeDispose(() => all.delete(listener as Listener<unknown>))
}

/** Gives what the listeners answer. */
export const emit = (event: string, value?: unknown) =>
  [...(listeners.get(event) ?? [])].map(listener => listener(value))

/**
 * Whoever changes data says what was changed; whatever shows it loads anew when it is next seen. With the `record` as it
 * is now, a list may do with bringing its row up to date. It settles once what is seen has loaded.
 */
export async function changed(topic: Topic, record?: object) {
  emit('changed', { topic, record } satisfies Change)
  await Promise.all(emit('changed ' + topic, record))
}

/** Between the app and a page in a frame: tells what is changed here, and returns what hears of changes there. */
export function shareChanges(tell: (change: Change) => void) {
  let heard = false
  on<Change>('changed', change => heard || tell(change))
  return ({ topic, record }: Change) => {
    heard = true
    void changed(topic, record)
    heard = false
  }
}
