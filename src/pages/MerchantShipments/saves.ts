// What a form saves while it is still being filled in: one part after the other, each as it is by then. What could not
// be saved stays here, to be sent again.
import { reactive } from 'vue'
import type { Outcome } from '@/api/act'

type Send = () => Promise<Outcome>
interface Save {
  send: Send
  /** Of the last attempt, where that failed. */
  outcome?: Outcome
}

const CREATION = 'creation'

export function createSaves() {
  const waiting = reactive(new Map<string, Save>())
  const state = reactive({ sending: false })
  let ended = false
  let pass = Promise.resolve()

  async function sendAll({ refused = false } = {}) {
    state.sending = true
    try {
      // What is added meanwhile has its turn, too.
      for (const [part, save] of waiting) {
        if (save.outcome?.refused && !refused && part !== CREATION) continue
        save.outcome = undefined
        const outcome = await save.send()
        if (!outcome.ok) save.outcome = outcome
        else if (waiting.get(part) === save) waiting.delete(part)
        // On a connection without an answer, the others would hang in turn.
        if (outcome.lost || (part === CREATION && !outcome.ok)) return
      }
    } finally {
      state.sending = false
    }
  }

  /** A part, in place of what it still had to save. It is sent with the next one that is added, or with all. */
  function keep(part: string, send: Send) {
    if (ended) return
    waiting.delete(part)
    waiting.set(part, { send })
  }

  /** Nothing that was added is still to be saved. */
  const done = () => [...waiting.keys()].every(part => part === CREATION)

  return {
    /** Makes what all is saved into, as soon as there is something to save. Until it is there, nothing else is sent. */
    begin: (create: Send) => void waiting.set(CREATION, { send: create }),
    keep,
    /** Saves a part, and whatever got no answer before. */
    add(part: string, send: Send) {
      keep(part, send)
      if (!state.sending) pass = sendAll()
    },
    /** Waits for all, and sends again what failed. Tells which part still does, and why. */
    async settle() {
      while (state.sending) await pass
      if (waiting.size) await (pass = sendAll({ refused: true }))
      // What was dropped was not saved.
      if (ended) return { part: '', text: '' }
      const [failed] = waiting
      return failed && { part: failed[0], text: failed[1].outcome?.text ?? '' }
    },
    done,
    /** Something could not be saved. */
    stuck: () => !state.sending && !done(),
    /** How it is with a part that is not saved yet. */
    stateOf(part: string) {
      if (!waiting.has(part)) return undefined
      return state.sending && !waiting.get(part)!.outcome ? 'sending' : 'failed'
    },
    /** Drops what is left, and takes nothing more. */
    end() {
      ended = true
      waiting.clear()
    },
  }
}
