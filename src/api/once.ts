// What must not be done twice: something new, money, goods, the start of a machine. Before it is sent, the device notes what
// is sent and what was there. Where no answer came, that tells whether it is there: at once, and before the next try, also
// after the app was started anew or another project was chosen. By then, each former one that is noted of the same kind
// and record comes to this:
//
//   A former one                                                        Then
//   is there, but a further one was `declined`, and its forms are left  is forgotten
//   was `done` after its form was left, and sent over 10 minutes ago    is forgotten
//   was `done` after its form was left, and this is another wish        stays noted
//   may be there, but nobody answers                                    nothing is sent, and it says so
//   isn't there, and is sought like this one                            is forgotten: whoever seeks this one finds either
//   isn't there, and was sent over 10 minutes ago                       is forgotten: it won't arrive any more
//   isn't there, otherwise                                              stays noted: it may still arrive
//   is there, and this is the same tap: same form, same text            was this one: nothing is sent, and all is well
//   is there, otherwise                                                 the operator is asked whether to send a further one
//   may be there, but nobody may tell                                   the operator is asked whether to send a further one
//
// It is forgotten once this one is noted, and remembered again where this one is refused.
import dayjs from 'dayjs'
import { ask, showBusy } from '@/platform/feedback'
import { isLeft } from '@/platform/pages'
import { dateText } from '@/utils/times'
import { pause } from '@/utils/timing'
import { askedFirst } from './act'
import { ARRIVED, Failure, texts, within } from './failure'
import type { Period } from './home'
import { ageOf, forget, notesOf, remember, type Note } from './notes'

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

/** So long after the tap it is looked for, in ms. */
const LOOKS = 10_000
/** So long a question may take, and so often it is looked for while the answer to the change itself hangs. */
const HANGS = 20_000
/** So long after it was sent, nothing arrives any more. */
const LATE = 10 * 60_000

/** It is there, and needs no looking for. */
const settle = (note: Note) => (isLeft(note.form) ? remember({ ...note, done: true }) : forget(note))

const cancelled = () => new Failure('', 'cancelled')

/** Sends something once; gives its reply, or nothing where it is there without one. */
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
  record += kind
  const text = JSON.stringify(sent)
  const isSameTap = (former: Note) => former.form === form && former.sent === text
  const isSoughtAlike = (former: Note) => JSON.stringify(former.sought) === JSON.stringify(sought)
  /** Another amount for the same resident isn't: it may take the place of the former. */
  const isOtherWish = (former: Note) => !isSoughtAlike(former) && (isNew || !named)

  /** Nothing, where it is refused an answer. */
  async function idsOf(note: Pick<Note, 'sought' | 'sentAt'>, ms = HANGS) {
    if (session.aborted) throw cancelled()
    try {
      // The server's clock may go a little otherwise.
      const start = dateText(note.sentAt - LATE) + ' 00:00:00'
      const end = dateText(Date.now() + LATE) + ' 23:59:59'
      const ids = await within(ms, find(note.sought as Sought, { start, end }))
      return ids.map(String)
    } catch (error) {
      if (error instanceof Failure && error.kind === 'refused') return undefined
      throw error
    }
  }

  /** Nothing, where nobody may tell. */
  async function isThere(note: Note, ms?: number) {
    const now = note.ids && (await idsOf(note, ms))
    if (!now) return undefined
    const isKnown = (id: string) => note.ids!.includes(id)
    // Of a page, what stands below the former ones has only moved up.
    return paged ? now.length > 0 && !isKnown(now[0]) : !now.every(isKnown)
  }

  const looking = <R>(look: Promise<R>) => look.finally(showBusy('正在核对…'))

  /** Goes on where the operator wants a further one. */
  async function confirm(former: Note, there?: true) {
    const next = what === former.what ? '一次' : what
    const again = await ask(
      there
        ? `${former.what}已于 ${dayjs(former.sentAt).format('M月D日 HH:mm')} 提交成功。\n确定再提交${next}？`
        : '上次提交可能已完成，确定再次提交？',
    )
    if (session.aborted) throw cancelled()
    if (again) return forget(former)
    remember({ ...former, declined: there, declinedIn: form })
    throw new Failure('', 'cancelled', there ? ARRIVED : undefined)
  }

  /** The table above, row by row. Gives those to forget; or nothing, where this one is there already. */
  async function checkFormer() {
    const formers = notesOf(record)
    const forgotten = formers.filter(
      former =>
        (former.declined && isLeft(former.declinedIn) && isLeft(former.form)) ||
        (former.done && ageOf(former) > LATE),
    )
    for (const former of formers) {
      if (forgotten.includes(former) || (former.done && isOtherWish(former))) continue
      const there = former.done || (await askedFirst(looking(isThere(former)), form))
      if (there === false) {
        if (isSoughtAlike(former) || ageOf(former) > LATE) forgotten.push(former)
        continue
      }
      if (there && isSameTap(former)) return void settle(former)
      await confirm(former, there)
    }
    return forgotten
  }

  /** After a lost answer: at least once, and until ten seconds after the tap. */
  async function isFound(note: Note) {
    while (!session.aborted) {
      if (await isThere(note, LOOKS).catch(() => false)) return true
      if (ageOf(note) >= LOOKS) return false
      await pause(1500)
    }
    throw cancelled()
  }

  const forgotten = await checkFormer()
  if (!forgotten) return

  const sentAt = Date.now()
  const before = await askedFirst(idsOf({ sought, sentAt }), form)
  if (session.aborted) throw cancelled()
  const ids = state && before?.length ? undefined : before
  const note: Note = { record, what, sought, sentAt, ids, form, sent: text }
  forget(...forgotten)
  remember(note)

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
    // It stays noted, as does whatever isn't found: the next try tells what came of it.
    if (!(error instanceof Failure) || error.kind === 'cancelled') throw error
    if (error.kind === 'refused') {
      forget(note)
      remember(...forgotten)
      // The same may have arrived since it was looked for.
      const same = forgotten.find(isSameTap)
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
