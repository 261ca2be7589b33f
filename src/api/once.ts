// What must not be done twice: something new, money, goods, the start of a machine. Before it is sent, the device notes what
// is sent and what was there. Where no answer came, that tells whether it was done: at once, and before the next try, also
// after the app was started anew or another project was chosen.
import dayjs from 'dayjs'
import { ask, showBusy } from '@/platform/feedback'
import { isLeft } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { dateText } from '@/utils/times'
import { pause } from '@/utils/timing'
import { askedFirst } from './act'
import { ARRIVED, Failure, texts, within } from './failure'
import type { Period } from './home'

export interface Once<Sought> {
  /** Tells apart what is found in different ways: "payment". */
  kind: string
  /** What is done, as the operator is told of it: "王伟充值50元". */
  what: string
  /**
   * That is told with what came of it, also while its form is open: of money, since the next resident may be on the screen
   * before it is read.
   */
  named?: boolean
  /** What it can be found by. It is kept on the device: no secrets, no pictures. */
  sought: Sought
  /**
   * Gives the ids of all that it could be, and of nothing else; of a record that it changes, the status. The `period` begins
   * with the day on which it was sent. A refusal that says that there is none is an empty list.
   */
  find: (sought: Sought, period: Period) => Promise<unknown[]>
  /** It finds the record in a state: one that is so already can't tell whether it was done. */
  state?: boolean
  /** They come page by page, the newest first. */
  paged?: boolean
  /** All that is sent, where it is more than what it can be found by. */
  sent?: unknown
}

interface Note {
  /** Whose, in which project, and what is done to which record, or what is made. */
  record: string
  what: string
  sought: unknown
  sentAt: number
  /** What was there before. None: the operator may not ask, or nothing would tell. */
  ids?: string[]
  /** The operator was told that it has arrived, and sent nothing more. */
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

/** So long after the tap it is looked for, in ms. */
const LOOKS = 10_000
/** So long a question may take, and so often it is looked for while the answer to the change itself hangs. */
const HANGS = 20_000
/** So long after it was sent, nothing arrives any more. */
const LATE = 10 * 60_000
/** So long a note is kept where nobody tries again. */
const KEPT = 30 * 24 * 60 * 60_000

/** All that were noted; nothing in the place of those that are over. In memory, they outlast a full storage. */
const notes = new Map<string, Note | undefined>()
const keyOf = ({ record, sentAt }: Note) => record + sentAt
/** Those that were in the storage. */
const stored = new Set<string>()

/** Another tab of the browser may have noted some since, or have seen what came of others. */
function read() {
  const kept = storage.get<Note[]>('sent')
  if (!kept) return
  const now = new Map(kept.map(note => [keyOf(note), note]))
  // What was dropped there is over. What a full storage never took isn't.
  for (const key of stored) if (!now.has(key)) notes.set(key, undefined)
  for (const [key, note] of now) {
    stored.add(key)
    const known = notes.get(key)
    if (known) Object.assign(known, note)
    else if (!notes.has(key)) notes.set(key, note)
  }
}

function notesOf(record: string) {
  read()
  return [...notes.values()].filter(note => note !== undefined).filter(note => note.record === record)
}

function write(update: () => void) {
  read()
  update()
  const open = [...notes.values()].filter(note => note && Date.now() - note.sentAt < KEPT)
  storage.set(
    'sent',
    open.map(note => ({ ...note, form: undefined, declinedIn: undefined, sent: undefined })),
  )
  read()
}

const put = (...open: Note[]) => write(() => open.forEach(note => notes.set(keyOf(note), note)))
const drop = (...over: Note[]) => write(() => over.forEach(note => notes.set(keyOf(note), undefined)))

/** It is there, and needs no looking for. */
const settle = (note: Note) => (isLeft(note.form) ? put({ ...note, done: true }) : drop(note))

const cancelled = () => new Failure('', 'cancelled')

/** Sends something once; gives its reply, or nothing where it has arrived without one. */
export async function sendOnce<T, Sought>(
  call: () => Promise<T>,
  record: string,
  { kind, what, named, sought, sent = sought, find, state, paged }: Once<Sought>,
  {
    session,
    form,
    isNew,
  }: {
    /** Nothing is sent, or asked, once another project was chosen. */
    session: AbortSignal
    /** Where it was filled in. */
    form?: object
    /** It makes something new; else it is done to the record. */
    isNew?: boolean
  },
): Promise<T | undefined> {
  const text = JSON.stringify(sent)
  const isAlike = (note: Note) => JSON.stringify(note.sought) === JSON.stringify(sought)
  /** It doesn't take the place of the former, as another amount for the same resident may. */
  const isOther = (former: Note) => !isAlike(former) && (isNew || !named)
  record += kind

  /** Nothing, where it is refused an answer. */
  async function idsOf({ sought, sentAt }: Pick<Note, 'sought' | 'sentAt'>, ms = HANGS) {
    if (session.aborted) throw cancelled()
    try {
      // The server's clock may go a little otherwise.
      const start = dateText(sentAt - LATE) + ' 00:00:00'
      const end = dateText(Date.now() + LATE) + ' 23:59:59'
      const ids = await within(ms, find(sought as Sought, { start, end }))
      return ids.map(String)
    } catch (error) {
      if (error instanceof Failure && error.kind === 'refused') return undefined
      throw error
    }
  }

  /** Whether it was done; nothing, where nobody can tell. */
  async function isThere(note: Note, ms?: number) {
    const now = note.ids && (await idsOf(note, ms))
    if (!now) return undefined
    const isKnown = (id: string) => note.ids!.includes(id)
    // Of a page, what stands below the former ones has only moved up.
    return paged ? now.length > 0 && !isKnown(now[0]) : !now.every(isKnown)
  }

  const looking = <R>(look: Promise<R>) => look.finally(showBusy('正在核对…'))

  /**
   * Looks what came of former ones, and asks before a further one. Gives the notes that say nothing any more once this one
   * is there; or nothing: it has arrived itself.
   */
  async function settleFormer() {
    const over = notesOf(record).filter(({ declined, declinedIn, form, done, sentAt }) => {
      return (declined && isLeft(declinedIn) && isLeft(form)) || (done && Date.now() - sentAt > LATE)
    })
    for (const former of notesOf(record)) {
      if (over.includes(former) || (former.done && isOther(former))) continue
      const arrived = former.done || (await askedFirst(looking(isThere(former)), form))
      if (arrived === false) {
        if (isAlike(former) || Date.now() - former.sentAt > LATE) over.push(former)
        continue
      }
      if (arrived && former.form === form && former.sent === text) return void settle(former)
      const next = what === former.what ? '一次' : what
      const again = await ask(
        arrived
          ? `${former.what}已于 ${dayjs(former.sentAt).format('M月D日 HH:mm')} 提交成功。\n确定再提交${next}？`
          : '上次提交可能已完成，确定再次提交？',
      )
      if (session.aborted) throw cancelled()
      if (!again) {
        put({ ...former, declined: arrived, declinedIn: form })
        throw new Failure('', 'cancelled', arrived ? ARRIVED : undefined)
      }
      drop(former)
    }
    return over
  }

  /** After a lost answer: at least once, and until ten seconds after the tap. */
  async function isFound(note: Note) {
    while (!session.aborted) {
      if (await isThere(note, LOOKS).catch(() => false)) return true
      if (Date.now() - note.sentAt >= LOOKS) return false
      await pause(1500)
    }
    throw cancelled()
  }

  const over = await settleFormer()
  if (!over) return

  const sentAt = Date.now()
  const before = await askedFirst(idsOf({ sought, sentAt }), form)
  if (session.aborted) throw cancelled()
  const ids = state && before?.length ? undefined : before
  const note: Note = { record, what, sought, sentAt, ids, form, sent: text }
  drop(...over)
  put(note)

  let hangs = true
  /** On some connections an answer hangs for minutes. */
  async function seeIt(): Promise<undefined> {
    await pause(HANGS)
    if (hangs && !(await isThere(note).catch(() => false))) return seeIt()
  }
  try {
    const reply = await Promise.race([call(), seeIt()])
    settle(note)
    return reply
  } catch (error) {
    if (!(error instanceof Failure) || error.kind === 'cancelled') throw error
    if (error.kind === 'refused') {
      // It took nobody's place.
      drop(note)
      put(...over)
      // The same may have arrived since it was looked for.
      const same = over.find(each => each.form === form && each.sent === text)
      if (same && (await isThere(same).catch(() => false))) return void settle(same)
      throw error
    }
    if (!ids) throw new Failure(texts.lost, 'unanswered')
  } finally {
    hangs = false
  }
  if (!(await looking(isFound(note))))
    throw new Failure('没有收到回复，暂未查到这次提交，可再次提交', 'unanswered')
  settle(note)
}
