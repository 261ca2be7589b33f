/*
 * Runs `actOnEach` over names whose fake call succeeds, is refused or gets no answer, and compares
 * the sorted results with what was really sent.
 */
import { expect, test } from 'vitest'
import { actOnEach } from './act-each'
import { Failure } from './failure'

const replies: Record<string, Failure | undefined> = {
  taken: new Failure('已处理', 'refused'),
  lost: new Failure('网络错误,请检查网络', 'unanswered'),
}

test('of many, each has its own end, and after a lost answer no more are sent', async () => {
  const sent: string[] = []
  async function call(one: string) {
    sent.push(one)
    if (replies[one]) throw replies[one]
  }
  const run = (all: string[], atOnce = false) =>
    actOnEach(all, call, { atOnce, busy: `${all}`, topic: 'withdrawal' })

  expect(await run(['a', 'taken', 'b'])).toEqual({
    done: ['a', 'b'],
    refused: [{ one: 'taken', text: '已处理' }],
    unanswered: [],
    left: [],
  })
  expect(await run(['a', 'lost', 'b'])).toMatchObject({ done: ['a'], unanswered: ['lost'], left: ['b'] })
  expect(await run(['lost', 'b'], true)).toMatchObject({ done: ['b'], unanswered: ['lost'], left: [] })
  // Three runs add up here: a, taken, b; then a, lost, where b is held back; then lost, b, sent
  // together.
  expect(sent).toEqual(['a', 'taken', 'b', 'a', 'lost', 'lost', 'b'])
})
