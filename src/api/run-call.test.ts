/*
 * Tests what the operator sees, and what reloads, while `load` and `mutate` run. Pages and fault
 * reports are mocked, but toasts, events and locks are real, so the tests read `feedback.toast`
 * and listen for "changed" events. Some calls never settle and `beforeEach` releases no locks, so
 * each test needs its own records, topics or texts.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { on } from '@/platform/events'
import { feedback } from '@/platform/feedback'
import { currentForm, isOpen, topPage } from '@/platform/pages'
import { Failure } from './failure'
import { reportFault } from './log'
import { load, mutate } from './run-call'

vi.mock('@/platform/pages', () => ({
  topPage: { value: { address: '/one' } },
  isOpen: vi.fn(() => true),
  currentForm: vi.fn(),
  isFormClosed: () => false,
}))

vi.mock('./log', () => ({ reportFault: vi.fn() }))

const toastText = () => feedback.toast?.text
const loseResponse = async () => {
  throw new Failure('请求失败', 'unanswered')
}
beforeEach(() => {
  vi.useFakeTimers()
  topPage.value!.address = '/one'
  feedback.toast = null
})

test('a second tap during a change is rejected with a toast, even if the page was closed and reopened', async () => {
  const reboot = vi.fn(() => new Promise(() => {}))
  const tap = (recordId?: number) => mutate(reboot, { busy: '正在重启...', recordId })
  void tap()
  // A new page object with the same address stands for the reopened page. The lock is named after
  // the address and texts, so it still applies.
  Object.assign(topPage, { value: { ...topPage.value } })
  expect(await tap()).toEqual({ ok: false, text: '', kind: 'notStarted' })
  expect(toastText()).toBe('正在处理，请稍候')
  expect(reboot).toHaveBeenCalledTimes(1)
  // The same change can run for another record or on another page.
  void tap(7)
  topPage.value!.address = '/two'
  void tap()
  // `mutate` waits for its lock before it sends, so the last two calls haven't started yet.
  await vi.advanceTimersByTimeAsync(0)
  expect(reboot).toHaveBeenCalledTimes(3)
})

test("a record that is being changed can't be changed from another page, even if it is one of several", async () => {
  const refund = vi.fn(() => new Promise(() => {}))
  // Only the first topic names the locks, here for order 6 and order 7.
  void mutate(refund, { topic: ['order', 'resident'], recordId: [6, 7], busy: '退款中...' })
  topPage.value!.address = '/two'
  // Ids are compared as text, so "7" meets the lock of 7.
  await mutate(refund, { topic: 'order', recordId: '7', busy: '消费结算中...' })
  expect(toastText()).toBe('正在处理，请稍候')
  void mutate(refund, { topic: 'order', recordId: 8, busy: '退款中...' })
  await vi.advanceTimersByTimeAsync(0)
  expect(refund).toHaveBeenCalledTimes(2)
})

test("a response that can't be read ends the loading with an error message, and is reported to the log", async () => {
  const fault = new TypeError('undefined is not a day')
  const outcome = await load(() => Promise.reject(fault))
  expect(outcome).toMatchObject({ ok: false, text: '数据有误，无法显示' })
  expect(reportFault).toHaveBeenCalledWith(fault)
})

test('after a lost response, the page reloads, and the same change can be sent again immediately', async () => {
  const reload = vi.fn()
  on('changed card', reload)
  const block = vi.fn(loseResponse)
  const tap = () => mutate(block, { busy: '处理中...', topic: 'card', recordId: 7 })
  expect(await tap()).toMatchObject({ ok: false, kind: 'unanswered' })
  expect(toastText()).toBe('没有收到回复，操作可能已完成，请核对')
  await tap()
  // Two attempts, each followed by one reload: the first failure has neither kept the lock nor
  // skipped the event.
  expect([block, reload].map(({ mock }) => mock.calls.length)).toEqual([2, 2])
})

test('the result of a change names its record if the operator has opened another form meanwhile', async () => {
  const rejectCall = async () => {
    throw new Failure('设备不存在', 'refused')
  }
  const remove = (call: () => Promise<unknown>) =>
    mutate(call, { recordId: 9, name: '设备9', done: '删除成功' })
  await remove(async () => {})
  expect(toastText()).toBe('删除成功')
  for (const [call, message] of [
    [async () => {}, '设备9：删除成功'],
    [rejectCall, '设备9：设备不存在'],
  ] as const) {
    // `mutate` asks for the current form twice. The first answer, this object, becomes the form of
    // the change. The second, after the call, is undefined again, so the form counts as left and
    // the toast names the record.
    vi.mocked(currentForm).mockReturnValueOnce({})
    await remove(call)
    expect(toastText()).toBe(message)
  }
})

test('a list takes over a changed record, and reloads if the server has rejected the change', async () => {
  const record = { id: 7 }
  const listener = vi.fn()
  on('changed gift', listener)
  await mutate(async () => {}, { topic: 'gift', record })
  await mutate(() => Promise.reject(new Failure('赠品不存在', 'refused')), { topic: 'gift', record })
  // A rejected change passes no record, because the list must not take over values that the server
  // refused.
  expect(listener.mock.calls).toEqual([[record], [undefined]])
})

test('after its page was closed, failing to load data shows no toast, but a failed change does', async () => {
  vi.mocked(isOpen).mockReturnValue(false)
  await load(loseResponse)
  expect(toastText()).toBeUndefined()
  // `mutate` never asks `isOpen`. Without a `topic`, the toast shows the failure's own message
  // instead of asking the operator to check.
  await mutate(loseResponse, { busy: '' })
  expect(toastText()).toBe('请求失败')
})
