// What the device knows of what must not be done twice: each is noted before it is sent, until it is clear what came of it.
// The notes outlast the app, and all tabs of a browser share them.
import { storage } from '@/platform/storage'

export interface Note {
  /** Whose, in which project, and what is done to which record, or what is made. */
  record: string
  what: string
  sought: unknown
  sentAt: number
  /** What was there before. None: the operator may not ask, or nothing would tell. */
  ids?: string[]
  /** The operator was told that it is there, and sent nothing more. */
  declined?: boolean
  /** It was done after its form was left: the operator may take it for called off, and begin anew. */
  done?: boolean
  // These last as long as the app runs.
  /** Where it was filled in. */
  form?: object
  /** Where a further one was declined. */
  declinedIn?: object
  sent?: string
}

/** So long a note is kept where nobody tries again, in ms. */
const KEPT = 30 * 24 * 60 * 60_000

/** All that were noted; nothing in the place of forgotten ones. In memory, they outlast a full storage. */
const notes = new Map<string, Note | undefined>()
/** The keys of those that were in the storage. */
const stored = new Set<string>()

const keyOf = ({ record, sentAt }: Note) => record + sentAt
const all = () => [...notes.values()].filter(note => note !== undefined)
export const ageOf = ({ sentAt }: Note) => Date.now() - sentAt

/** Another tab of the browser may have noted some since, or have seen what came of others. */
function read() {
  const kept = storage.get<Note[]>('sent')
  if (!kept) return
  const now = new Map(kept.map(note => [keyOf(note), note]))
  // What is missing was forgotten there, and may be remembered again. What a full storage never took wasn't.
  for (const key of stored) {
    if (now.has(key)) continue
    notes.delete(key)
    stored.delete(key)
  }
  for (const [key, note] of now) {
    stored.add(key)
    const known = notes.get(key)
    if (known) Object.assign(known, note)
    else if (!notes.has(key)) notes.set(key, note)
  }
}

function write(some: Note[], areOpen: boolean) {
  read()
  for (const note of some) notes.set(keyOf(note), areOpen ? note : undefined)
  const open = all().filter(note => ageOf(note) < KEPT)
  storage.set(
    'sent',
    open.map(note => ({ ...note, form: undefined, declinedIn: undefined, sent: undefined })),
  )
  // Tells which of them the storage has taken.
  read()
}

export function notesOf(record: string) {
  read()
  return all().filter(note => note.record === record)
}

export const remember = (...some: Note[]) => write(some, true)
export const forget = (...some: Note[]) => write(some, false)
