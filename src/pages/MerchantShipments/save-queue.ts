// Saves the parts of a form one after another, while the operator is still filling it in. Parts that couldn't be saved
// are sent again later.
import { reactive } from 'vue'
import type { Outcome } from '@/api/run-call'

type Send = () => Promise<Outcome>
interface Save {
  send: Send
  /** The result of the last attempt, if it has failed. */
  outcome?: Outcome
}

const CREATION = 'creation'

export function createSaveQueue() {
  const queue = reactive(new Map<string, Save>())
  const state = reactive({ sending: false })
  let hasEnded = false
  let currentRun = Promise.resolve()

  async function sendAll({ retryRefused = false } = {}) {
    state.sending = true
    try {
      // The loop includes parts that are added meanwhile.
      for (const [part, save] of queue) {
        if (save.outcome?.kind === 'refused' && !retryRefused && part !== CREATION) continue
        save.outcome = undefined
        const outcome = await save.send()
        if (!outcome.ok) save.outcome = outcome
        else if (queue.get(part) === save) queue.delete(part)
        // If there was no response, the other parts would time out, too. And before the record is created, they can't
        // be saved.
        if (!outcome.ok && (outcome.kind !== 'refused' || part === CREATION)) return
      }
    } finally {
      state.sending = false
    }
  }

  /**
   * Adds a part without sending it. It is sent with the next `add` or `settle`. If it is waiting already, it is
   * replaced.
   */
  function enqueue(part: string, send: Send) {
    if (hasEnded) return
    queue.delete(part)
    queue.set(part, { send })
  }

  /** Whether all parts are saved. */
  const isDone = () => [...queue.keys()].every(part => part === CREATION)

  return {
    /** Sets the request that creates the record on the server. It is sent before the first part. */
    begin: (create: Send) => void queue.set(CREATION, { send: create }),
    enqueue,
    /** Saves a part, and all others that got no response before. */
    add(part: string, send: Send) {
      enqueue(part, send)
      if (!state.sending) currentRun = sendAll()
    },
    /**
     * Waits until all parts are sent, and tries those again that have failed. If one fails once more, returns its name
     * and the reason.
     */
    async settle() {
      while (state.sending) await currentRun
      if (queue.size) await (currentRun = sendAll({ retryRefused: true }))
      // The parts were dropped without being saved.
      if (hasEnded) return { part: '', text: '' }
      const [failed] = queue
      return failed && { part: failed[0], text: failed[1].outcome?.text ?? '' }
    },
    isDone,
    /** Whether some parts couldn't be saved. */
    hasFailures: () => !state.sending && !isDone(),
    /** Returns the state of a part. Undefined if there is nothing to save. */
    stateOf(part: string) {
      if (!queue.has(part)) return undefined
      return state.sending && !queue.get(part)!.outcome ? 'sending' : 'failed'
    },
    /** Drops all remaining parts, and ignores new ones. */
    end() {
      hasEnded = true
      queue.clear()
    },
  }
}
