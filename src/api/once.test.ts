import { beforeEach, expect, test, vi } from 'vitest'

const device = vi.hoisted(() => ({ kept: new Map<string, string>(), forms: [{}] as object[] }))
vi.mock('@/platform/storage', () => ({
  storage: {
    get: (key: string) => JSON.parse(device.kept.get(key) ?? 'null'),
    set: (key: string, value: unknown) => device.kept.set(key, JSON.stringify(value)),
  },
}))
vi.mock('@/platform/pages', () => ({
  topPage: { value: undefined },
  isOpen: () => true,
  formNow: () => device.forms[0],
  isLeft: (form: object) => !device.forms.includes(form),
}))

/** The titles of all notices that the server holds, the newest first. */
let held: string[]
/** What becomes of the next one: its reply is lost, and it arrives so many seconds later. */
let lostFor: number | undefined
/** The next one is under way when another project is chosen; this ends it. */
let underWay: Promise<object> | undefined
/** The answer to the next one never comes. */
let hangs: boolean
/** Why the server answers no question. */
let silent: 'refused' | 'unanswered' | undefined

const load = async () => ({
  ...(await import('./act')),
  ...(await import('./failure')),
  ...(await import('@/platform/feedback')),
})
const wait = (seconds: number) => vi.advanceTimersByTimeAsync(1000 * seconds)
const leave = () => void (device.forms = [{}])
async function restart() {
  vi.resetModules()
  leave()
}

/** Sends a notice, and gives what the operator heard. Where they are asked, they say `yes` or no. */
async function send(title = '停水', yes = false) {
  const { act, Failure, feedback } = await load()
  const call = async () => {
    const [late, ended, hung] = [lostFor, underWay, hangs]
    lostFor = underWay = undefined
    hangs = false
    if (late === undefined) held.unshift(title)
    else setTimeout(() => held.unshift(title), 1000 * late)
    if (hung) return new Promise<void>(() => {})
    if (ended) throw new Failure('', 'cancelled', undefined, ended)
    if (late !== undefined) throw new Failure('网络错误', 'unanswered')
  }
  const find = async (sought: string) => {
    if (silent) throw new Failure('没有连接', silent)
    return held.flatMap((each, at) => (each === sought ? [held.length - at] : []))
  }
  const once = { kind: 'notice', what: title, sought: title, find }
  const run = { ends: false }
  void act(call, { done: DONE, once }).finally(() => (run.ends = true))
  const heard: unknown[] = []
  while (!run.ends) {
    await wait(0.5)
    const asked = feedback.said.shift()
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
  held = ['停水']
  lostFor = silent = underWay = undefined
  hangs = false
  await restart()
})

const DONE = '新增成功'
const NONE = '没有收到回复，暂未查到这次提交，可再次提交'
const arrived = (next = '一次') => `停水已于 1月1日 08:00 提交成功。\n确定再提交${next}？`
const UNKNOWN = '上次提交可能已完成，确定再次提交？'

test.each<[string, ([does: () => unknown, heard: string] | (() => unknown))[], string[]]>([
  ['is found at once', [[lose(0), DONE]], ['停水']],
  ['is found while its connection hangs', [() => (hangs = true), [send, DONE]], ['停水']],
  [
    'is named to whoever has opened another form above it',
    [
      () => {
        hangs = true
        setTimeout(() => device.forms.unshift({}), 10_000)
      },
      [send, '停水：' + DONE],
    ],
    ['停水'],
  ],
  ['is found two seconds later', [[lose(2), DONE]], ['停水']],
  ['is found by the same tap once more', [[lose(15), NONE], () => wait(10), [send, DONE]], ['停水']],
  [
    'is named where the text was corrected since, until the form is left',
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
    'is named after the app was started anew; a further one is sent if the operator wants it',
    [
      [lose(15), NONE],
      () => wait(10),
      restart,
      [() => send('停水', true), `${arrived()},${DONE}`],
      [send, DONE],
    ],
    ['停水', '停水', '停水'],
  ],
  [
    'is found though another one was sent since',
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
    'never came, and is sent again',
    [
      [lose(1e6), NONE],
      [send, DONE],
      [() => send('停电'), DONE],
    ],
    ['停电', '停水'],
  ],
  [
    'was under way when another project was chosen',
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
    'can’t be looked for',
    [
      () => (silent = 'refused'),
      [lose(0), '没有收到回复，操作可能已完成，请核对'],
      [send, UNKNOWN + ','],
      [() => send('停水', true), `${UNKNOWN},${DONE}`],
    ],
    ['停水', '停水'],
  ],
  [
    'isn’t sent while nobody could look for it',
    [() => (silent = 'unanswered'), [send, '没有连接，没有提交']],
    [],
  ],
])('what got no answer %s', async (_, steps, made) => {
  for (const step of steps) {
    if (typeof step === 'function') await step()
    else expect(await step[0]()).toBe(step[1])
  }
  expect(held).toEqual([...made, '停水'])
})

test('of a page, only what stands above the former ones is new', async () => {
  const { sendOnce } = await import('./once')
  const { Failure } = await load()
  const pages = [
    [9, 8, 7],
    [8, 7, 6],
    [8, 7, 6],
    [10, 8, 7],
  ]
  const once = { kind: '', what: '', sought: {}, paged: true, find: async () => pages.shift()! }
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
