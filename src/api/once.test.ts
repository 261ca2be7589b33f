/*
 * Plays an operator on a bad connection against a simulated server, phone storage and set of open
 * forms, all on fake time. Most tests go through `send`, which runs `mutate`, answers its
 * questions and returns what the operator saw; the last ones call `sendOnce` directly. The
 * variables below steer the next request or search, and `beforeEach` resets them. Modules are
 * loaded dynamically, because a restart of the app is simulated by discarding them while
 * `device.storage` stays.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dice, type Dice } from '../../sandbox/seed'

/**
 * Hoisted, because the mock factories below run before the rest of this module. It also survives
 * `vi.resetModules`, as a phone's storage survives a restart.
 */
const device = vi.hoisted(() => ({
  storage: new Map<string, string>(),
  isFull: false,
  forms: [{}] as object[],
}))
vi.mock('@/platform/storage', () => ({
  storage: {
    // The round trip through JSON returns fresh copies and drops undefined fields. A missing key
    // reads as null.
    get: (key: string) => JSON.parse(device.storage.get(key) ?? 'null'),
    // A full storage keeps its old value and reports nothing.
    set: (key: string, value: unknown) => device.isFull || device.storage.set(key, JSON.stringify(value)),
  },
}))
vi.mock('@/platform/pages', () => ({
  topPage: { value: undefined },
  isOpen: () => true,
  // The first form is the one on top. Putting another before it leaves the older one open, so "not
  // on top" and "closed" can be tested separately.
  currentForm: () => device.forms[0],
  isFormClosed: (form: object) => !device.forms.includes(form),
}))

/** The titles of all notices on the server, newest first. */
let serverNotices: string[]
/** Loses the response to the next notice. The notice itself reaches the server this many seconds later. */
let arrivalDelay: number | undefined
/** The operator switches projects during the next request. The server is done with it when this promise resolves. */
let requestEnd: Promise<object> | undefined
/** The connection hangs during the next request, and fails only after minutes. */
let isHanging: boolean
/** The server rejects the next notice. */
let isRejected: boolean
/** How searching for notices fails. Undefined: it works. */
let searchFailure: 'refused' | 'unanswered' | undefined
/** The resident whom the request is about, as for a top-up. Undefined: it creates a notice. */
let residentId: number | undefined
/** Whether the form was closed before the last request ended. */
let wasFormClosed: boolean

/**
 * Must be called again after each `restart`. Modules kept from before would hold the old notes in
 * memory, and their `Failure` would be another class, which `instanceof` doesn't recognise.
 */
const loadModules = async () => ({
  ...(await import('./run-call')),
  ...(await import('./failure')),
  ...(await import('@/platform/feedback')),
})
const wait = (seconds: number) => vi.advanceTimersByTimeAsync(1000 * seconds)
/**
 * Forms are compared by identity, so a new empty object counts as a new form, and all earlier ones
 * are closed.
 */
const closeForm = () => void (device.forms = [{}])
async function restart() {
  vi.resetModules()
  closeForm()
}

/**
 * Sends a notice. Returns the messages that the operator sees. If the app asks for a confirmation, `isConfirmed` is the
 * reply.
 */
async function send(title = '停水', isConfirmed = false) {
  const { mutate, Failure, feedback } = await loadModules()
  const call = async () => {
    // Takes the settings and resets them at once, so they affect a single request. `searchFailure`
    // and `residentId` stay until a step changes them.
    const [delay, end, hangs, rejects] = [arrivalDelay, requestEnd, isHanging, isRejected]
    arrivalDelay = requestEnd = undefined
    isHanging = isRejected = false
    // The two seconds let an earlier request arrive before this rejection. With a delay of 12
    // seconds, the first attempt searches for the last time at 10.5 seconds, and the second is
    // rejected at about 13, when the notice is there.
    if (rejects) {
      await new Promise(resolve => setTimeout(resolve, 2000))
      throw new Failure('标题有误', 'refused')
    }
    // Undefined means that the notice arrives and the response isn't lost. 0 means that the notice
    // arrives at once, but its response is lost.
    if (delay === undefined) serverNotices.unshift(title)
    else setTimeout(() => serverNotices.unshift(title), 1000 * delay)
    // Far longer than the 20 seconds after which `sendOnce` starts to search while the response is
    // pending, so that search should end the wait.
    if (hangs) await new Promise(resolve => setTimeout(resolve, 200_000))
    if (end) throw new Failure('', 'cancelled', undefined, end)
    if (hangs || delay !== undefined) throw new Failure('网络错误', 'unanswered')
  }
  const find = async (searchKey: string) => {
    if (searchFailure) throw new Failure('没有连接', searchFailure)
    // Counts from the oldest notice, so an id stays the same when newer ones are put in front. In
    // ['停电', '停水'], 停电 has id 2 and 停水 keeps id 1.
    return serverNotices.flatMap((each, at) => (each === searchKey ? [serverNotices.length - at] : []))
  }
  // The title is also the search key, so a corrected title is a request with another key. For a
  // resident, `correctable` makes the app ask about such a request even if the earlier one is
  // noted as done.
  const once = {
    kind: 'notice',
    what: title,
    alwaysNamed: !!residentId,
    correctable: !!residentId,
    searchKey: title,
    find,
  }
  const run = { isOver: false }
  const [form] = device.forms
  // Not awaited, because the loop below has to move the fake clock and answer questions before
  // this can end.
  void mutate(call, { done: DONE, recordId: residentId, once }).finally(() => {
    run.isOver = true
    // Also true if another form was opened on top.
    wasFormClosed = device.forms[0] !== form
  })
  const messages: unknown[] = []
  while (!run.isOver) {
    await wait(0.5)
    const question = feedback.messages.shift()
    if (question) messages.push(question.text)
    question?.answer!(isConfirmed)
  }
  // Without a toast the last entry is undefined, which `join` turns into an empty string. A
  // declined question therefore ends with a comma, and a confirmed one with the toast after it.
  return [...messages, feedback.toast?.text].join()
}
/**
 * Returns a step, so that the delay is set when the step runs and not when the table of tests is
 * built.
 */
const sendAndLoseResponse = (seconds: number) => () => {
  arrivalDelay = seconds
  return send()
}

beforeEach(async () => {
  // Parsed as local time, as the app formats it, so the questions say 08:00 in whatever time zone
  // the tests run.
  vi.useFakeTimers({ now: new Date('2027-01-01 08:00:00') })
  device.storage.clear()
  device.isFull = false
  // An identical notice exists from the start. Finding the title proves nothing then; the app has
  // to compare ids.
  serverNotices = ['停水']
  arrivalDelay = searchFailure = requestEnd = residentId = undefined
  isHanging = isRejected = false
  await restart()
})

afterEach(() => void vi.unstubAllEnvs())

const DONE = '新增成功'
const NOT_FOUND = '没有收到回复，暂未查到这次提交，可再次提交'
const arrivedQuestion = (next = '一次') => `停水已于 1月1日 08:00 提交成功。\n确定再提交${next}？`
const unknownQuestion = (next = '一次') => `停水（1月1日 08:00）可能已完成。\n确定再提交${next}？`

// Each row has a name, the steps and the new notices, newest first. A step is either a plain
// action or a pair of an action and the messages it must return. The 停水 that exists from the start
// isn't listed.
test.each<[string, ([action: () => unknown, message: string] | (() => unknown))[], string[]]>([
  ['a notice whose response was lost is found on the server', [[sendAndLoseResponse(0), DONE]], ['停水']],
  [
    'a notice is found on the server while its connection still hangs',
    [
      () => (isHanging = true),
      [send, DONE],
      () => expect(Date.now()).toBeLessThan(+new Date('2027-01-01 08:01:00')),
    ],
    ['停水'],
  ],
  [
    'the result names the notice if the operator has opened another form meanwhile',
    [
      () => {
        isHanging = true
        // The search during a pending response starts after 20 seconds, so the other form is
        // already on top when the notice is found.
        setTimeout(() => device.forms.unshift({}), 10_000)
      },
      [send, '停水：' + DONE],
    ],
    ['停水'],
  ],
  ['a notice that reaches the server two seconds late is found', [[sendAndLoseResponse(2), DONE]], ['停水']],
  [
    "a notice that arrives after the search is found at the next tap, and isn't sent again",
    [[sendAndLoseResponse(15), NOT_FOUND], () => wait(10), [send, DONE]],
    ['停水'],
  ],
  [
    'if the notice has arrived, sending a corrected one must be confirmed, until the form closes',
    [
      [sendAndLoseResponse(15), NOT_FOUND],
      () => wait(10),
      [() => send('停电'), arrivedQuestion('停电') + ','],
      [() => send('停电'), arrivedQuestion('停电') + ','],
      closeForm,
      [() => send('停电'), DONE],
    ],
    ['停电', '停水'],
  ],
  [
    'if the notice has arrived, its own form reports success, but another form asks before sending it again',
    [
      [sendAndLoseResponse(15), NOT_FOUND],
      () => wait(10),
      () => device.forms.unshift({}),
      [send, arrivedQuestion() + ','],
      () => device.forms.shift(),
      [send, DONE],
    ],
    ['停水'],
  ],
  [
    'after a restart, a notice that has arrived is only sent again if the operator confirms it',
    [
      [sendAndLoseResponse(15), NOT_FOUND],
      () => wait(10),
      restart,
      [send, arrivedQuestion() + ','],
      [() => send('停水', true), `${arrivedQuestion()},${DONE}`],
      [send, DONE],
    ],
    ['停水', '停水', '停水'],
  ],
  [
    'a late notice is still found after another one was sent',
    [
      [sendAndLoseResponse(25), NOT_FOUND],
      closeForm,
      [() => send('停电'), DONE],
      () => wait(20),
      [() => send('停气'), arrivedQuestion('停气') + ','],
    ],
    ['停水', '停电'],
  ],
  [
    'a late top-up is still found after another amount for the same resident was sent',
    [
      () => (residentId = 1),
      [sendAndLoseResponse(25), '停水：' + NOT_FOUND],
      [() => send('停电'), '停电：' + DONE],
      () => wait(20),
      [send, '停水：' + DONE],
    ],
    ['停水', '停电'],
  ],
  [
    "a late notice is still found after a rejected one, even if the phone's storage has become full",
    [
      [sendAndLoseResponse(25), NOT_FOUND],
      () => (isRejected = true),
      () => void setTimeout(() => (device.isFull = true), 1000),
      [send, '标题有误'],
      () => wait(20),
      closeForm,
      [send, arrivedQuestion() + ','],
    ],
    ['停水'],
  ],
  [
    'if the second attempt is rejected because the first has just arrived, the app reports success',
    [[sendAndLoseResponse(12), NOT_FOUND], () => (isRejected = true), [send, DONE]],
    ['停水'],
  ],
  [
    'a late top-up is still found the next day, after one for another resident was sent',
    [
      () => (residentId = 1),
      [sendAndLoseResponse(15), '停水：' + NOT_FOUND],
      () => wait(86_400),
      () => (residentId = 2),
      [() => send('停电'), '停电：' + DONE],
      () => (residentId = 1),
      closeForm,
      [send, arrivedQuestion() + ','],
    ],
    ['停电', '停水'],
  ],
  [
    'a notice that never reached the server is sent again',
    [
      [sendAndLoseResponse(1e6), NOT_FOUND],
      [send, DONE],
      [() => send('停电'), DONE],
    ],
    ['停电', '停水'],
  ],
  [
    'if a notice was saved after its form had closed, the app asks before sending it again within ten minutes',
    [
      () => void setTimeout(closeForm, 500),
      [sendAndLoseResponse(2), '停水：' + DONE],
      [() => send('停电'), DONE],
      [() => send('停水', true), `${arrivedQuestion()},${DONE}`],
      () => void setTimeout(closeForm, 500),
      [sendAndLoseResponse(2), '停水：' + DONE],
      () => wait(600),
      [send, DONE],
    ],
    ['停水', '停水', '停水', '停电', '停水'],
  ],
  [
    'if another browser tab has already found the notice, it can be sent again',
    [
      [sendAndLoseResponse(15), NOT_FOUND],
      () => wait(10),
      () => device.storage.set('sent', '[]'),
      closeForm,
      [send, DONE],
    ],
    ['停水', '停水'],
  ],
  [
    "a late notice is found even if the phone's storage was full",
    [
      () => device.storage.set('sent', '[]'),
      () => (device.isFull = true),
      [sendAndLoseResponse(15), NOT_FOUND],
      () => wait(10),
      closeForm,
      [send, arrivedQuestion() + ','],
    ],
    ['停水'],
  ],
  [
    "a notice can't be sent again while its first request is running, even after switching projects",
    [
      async () => {
        // `send` ends as cancelled while the server is still busy for 60 seconds. The notice
        // itself is on the server at once, so after that time the app finds it and asks, as its
        // form was closed.
        requestEnd = new Promise(end => setTimeout(end, 60_000, {}))
        await send()
        closeForm()
      },
      [send, '正在处理，请稍候'],
      () => wait(60),
      [send, arrivedQuestion() + ','],
    ],
    ['停水'],
  ],
  [
    'if the server rejects the search, the app asks before sending a notice again',
    [
      () => (searchFailure = 'refused'),
      [sendAndLoseResponse(0), '没有收到回复，操作可能已完成，请核对'],
      [() => send('停电'), unknownQuestion('停电') + ','],
      closeForm,
      [send, unknownQuestion() + ','],
      [() => send('停水', true), `${unknownQuestion()},${DONE}`],
    ],
    ['停水', '停水'],
  ],
  [
    "a notice isn't sent if the app can't load the existing notices first",
    [() => (searchFailure = 'unanswered'), [send, '没有连接，没有提交']],
    [],
  ],
])('%s', async (_, steps, newNotices) => {
  for (const step of steps) {
    if (typeof step === 'function') await step()
    else expect(await step[0]()).toBe(step[1])
  }
  // Compares the whole list, so a duplicate fails as well as a missing notice.
  expect(serverNotices).toEqual([...newNotices, '停水'])
})

// Both are valid JSON of the wrong shape: an object instead of a list, and a list whose entry
// isn't a note.
test.each(['{"a":1}', '[null]'])('a notice can be sent if the device has stored %s', async damaged => {
  device.storage.set('sent', damaged)
  expect(await send()).toBe(DONE)
})

/**
 * Simulates an operator who publishes three notices on a bad network, each of them once. They retry, correct the title,
 * close the form, restart the app, and confirm or decline at random, until they know that the notice exists.
 */
async function workOnBadNetwork(random: Dice) {
  // Listing a value repeatedly gives it more of the indexes: in three of five places,
  // `searchFailure` is undefined and the search works.
  const pick = <T>(...all: T[]) => all[random(all.length)]
  const log: string[] = []
  for (const title of ['停电', '停气', '停网']) {
    let text = title
    let [maxNotices, isOver] = [1, false]
    for (let tries = 0; !isOver; tries++) {
      // After six tries, nothing goes wrong any more, because the settings were reset at the end
      // of the previous round. This lets the loop come to an end.
      if (tries < 6) {
        // 1 and 4 seconds fall within the ten-second search after a lost response. 12 and 25 fall
        // after it, but within the 30 seconds that are waited below.
        arrivalDelay = pick(undefined, 0, 1, 4, 12, 25)
        isHanging = pick(true, false)
        isRejected = pick(true, false, false)
        searchFailure = pick(undefined, undefined, undefined, 'refused', 'unanswered')
        if (pick(true, false)) setTimeout(closeForm, pick(100, 3000, 8000))
      }
      const isConfirmed = pick(true, false)
      const [form] = device.forms
      const messages = await send(text, isConfirmed)
      log.push(`${text} ${messages}`)
      const hasQuestion = messages.includes('？')
      if (hasQuestion && isConfirmed) maxNotices++
      // A question tells the operator of the earlier attempt, so they stop, whatever they reply. A
      // success message doesn't count if the form was closed, because they may have missed it and
      // try again.
      isOver = hasQuestion || (messages.endsWith(DONE) && !wasFormClosed)
      // Let a delayed request arrive first. If it came after the next tap, the app couldn't prevent a duplicate.
      await wait(30)
      arrivalDelay = searchFailure = undefined
      isHanging = isRejected = false
      await pick<() => unknown>(closeForm, restart, () => {})()
      // Correct the title only in the same form, or for the same resident. In a new form, it would be another notice.
      if (residentId || device.forms[0] === form) text = title + pick('', '通知')
    }
    // Matches the beginning, so that a corrected title such as 停电通知 counts as the same notice.
    const count = serverNotices.filter(each => each.startsWith(title)).length
    expect(count, log.join('\n')).toBeLessThanOrEqual(maxNotices)
    // After a declined question the notice may be missing, because the app may have asked without
    // knowing. Only a final success message promises that it exists.
    if (log.at(-1)!.endsWith(DONE)) expect(count, log.join('\n')).toBeGreaterThan(0)
  }
}

test('on a bad network, nothing is created twice unless the operator confirms it', async () => {
  for (let seed = 0; seed < 60; seed++) {
    serverNotices = []
    // Even seeds create notices, and odd ones make changes for resident 1, where the title may be
    // corrected even in a new form.
    residentId = seed % 2 || undefined
    device.storage.clear()
    // Clearing the storage isn't enough, because the notes are also kept in memory.
    await restart()
    await workOnBadNetwork(dice(String(seed)))
  }
})

test('nothing is sent if the operator switches projects during the search for earlier requests', async () => {
  const { sendOnce } = await import('./once')
  const session = new AbortController()
  const call = vi.fn()
  // Aborts during the search for existing records, the last step before sending. The search itself
  // succeeds, so it must be the check after it that stops the request.
  const find = async () => (session.abort(), [])
  const result = sendOnce(call, '', { kind: '', what: '', searchKey: {}, find }, session.signal)
  await expect(result).rejects.toMatchObject({ kind: 'cancelled' })
  expect(call).not.toHaveBeenCalled()
})

test('if the search returns a single page, only a new first row counts as the lost change', async () => {
  const { sendOnce } = await import('./once')
  const { Failure } = await loadModules()
  // The first page is read before the request, the others after the lost response. In [8, 7, 6], 6
  // is unknown but has merely moved up after 9 was deleted, and the first row, 8, is known. In
  // [10, 8, 7], the first row is new, so the change is found.
  const pages = [
    [9, 8, 7],
    [8, 7, 6],
    [8, 7, 6],
    [10, 8, 7],
  ]
  const once = { kind: '', what: '', searchKey: {}, findsPage: true, find: async () => pages.shift()! }
  const result = sendOnce(
    async () => {
      throw new Failure('', 'unanswered')
    },
    '',
    once,
    new AbortController().signal,
  )
  await wait(10)
  await expect(result).resolves.toBeUndefined()
  // All pages were used, so neither of the middle ones was taken for a success.
  expect(pages).toEqual([])
})

// In each case the local date differs from the one in China, 2 January: it is 18:30 on the 1st in
// Berlin, 23:30 on the 1st in UTC, and 00:30 on the 3rd in Tokyo. A search period made of local
// dates would miss the payment.
test.each([
  ['Europe/Berlin', '01:30'],
  ['UTC', '07:30'],
  ['Asia/Tokyo', '23:30'],
])('in the time zone %s, a payment at %s China time is found after a lost response', async (zone, time) => {
  vi.stubEnv('TZ', zone)
  // The offset fixes the instant, whatever time zone was just set.
  vi.setSystemTime(`2027-01-02T${time}+08:00`)
  const { sendOnce } = await import('./once')
  const { Failure } = await loadModules()
  const payments: string[] = []
  const pay = async () => {
    payments.push(`2027-01-02 ${time}:00`)
    throw new Failure('', 'unanswered')
  }
  // Times of this fixed format sort as text, so comparing strings is enough.
  const find = async (_: unknown, { start, end }: { start: string; end: string }) =>
    payments.filter(at => start <= at && at <= end)
  const result = sendOnce(pay, '', { kind: '', what: '', searchKey: {}, find }, new AbortController().signal)
  // Attached before the clock moves, so that a rejection during the wait is handled and fails this
  // test in the usual way.
  const expectation = expect(result).resolves.toBeUndefined()
  await wait(15)
  await expectation
})
