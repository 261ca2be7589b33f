import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dice, type Dice } from '../../sandbox/seed'

const device = vi.hoisted(() => ({ kept: new Map<string, string>(), isFull: false, forms: [{}] as object[] }))
vi.mock('@/platform/storage', () => ({
  storage: {
    get: (key: string) => JSON.parse(device.kept.get(key) ?? 'null'),
    set: (key: string, value: unknown) => device.isFull || device.kept.set(key, JSON.stringify(value)),
  },
}))
vi.mock('@/platform/pages', () => ({
  topPage: { value: undefined },
  isOpen: () => true,
  currentForm: () => device.forms[0],
  isFormClosed: (form: object) => !device.forms.includes(form),
}))

/** The titles of all notices on the server, newest first. */
let held: string[]
/** Loses the response to the next notice. The notice itself reaches the server this many seconds later. */
let lostFor: number | undefined
/** The operator switches projects during the next request. The server is done with it when this promise resolves. */
let underWay: Promise<object> | undefined
/** The connection hangs during the next request, and fails only after minutes. */
let hangs: boolean
/** The server rejects the next notice. */
let refuses: boolean
/** How searching for notices fails. Undefined: it works. */
let silent: 'refused' | 'unanswered' | undefined
/** The resident whom the request is about, as for a top-up. Undefined: it creates a notice. */
let of: number | undefined
/** Whether the form was closed before the last request ended. */
let wasLeft: boolean

const load = async () => ({
  ...(await import('./run-call')),
  ...(await import('./failure')),
  ...(await import('@/platform/feedback')),
})
const wait = (seconds: number) => vi.advanceTimersByTimeAsync(1000 * seconds)
const leave = () => void (device.forms = [{}])
async function restart() {
  vi.resetModules()
  leave()
}

/**
 * Sends a notice. Returns the messages that the operator sees. If the app asks for a confirmation, `yes` is the reply.
 */
async function send(title = '停水', yes = false) {
  const { mutate, Failure, feedback } = await load()
  const call = async () => {
    const [late, ended, hung, refused] = [lostFor, underWay, hangs, refuses]
    lostFor = underWay = undefined
    hangs = refuses = false
    if (refused) {
      await new Promise(end => setTimeout(end, 2000))
      throw new Failure('标题有误', 'refused')
    }
    if (late === undefined) held.unshift(title)
    else setTimeout(() => held.unshift(title), 1000 * late)
    if (hung) await new Promise(end => setTimeout(end, 200_000))
    if (ended) throw new Failure('', 'cancelled', undefined, ended)
    if (hung || late !== undefined) throw new Failure('网络错误', 'unanswered')
  }
  const find = async (searchKey: string) => {
    if (silent) throw new Failure('没有连接', silent)
    return held.flatMap((each, at) => (each === searchKey ? [held.length - at] : []))
  }
  const once = { kind: 'notice', what: title, alwaysNamed: !!of, correctable: !!of, searchKey: title, find }
  const run = { ends: false }
  const [form] = device.forms
  void mutate(call, { done: DONE, recordId: of, once }).finally(() => {
    run.ends = true
    wasLeft = device.forms[0] !== form
  })
  const heard: unknown[] = []
  while (!run.ends) {
    await wait(0.5)
    const asked = feedback.messages.shift()
    if (asked) heard.push(asked.text)
    asked?.answer!(yes)
  }
  return [...heard, feedback.toast?.text].join()
}
const lose = (seconds: number) => () => {
  lostFor = seconds
  return send()
}

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date('2027-01-01 08:00:00') })
  device.kept.clear()
  device.isFull = false
  held = ['停水']
  lostFor = silent = underWay = of = undefined
  hangs = refuses = false
  await restart()
})

afterEach(() => void vi.unstubAllEnvs())

const DONE = '新增成功'
const NONE = '没有收到回复，暂未查到这次提交，可再次提交'
const arrived = (next = '一次') => `停水已于 1月1日 08:00 提交成功。\n确定再提交${next}？`
const unknown = (next = '一次') => `停水（1月1日 08:00）可能已完成。\n确定再提交${next}？`

test.each<[string, ([does: () => unknown, heard: string] | (() => unknown))[], string[]]>([
  ['a notice whose response was lost is found on the server', [[lose(0), DONE]], ['停水']],
  [
    'a notice is found on the server while its connection still hangs',
    [
      () => (hangs = true),
      [send, DONE],
      () => expect(Date.now()).toBeLessThan(+new Date('2027-01-01 08:01:00')),
    ],
    ['停水'],
  ],
  [
    'the result names the notice if the operator has opened another form meanwhile',
    [
      () => {
        hangs = true
        setTimeout(() => device.forms.unshift({}), 10_000)
      },
      [send, '停水：' + DONE],
    ],
    ['停水'],
  ],
  ['a notice that reaches the server two seconds late is found', [[lose(2), DONE]], ['停水']],
  [
    "a notice that arrives after the search is found at the next tap, and isn't sent again",
    [[lose(15), NONE], () => wait(10), [send, DONE]],
    ['停水'],
  ],
  [
    'if the notice has arrived, sending a corrected one must be confirmed, until the form closes',
    [
      [lose(15), NONE],
      () => wait(10),
      [() => send('停电'), arrived('停电') + ','],
      [() => send('停电'), arrived('停电') + ','],
      leave,
      [() => send('停电'), DONE],
    ],
    ['停电', '停水'],
  ],
  [
    'if the notice has arrived, its own form reports success, but another form asks before sending it again',
    [
      [lose(15), NONE],
      () => wait(10),
      () => device.forms.unshift({}),
      [send, arrived() + ','],
      () => device.forms.shift(),
      [send, DONE],
    ],
    ['停水'],
  ],
  [
    'after a restart, a notice that has arrived is only sent again if the operator confirms it',
    [
      [lose(15), NONE],
      () => wait(10),
      restart,
      [send, arrived() + ','],
      [() => send('停水', true), `${arrived()},${DONE}`],
      [send, DONE],
    ],
    ['停水', '停水', '停水'],
  ],
  [
    'a late notice is still found after another one was sent',
    [
      [lose(25), NONE],
      leave,
      [() => send('停电'), DONE],
      () => wait(20),
      [() => send('停气'), arrived('停气') + ','],
    ],
    ['停水', '停电'],
  ],
  [
    'a late top-up is still found after another amount for the same resident was sent',
    [
      () => (of = 1),
      [lose(25), '停水：' + NONE],
      [() => send('停电'), '停电：' + DONE],
      () => wait(20),
      [send, '停水：' + DONE],
    ],
    ['停水', '停电'],
  ],
  [
    "a late notice is still found after a rejected one, even if the phone's storage has become full",
    [
      [lose(25), NONE],
      () => (refuses = true),
      () => void setTimeout(() => (device.isFull = true), 1000),
      [send, '标题有误'],
      () => wait(20),
      leave,
      [send, arrived() + ','],
    ],
    ['停水'],
  ],
  [
    'if the second attempt is rejected because the first has just arrived, the app reports success',
    [[lose(12), NONE], () => (refuses = true), [send, DONE]],
    ['停水'],
  ],
  [
    'a late top-up is still found the next day, after one for another resident was sent',
    [
      () => (of = 1),
      [lose(15), '停水：' + NONE],
      () => wait(86_400),
      () => (of = 2),
      [() => send('停电'), '停电：' + DONE],
      () => (of = 1),
      leave,
      [send, arrived() + ','],
    ],
    ['停电', '停水'],
  ],
  [
    'a notice that never reached the server is sent again',
    [
      [lose(1e6), NONE],
      [send, DONE],
      [() => send('停电'), DONE],
    ],
    ['停电', '停水'],
  ],
  [
    'if a notice was saved after its form had closed, the app asks before sending it again within ten minutes',
    [
      () => void setTimeout(leave, 500),
      [lose(2), '停水：' + DONE],
      [() => send('停电'), DONE],
      [() => send('停水', true), `${arrived()},${DONE}`],
      () => void setTimeout(leave, 500),
      [lose(2), '停水：' + DONE],
      () => wait(600),
      [send, DONE],
    ],
    ['停水', '停水', '停水', '停电', '停水'],
  ],
  [
    'if another browser tab has already found the notice, it can be sent again',
    [[lose(15), NONE], () => wait(10), () => device.kept.set('sent', '[]'), leave, [send, DONE]],
    ['停水', '停水'],
  ],
  [
    "a late notice is found even if the phone's storage was full",
    [
      () => device.kept.set('sent', '[]'),
      () => (device.isFull = true),
      [lose(15), NONE],
      () => wait(10),
      leave,
      [send, arrived() + ','],
    ],
    ['停水'],
  ],
  [
    "a notice can't be sent again while its first request is running, even after switching projects",
    [
      async () => {
        underWay = new Promise(end => setTimeout(end, 60_000, {}))
        await send()
        leave()
      },
      [send, '正在处理，请稍候'],
      () => wait(60),
      [send, arrived() + ','],
    ],
    ['停水'],
  ],
  [
    'if the server rejects the search, the app asks before sending a notice again',
    [
      () => (silent = 'refused'),
      [lose(0), '没有收到回复，操作可能已完成，请核对'],
      [() => send('停电'), unknown('停电') + ','],
      leave,
      [send, unknown() + ','],
      [() => send('停水', true), `${unknown()},${DONE}`],
    ],
    ['停水', '停水'],
  ],
  [
    "a notice isn't sent if the app can't load the existing notices first",
    [() => (silent = 'unanswered'), [send, '没有连接，没有提交']],
    [],
  ],
])('%s', async (_, steps, made) => {
  for (const step of steps) {
    if (typeof step === 'function') await step()
    else expect(await step[0]()).toBe(step[1])
  }
  expect(held).toEqual([...made, '停水'])
})

test.each(['{"a":1}', '[null]'])('a notice can be sent if the device has stored %s', async damaged => {
  device.kept.set('sent', damaged)
  expect(await send()).toBe(DONE)
})

/**
 * Simulates an operator who publishes three notices on a bad network, each of them once. They retry, correct the title,
 * close the form, restart the app, and confirm or decline at random, until they know that the notice exists.
 */
async function workBadly(throws: Dice) {
  const oneOf = <T>(...all: T[]) => all[throws(all.length)]
  const heard: string[] = []
  for (const title of ['停电', '停气', '停网']) {
    let text = title
    let [wanted, isOver] = [1, false]
    for (let tries = 0; !isOver; tries++) {
      if (tries < 6) {
        lostFor = oneOf(undefined, 0, 1, 4, 12, 25)
        hangs = oneOf(true, false)
        refuses = oneOf(true, false, false)
        silent = oneOf(undefined, undefined, undefined, 'refused', 'unanswered')
        if (oneOf(true, false)) setTimeout(leave, oneOf(100, 3000, 8000))
      }
      const yes = oneOf(true, false)
      const [form] = device.forms
      const told = await send(text, yes)
      heard.push(`${text} ${told}`)
      const wasAsked = told.includes('？')
      if (wasAsked && yes) wanted++
      isOver = wasAsked || (told.endsWith(DONE) && !wasLeft)
      // Let a delayed request arrive first. If it came after the next tap, the app couldn't prevent a duplicate.
      await wait(30)
      lostFor = silent = undefined
      hangs = refuses = false
      await oneOf<() => unknown>(leave, restart, () => {})()
      // Correct the title only in the same form, or for the same resident. In a new form, it would be another notice.
      if (of || device.forms[0] === form) text = title + oneOf('', '通知')
    }
    const made = held.filter(each => each.startsWith(title)).length
    expect(made, heard.join('\n')).toBeLessThanOrEqual(wanted)
    if (heard.at(-1)!.endsWith(DONE)) expect(made, heard.join('\n')).toBeGreaterThan(0)
  }
}

test('on a bad network, nothing is created twice unless the operator confirms it', async () => {
  for (let seed = 0; seed < 60; seed++) {
    held = []
    of = seed % 2 || undefined
    device.kept.clear()
    await restart()
    await workBadly(dice(String(seed)))
  }
})

test('nothing is sent if the operator switches projects during the search for earlier requests', async () => {
  const { sendOnce } = await import('./once')
  const session = new AbortController()
  const call = vi.fn()
  const find = async () => (session.abort(), [])
  const sent = sendOnce(call, '', { kind: '', what: '', searchKey: {}, find }, session.signal)
  await expect(sent).rejects.toMatchObject({ kind: 'cancelled' })
  expect(call).not.toHaveBeenCalled()
})

test('if the search returns a single page, only a new first row counts as the lost change', async () => {
  const { sendOnce } = await import('./once')
  const { Failure } = await load()
  const pages = [
    [9, 8, 7],
    [8, 7, 6],
    [8, 7, 6],
    [10, 8, 7],
  ]
  const once = { kind: '', what: '', searchKey: {}, findsPage: true, find: async () => pages.shift()! }
  const sent = sendOnce(
    async () => {
      throw new Failure('', 'unanswered')
    },
    '',
    once,
    new AbortController().signal,
  )
  await wait(10)
  await expect(sent).resolves.toBeUndefined()
  expect(pages).toEqual([])
})

test.each([
  ['Europe/Berlin', '01:30'],
  ['UTC', '07:30'],
  ['Asia/Tokyo', '23:30'],
])('in the time zone %s, a payment at %s China time is found after a lost response', async (zone, time) => {
  vi.stubEnv('TZ', zone)
  vi.setSystemTime(`2027-01-02T${time}+08:00`)
  const { sendOnce } = await import('./once')
  const { Failure } = await load()
  const payments: string[] = []
  const pay = async () => {
    payments.push(`2027-01-02 ${time}:00`)
    throw new Failure('', 'unanswered')
  }
  const find = async (_: unknown, { start, end }: { start: string; end: string }) =>
    payments.filter(at => start <= at && at <= end)
  const sent = sendOnce(pay, '', { kind: '', what: '', searchKey: {}, find }, new AbortController().signal)
  const found = expect(sent).resolves.toBeUndefined()
  await wait(15)
  await found
})
