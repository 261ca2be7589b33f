// Sends changes that must not be made twice: creating a record, moving money or goods, starting a machine.
//
// Before the request is sent, a note of it is stored on the device, with the ids of all matching records that exist
// already. If the response is lost, the app searches the server for a new match: right away, and again before the next
// attempt, even if the app was restarted or another project was open in between.
//
// Before each new request, the notes of all earlier ones of the same kind and record are checked: see `check`.
import dayjs from 'dayjs'
import { askOperator, showBusy } from '@/platform/feedback'
import { isFormClosed } from '@/platform/pages'
import { dateText } from '@/utils/times'
import { pause } from '@/utils/timing'
import { Failure, precheck, texts, withTimeout } from './failure'
import type { Period } from './home'
import { ageOf, forget, notesOf, remember, type RequestNote } from './request-notes'

export interface Once<SearchKey> {
  /** The kind of change, e.g. "payment". Only requests of the same kind are compared. */
  kind: string
  /** Describes the change to the operator: "王伟充值50元". */
  what: string
  /**
   * Show `what` before the result even while the form is still open. Meant for money: the next resident may be on the
   * screen before the operator reads the toast. Also changes which earlier requests count: see `isOtherChange`.
   */
  alwaysNamed?: boolean
  /** The search key for `find`. It is stored on the device, so it must not contain secrets or pictures. */
  searchKey: SearchKey
  /**
   * Searches the server. Returns the ids of all records that match the key and no others, or the status of the record
   * if the change is made to an existing one. `period` starts on the day when the request was sent. If the server
   * reports "none found" as an error, return an empty list.
   */
  find: (searchKey: SearchKey, period: Period) => Promise<unknown[]>
  /**
   * `find` tells whether a record is in a certain state, e.g. in use. If it is in that state before the request,
   * finding it afterwards proves nothing.
   */
  findsState?: boolean
  /** `find` returns a single page, newest first. */
  findsPage?: boolean
  /** The complete content of the request, if that is more than `searchKey`. */
  sent?: unknown
}

/** After a lost response, search until this long after `sentAt`. Also the timeout of these searches. In ms. */
const SEARCH_MS = 10_000
/** Timeout of a search, and the pause between searches while the response is still pending. In ms. */
const SEARCH_TIMEOUT = 20_000
/** A request that hasn't reached the server after this time never will. In ms. */
const LATEST_ARRIVAL = 10 * 60_000

/** The change was made, so its note can go. If the form was closed before the result came, keep the note as `done`. */
const settle = (note: RequestNote) =>
  isFormClosed(note.form) ? remember({ ...note, done: true }) : forget(note)

const cancelled = () => new Failure('', 'cancelled')

/**
 * Sends a change unless an earlier attempt has succeeded. Returns the response, or undefined if the change was found on
 * the server instead.
 */
export async function sendOnce<T, SearchKey>(
  call: () => Promise<T>,
  record: string,
  { kind, what, alwaysNamed, searchKey, sent = searchKey, find, findsState, findsPage }: Once<SearchKey>,
  {
    session,
    form,
    isNew,
  }: {
    /** Aborted when the operator switches projects. Nothing is sent or asked after that. */
    session: AbortSignal
    /** The dialog or page from which it is sent. */
    form?: object
    /** The change creates a record, rather than being made to an existing one. */
    isNew?: boolean
  },
): Promise<T | undefined> {
  record += kind
  const text = JSON.stringify(sent)
  const isSameTap = (earlier: RequestNote) => earlier.form === form && earlier.sent === text
  const hasSameKey = (earlier: RequestNote) => JSON.stringify(earlier.sought) === JSON.stringify(searchKey)
  /**
   * Whether an earlier request was for something else. If it moved money (`alwaysNamed`) for the same record, another
   * amount doesn't count as something else: it may be a correction.
   */
  const isOtherChange = (earlier: RequestNote) => !hasSameKey(earlier) && (isNew || !alwaysNamed)

  /** Returns undefined if the server refuses to search. */
  async function idsOf(note: Pick<RequestNote, 'sought' | 'sentAt'>, ms = SEARCH_TIMEOUT) {
    if (session.aborted) throw cancelled()
    try {
      // The clocks of phone and server may differ a little.
      const start = dateText(note.sentAt - LATEST_ARRIVAL) + ' 00:00:00'
      const end = dateText(Date.now() + LATEST_ARRIVAL) + ' 23:59:59'
      const ids = await withTimeout(ms, find(note.sought as SearchKey, { start, end }))
      return ids.map(String)
    } catch (error) {
      if (error instanceof Failure && error.kind === 'refused') return undefined
      throw error
    }
  }

  /**
   * Whether the server has the change. Undefined if the server refuses to search, or if there are no ids to compare
   * with. Throws if it doesn't respond.
   */
  async function isThere(note: RequestNote, ms?: number) {
    const now = note.ids && (await idsOf(note, ms))
    if (!now) return undefined
    const isKnown = (id: string) => note.ids!.includes(id)
    // Deleting a record moves an older one up onto the page, so only the first row can be the new one.
    return findsPage ? now.length > 0 && !isKnown(now[0]) : !now.every(isKnown)
  }

  const looking = <R>(look: Promise<R>) => look.finally(showBusy('正在核对…'))

  /** Asks whether to send another one. Throws if the operator declines. */
  async function confirm(earlier: RequestNote, there?: true) {
    const next = what === earlier.what ? '一次' : what
    const again = await askOperator(
      there
        ? `${earlier.what}已于 ${dayjs(earlier.sentAt).format('M月D日 HH:mm')} 提交成功。\n确定再提交${next}？`
        : '上次提交可能已完成，确定再次提交？',
    )
    if (session.aborted) throw cancelled()
    if (again) return forget(earlier)
    remember({ ...earlier, declined: there, declinedIn: form })
    throw new Failure('', there ? 'alreadyDone' : 'cancelled')
  }

  /**
   * Checks an earlier request.
   * - same: it is this very request, and has succeeded.
   * - over: its note can be dropped.
   * - other: it doesn't matter for this request, or the operator wants to send another one.
   *
   * Throws if the operator doesn't want to send another one, or if the search gets no response.
   */
  async function check(earlier: RequestNote): Promise<'same' | 'over' | 'other'> {
    const isOld = ageOf(earlier) > LATEST_ARRIVAL
    // The operator knows that it has succeeded, and has opened a new form since.
    if (earlier.declined && isFormClosed(earlier.declinedIn) && isFormClosed(earlier.form)) return 'over'
    // The operator may not know that it has succeeded, so this may be a retry. After ten minutes, they mean a new one.
    if (earlier.done && isOld) return 'over'
    if (earlier.done && isOtherChange(earlier)) return 'other'
    const there = earlier.done || (await precheck(looking(isThere(earlier)), form))
    // The earlier request may still arrive within ten minutes, so keep its note. That isn't necessary if the new one
    // has the same search key: the search for it will also find the earlier one.
    if (there === false) return isOld || hasSameKey(earlier) ? 'over' : 'other'
    if (there && isSameTap(earlier)) return 'same'
    await confirm(earlier, there)
    return 'other'
  }

  /** Searches after a lost response: at least once, and until 10 seconds after `sentAt`. */
  async function isFound(note: RequestNote) {
    while (!session.aborted) {
      if (await isThere(note, SEARCH_MS).catch(() => false)) return true
      if (ageOf(note) >= SEARCH_MS) return false
      await pause(1500)
    }
    throw cancelled()
  }

  const over: RequestNote[] = []
  for (const earlier of notesOf(record)) {
    const result = await check(earlier)
    if (result === 'same') return void settle(earlier)
    if (result === 'over') over.push(earlier)
  }

  const sentAt = Date.now()
  const before = await precheck(idsOf({ sought: searchKey, sentAt }), form)
  if (session.aborted) throw cancelled()
  const ids = findsState && before?.length ? undefined : before
  const note: RequestNote = { record, what, sought: searchKey, sentAt, ids, form, sent: text }
  // If the server rejects the request, these notes are restored.
  forget(...over)
  remember(note)

  let hangs = true
  /** On some connections a response is pending for minutes, so search for the change meanwhile. */
  async function searchMeanwhile(): Promise<undefined> {
    await pause(SEARCH_TIMEOUT)
    if (hangs && !(await isThere(note).catch(() => false))) return searchMeanwhile()
  }
  try {
    const reply = await Promise.race([call(), searchMeanwhile()])
    settle(note)
    return reply
  } catch (error) {
    // The note stays, as it does if the change isn't found below. The next attempt will find out what happened.
    if (!(error instanceof Failure) || error.kind === 'cancelled') throw error
    if (error.kind !== 'unanswered') {
      forget(note)
      remember(...over)
      // An identical earlier request may have arrived since it was searched for, and may be the reason for this
      // rejection.
      const same = over.find(isSameTap)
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
