/*
 * Runs `mutateEach` with a fake `call` whose failures are chosen by item name. It compares the
 * returned results, the summary shown to the operator and the requests that went out. `sent` and
 * the `feedback` queue carry over from one run to the next, so the order of the runs matters.
 */
import { expect, test } from 'vitest'
import { feedback } from '@/platform/feedback'
import { Failure } from './failure'
import { mutateEach } from './mutate-each'

const replies: Record<string, Failure | undefined> = {
  taken: new Failure('已处理', 'refused'),
  lost: new Failure('网络错误,请检查网络', 'unanswered'),
  switched: new Failure('', 'cancelled'),
}

test('a batch reports the result of each record by name, and stops after a lost response', async () => {
  const sent: string[] = []
  async function call(item: string) {
    sent.push(item)
    if (replies[item]) throw replies[item]
  }
  const takeSummary = () => {
    // Takes the summary off the queue, so that the next call gets the summary of the next run.
    const { text, lines } = feedback.messages.shift()!
    return [text, ...lines!.map(({ name, text }) => `${name} ${text}`)]
  }
  const run = (items: string[], atOnce = false) =>
    mutateEach(items, call, {
      idOf: one => one,
      nameOf: one => one + '同学',
      done: '全部成功',
      atOnce,
      busy: '正在处理...',
      topic: 'withdrawal',
    })

  expect(await run(['a', 'taken', 'b'])).toEqual({
    done: ['a', 'b'],
    refused: [{ one: 'taken', text: '已处理' }],
    unanswered: [],
    unsent: [],
  })
  expect(takeSummary()).toEqual(['处理完成。成功2条，失败1条。', 'taken同学 已处理'])
  expect(await run(['a', 'lost', 'b'])).toMatchObject({ done: ['a'], unanswered: ['lost'], unsent: ['b'] })
  expect(takeSummary()).toEqual([
    '处理完成。成功1条，失败0条。其余2条请核对',
    'lost同学 没有收到回复，操作可能已完成，请核对',
    'b同学 没有发出',
  ])
  // With `atOnce`, `b` is sent although `lost` gets no response.
  expect(await run(['lost', 'b'], true)).toMatchObject({ done: ['b'], unanswered: ['lost'], unsent: [] })
  feedback.messages = []
  // The operator has switched projects, so nothing more is sent.
  await run(['switched', 'b'])
  // The text and two lines: `switched` is listed as unanswered, `b` as unsent.
  expect(takeSummary()).toHaveLength(3)
  expect(sent).toEqual(['a', 'taken', 'b', 'a', 'lost', 'lost', 'b', 'switched'])
  await run(['a'])
  expect(feedback.toast?.text).toBe('全部成功')
})
