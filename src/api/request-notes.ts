// Notes about requests that must not be sent twice; see once.ts. A note is stored before its request is sent and
// deleted when the result is known. Notes survive a restart of the app, and all browser tabs share them.
import { storage } from '@/platform/storage'
import { toList } from '@/utils/values'

/** Notes are stored on phones, so the names of the stored fields must not change. */
export interface RequestNote {
  /** Identifies the operator, the project, the kind of change, and the record being changed if it isn't a new one. */
  record: string
  what: string
  /** The `searchKey`. */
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
const MAX_AGE = 30 * 24 * 60 * 60_000

/**
 * All notes by their keys. They are also kept in memory, because the storage may be full. Then it lacks the `unstored`
 * notes, and still contains the `deleted` ones.
 */
const notes = new Map<string, { note: RequestNote; status: 'unstored' | 'stored' | 'deleted' }>()

const keyOf = ({ record, sentAt }: RequestNote) => record + sentAt
const allNotes = () => [...notes.values()].flatMap(({ note, status }) => (status === 'deleted' ? [] : note))
export const ageOf = ({ sentAt }: RequestNote) => Date.now() - sentAt

/** Compares the notes with the storage, because other browser tabs add and delete some, too. */
function read() {
  const storedNotes = storage.get('sent')
  if (!storedNotes) return
  const stored = new Map(toList<RequestNote>(storedNotes).map(note => [keyOf(note), note]))
  for (const [key, entry] of notes) {
    const note = stored.get(key)
    stored.delete(key)
    // Another tab has deleted it, or the storage has accepted that it was deleted here.
    if (!note && entry.status !== 'unstored') notes.delete(key)
    if (note && entry.status !== 'deleted') {
      Object.assign(entry.note, note)
      entry.status = 'stored'
    }
  }
  for (const [key, note] of stored) notes.set(key, { note, status: 'stored' })
}

function write(changedNotes: RequestNote[], status: 'unstored' | 'deleted') {
  read()
  for (const note of changedNotes) notes.set(keyOf(note), { note, status })
  const recent = allNotes().filter(note => ageOf(note) < MAX_AGE)
  storage.set(
    'sent',
    recent.map(note => ({ ...note, form: undefined, declinedIn: undefined, sent: undefined })),
  )
  // Find out what the storage has accepted.
  read()
}

export function notesOf(record: string) {
  read()
  return allNotes().filter(note => note.record === record)
}

export const remember = (...newNotes: RequestNote[]) => write(newNotes, 'unstored')
export const forget = (...deletedNotes: RequestNote[]) => write(deletedNotes, 'deleted')
