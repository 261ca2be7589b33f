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
  const waiting = reactive(new Map<string, Save>())
  const state = reactive({ sending: false })
  let ended = false
  let pass = Promise.resolve()

  async function sendAll({ refused = false } = {}) {
    state.sending = true
    try {
      // The loop includes parts that are added meanwhile.
      for (const [part, save] of waiting) {
        if (save.outcome?.kind === 'refused' && !refused && part !== CREATION) continue
        save.outcome = undefined
        const outcome = await save.send()
        if (!outcome.ok) save.outcome = outcome
        else if (waiting.get(part) === save) waiting.delete(part)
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
  function keep(part: string, send: Send) {
    if (ended) return
    waiting.delete(part)
    waiting.set(part, { send })
  }

  /** Whether all parts are saved. */
  const done = () => [...waiting.keys()].every(part => part === CREATION)

  return {
    /** Sets the request that creates the record on the server. It is sent before the first part. */
    begin: (create: Send) => void waiting.set(CREATION, { send: create }),
    keep,
    /** Saves a part, and all others that got no response before. */
    add(part: string, send: Send) {
      keep(part, send)
      if (!state.sending) pass = sendAll()
    },
    /**
     * Waits until all parts are sent, and tries those again that have failed. If one fails once more, returns its name
     * and the reason.
     */
    async settle() {
      while (state.sending) await pass
      if (waiting.size) await (pass = sendAll({ refused: true }))
      // The parts were dropped without being saved.
      if (ended) return { part: '', text: '' }
      const [failed] = waiting
      return failed && { part: failed[0], text: failed[1].outcome?.text ?? '' }
    },
    done,
    /** Whether some parts couldn't be saved. */
    stuck: () => !state.sending && !done(),
    /** Returns the state of a part. Undefined if there is nothing to save. */
    stateOf(part: string) {
      if (!waiting.has(part)) return undefined
      return state.sending && !waiting.get(part)!.outcome ? 'sending' : 'failed'
    },
    /** Drops all remaining parts, and ignores new ones. */
    end() {
      ended = true
      waiting.clear()
    },
  }
}
