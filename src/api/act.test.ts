/*
 * Calls `act` and `load` with fakes that never end or get no answer, then reads the outcome, the
 * toast and the number of calls. The address of the fake page stands for where the operator is; it
 * is set back before each test, and so is the toast, which the tests share.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { on } from '@/platform/events'
import { feedback } from '@/platform/feedback'
import { isOpen, topPage } from '@/platform/pages'
import { act, load } from './act'
import { Failure } from './failure'

vi.mock('@/platform/pages', () => ({ topPage: { value: { address: '/one' } }, isOpen: vi.fn(() => true) }))

const told = () => feedback.toast?.text
const lost = async () => {
  throw new Failure('请求失败', 'unanswered')
}
beforeEach(() => {
  vi.useFakeTimers()
  topPage.value!.address = '/one'
  feedback.toast = null
})

test('while something is being done, a second tap hears so, also after the page was opened anew', async () => {
  // It never settles, so `act` doesn't free its lock, and the second tap meets a call that is
  // still running.
  const reboot = vi.fn(() => new Promise(() => {}))
  const tap = (of?: number) => act(reboot, { busy: '正在重启...', of })
  void tap()
  // A new page object with the same address. The lock is made from the address, not the object, so
  // it still holds.
  Object.assign(topPage, { value: { ...topPage.value } })
  expect(await tap()).toEqual({ ok: false, text: '' })
  expect(told()).toBe('正在处理，请稍候')
  expect(reboot).toHaveBeenCalledTimes(1)
  // The same is done to another record, or on another page.
  void tap(7)
  topPage.value!.address = '/two'
  void tap()
  expect(reboot).toHaveBeenCalledTimes(3)
})

test('to one record one thing is done at a time, whichever page it is asked on', async () => {
  const refund = vi.fn(() => new Promise(() => {}))
  // Only the first topic goes into the lock, and the id goes in as text: 7 here and "7" below are
  // one record.
  void act(refund, { topic: ['order', 'resident'], of: 7, busy: '退款中...' })
  topPage.value!.address = '/two'
  await act(refund, { topic: 'order', of: '7', busy: '消费结算中...' })
  expect(told()).toBe('正在处理，请稍候')
  void act(refund, { topic: 'order', of: 8, busy: '退款中...' })
  expect(refund).toHaveBeenCalledTimes(2)
})

test('what may have been done is offered again only once the page shows how things are', async () => {
  const reloads = [false, false, true]
  on('changed money', async () => reloads.shift())
  const pay = vi.fn(lost)
  const tap = () => act(pay, { busy: '充值中...', topic: 'money' })
  for (const text of [
    '没有收到回复，操作可能已完成，请核对',
    '没有收到回复，操作可能已完成，请核对',
    '数据已更新，请核对后再操作',
  ]) {
    expect(await tap()).toMatchObject({ ok: false, lost: true })
    expect(told()).toBe(text)
  }
  expect(pay).toHaveBeenCalledTimes(1)
  await tap()
  expect(pay).toHaveBeenCalledTimes(2)
})

test('a page that was closed says nothing of what it read, but of what it changed', async () => {
  // For a closed page, `load` turns the failure's text into "", and an empty text is not toasted.
  vi.mocked(isOpen).mockReturnValue(false)
  await load(lost)
  expect(told()).toBeUndefined()
  await act(lost, { busy: '' })
  expect(told()).toMatch('没有收到回复')
})
