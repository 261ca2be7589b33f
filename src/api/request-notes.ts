// Notes about requests that must not be sent twice; see once.ts. A note is stored before its request is sent and
// deleted when the result is known. Notes survive a restart of the app, and all browser tabs share them.
import { storage } from '@/platform/storage'

export interface RequestNote {
  /** Identifies the operator, the project, the kind of change, and the record being changed if it isn't a new one. */
  record: string
  what: string
  /** The `searchKey`. The name of this field is stored on phones, so it must not change. */
  sought: unknown
  sentAt: number
  /**
   * What the search found before the request was sent. Undefined if the server refused to search, or if a search can't
   * prove anything.
   */
  ids?: string[]
  /** The operator was told that this request had succeeded, and didn't want to send another one. */
  declined?: boolean
  /** The request succeeded after its form was closed. The operator may think that it was cancelled, and try again. */
  done?: boolean
  // The following are not stored.
  /** The dialog or page from which it was sent. */
  form?: object
  /** The dialog or page that was open when they declined. */
  declinedIn?: object
  sent?: string
}

/** How long a note is kept if the operator doesn't try again. In ms. */
const KEPT = 30 * 24 * 60 * 60_000

/** All notes by their keys; undefined if deleted. They are also kept in memory, in case the storage is full. */
const notes = new Map<string, RequestNote | undefined>()
/** Keys of the notes that are known to be in the storage. */
const stored = new Set<string>()

const keyOf = ({ record, sentAt }: RequestNote) => record + sentAt
const all = () => [...notes.values()].filter(note => note !== undefined)
export const ageOf = ({ sentAt }: RequestNote) => Date.now() - sentAt

/** Merges the stored notes into those in memory: other browser tabs add and delete some, too. */
function read() {
  const kept = storage.get<RequestNote[]>('sent')
  if (!kept) return
  const now = new Map(kept.map(note => [keyOf(note), note]))
  // If a note was in the storage and is gone, another tab has deleted it. That tab may restore it later, so don't mark
  // it as deleted here. Notes that didn't fit into the storage are not in `stored`, and stay.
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

function write(some: RequestNote[], areOpen: boolean) {
  read()
  for (const note of some) notes.set(keyOf(note), areOpen ? note : undefined)
  const open = all().filter(note => ageOf(note) < KEPT)
  storage.set(
    'sent',
    open.map(note => ({ ...note, form: undefined, declinedIn: undefined, sent: undefined })),
  )
  // Find out which notes the storage has accepted.
  read()
}

export function notesOf(record: string) {
  read()
  return all().filter(note => note.record === record)
}

export const remember = (...some: RequestNote[]) => write(some, true)
export const forget = (...some: RequestNote[]) => write(some, false)
