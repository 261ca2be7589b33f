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
import { chinaDate } from '@/utils/china-date'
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
   * The toast with the result always begins with `what`, not only if the form was closed. For money: the next resident
   * may be on the screen before the operator reads it.
   */
  alwaysNamed?: boolean
  /**
   * A payment with another amount may be a correction of the previous one, if that has only succeeded after its form was
   * closed. With this option, the app asks before it sends such a request: one for the same record with another
   * `searchKey`.
   */
  correctable?: boolean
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
  /**
   * For changes that are only possible once, such as refunding an order: the message if `find` finds it before the
   * request, because a colleague was faster. Nothing is sent then.
   */
  alreadyDone?: string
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

/** Searches the server for changes whose result is unknown. */
function createSearch<SearchKey>({ find, findsPage }: Once<SearchKey>, session: AbortSignal) {
  /** Returns the ids that `find` returns now. Undefined if the server refuses to search. */
  async function idsOf({ sought, sentAt }: Pick<RequestNote, 'sought' | 'sentAt'>, ms = SEARCH_TIMEOUT) {
    if (session.aborted) throw cancelled()
    try {
      // The clocks of phone and server may differ a little.
      const start = chinaDate(sentAt - LATEST_ARRIVAL) + ' 00:00:00'
      const end = chinaDate(Date.now() + LATEST_ARRIVAL) + ' 23:59:59'
      const ids = await withTimeout(ms, find(sought as SearchKey, { start, end }))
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
  async function isOnServer(note: RequestNote, ms?: number) {
    const idsNow = note.ids && (await idsOf(note, ms))
    if (!idsNow) return undefined
    const isKnown = (id: string) => note.ids!.includes(id)
    // Deleting a record moves an older one up onto the page, so only the first row can be the new one.
    return findsPage ? idsNow.length > 0 && !isKnown(idsNow[0]) : !idsNow.every(isKnown)
  }

  /** Searches after a lost response: at least once, and until 10 seconds after `sentAt`. */
  async function isFound(note: RequestNote) {
    while (!session.aborted) {
      if (await isOnServer(note, SEARCH_MS).catch(() => false)) return true
      if (ageOf(note) >= SEARCH_MS) return false
      await pause(1500)
    }
    throw cancelled()
  }

  return { idsOf, isOnServer, isFound }
}

const showSearching = <R>(search: Promise<R>) => search.finally(showBusy('正在核对…'))

/**
 * Sends a change unless an earlier attempt has succeeded. Returns the response, or undefined if the change was found on
 * the server instead.
 *
 * The `session` is aborted when the operator switches projects. Nothing is sent or asked after that. `form` is the
 * dialog or page from which the change is sent.
 */
export async function sendOnce<T, SearchKey>(
  call: () => Promise<T>,
  record: string,
  once: Once<SearchKey>,
  session: AbortSignal,
  form?: object,
): Promise<T | undefined> {
  const { kind, what, correctable, searchKey, sent = searchKey, findsState, alreadyDone } = once
  const { idsOf, isOnServer, isFound } = createSearch(once, session)
  record += kind
  const text = JSON.stringify(sent)
  const isSameTap = (earlier: RequestNote) => earlier.form === form && earlier.sent === text
  const hasSameKey = (earlier: RequestNote) => JSON.stringify(earlier.sought) === JSON.stringify(searchKey)

  /** Asks whether to send another one. Throws if the operator declines. */
  async function confirm(earlier: RequestNote, hasSucceeded?: true) {
    // In the operator's own time zone, because they remember when they tapped.
    const time = dayjs(earlier.sentAt).format('M月D日 HH:mm')
    const result = hasSucceeded ? `已于 ${time} 提交成功` : `（${time}）可能已完成`
    const next = what === earlier.what ? '一次' : what
    const isConfirmed = await askOperator(`${earlier.what}${result}。\n确定再提交${next}？`)
    if (session.aborted) throw cancelled()
    if (isConfirmed) return forget(earlier)
    remember({ ...earlier, declined: hasSucceeded, declinedIn: form })
    throw new Failure('', hasSucceeded ? 'alreadyDone' : 'cancelled')
  }

  /**
   * Checks an earlier request.
   * - succeeded: it was the same as this one, and has succeeded.
   * - drop: its note isn't needed any more.
   * - keep: it doesn't matter for this request, or the operator wants to send another one.
   *
   * Throws if the operator doesn't want to send another one, or if the search gets no response.
   */
  async function check(earlier: RequestNote): Promise<'succeeded' | 'drop' | 'keep'> {
    const isOld = ageOf(earlier) > LATEST_ARRIVAL
    // The operator knows that it has succeeded, and has opened a new form since.
    if (earlier.declined && isFormClosed(earlier.declinedIn) && isFormClosed(earlier.form)) return 'drop'
    // The operator may not know that it has succeeded, so this may be a retry. After ten minutes, they mean a new one.
    if (earlier.done && isOld) return 'drop'
    if (earlier.done && !hasSameKey(earlier) && !correctable) return 'keep'
    const hasSucceeded = earlier.done || (await precheck(showSearching(isOnServer(earlier)), form))
    // The earlier request may still arrive within ten minutes, so keep its note. That isn't necessary if the new one
    // has the same search key: the search for it will also find the earlier one.
    if (hasSucceeded === false) return isOld || hasSameKey(earlier) ? 'drop' : 'keep'
    if (hasSucceeded && isSameTap(earlier)) return 'succeeded'
    if (hasSucceeded && alreadyDone) throw new Failure(alreadyDone, 'alreadyDone')
    await confirm(earlier, hasSucceeded)
    return 'keep'
  }

  const dropped: RequestNote[] = []
  for (const earlier of notesOf(record)) {
    const result = await check(earlier)
    if (result === 'succeeded') return void settle(earlier)
    if (result === 'drop') dropped.push(earlier)
  }

  const sentAt = Date.now()
  const idsBefore = await precheck(idsOf({ sought: searchKey, sentAt }), form)
  if (session.aborted) throw cancelled()
  const ids = findsState && idsBefore?.length ? undefined : idsBefore
  const note: RequestNote = { record, what, sought: searchKey, sentAt, ids, form, sent: text }
  // If the server rejects the request, these notes are restored.
  forget(...dropped)
  remember(note)

  let isPending = true
  /** On some connections a response is pending for minutes, so search for the change meanwhile. */
  async function searchMeanwhile(): Promise<undefined> {
    await pause(SEARCH_TIMEOUT)
    if (isPending && !(await isOnServer(note).catch(() => false))) return searchMeanwhile()
  }
  try {
    // If that was an earlier request of the operator, it is recognised below.
    if (alreadyDone && idsBefore?.length) throw new Failure(alreadyDone, 'alreadyDone')
    const reply = await Promise.race([call(), searchMeanwhile()])
    settle(note)
    return reply
  } catch (error) {
    // The note stays, as it does if the change isn't found below. The next attempt will find out what happened.
    if (!(error instanceof Failure) || error.kind === 'cancelled') throw error
    if (error.kind !== 'unanswered') {
      forget(note)
      remember(...dropped)
      // An identical earlier request may have arrived since it was searched for, and may be the reason for this
      // rejection.
      const identicalRequest = dropped.find(isSameTap)
      if (identicalRequest && (await isOnServer(identicalRequest).catch(() => false)))
        return void settle(identicalRequest)
      throw error
    }
    if (!ids) throw new Failure(texts.lost, 'unanswered')
  } finally {
    isPending = false
  }
  if (!(await showSearching(isFound(note))))
    throw new Failure('没有收到回复，暂未查到这次提交，可再次提交', 'unanswered')
  settle(note)
}
