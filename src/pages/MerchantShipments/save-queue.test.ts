/*
 * Runs the save queue against a fake server that records each attempt and plays back prepared
 * responses. `add` starts sending at once if nothing is being sent, `enqueue` and `begin` only
 * store, and `settle` waits and retries. The order in `sent` therefore shows which parts a run
 * took, skipped or never reached.
 */
import { expect, test } from 'vitest'
import type { Outcome } from '@/api/run-call'
import { createSaveQueue } from './save-queue'

/**
 * This kind ends the current run, so later parts stay unsent. A refusal ends it only for the
 * creation.
 */
const noResponse = { ok: false, text: '请求失败', kind: 'unanswered' } as const
const rejection = { ok: false, text: '图片不清晰', kind: 'refused' } as const

/** Records what is sent, in its order. Each part gets these responses first. Then it is saved successfully. */
function server(answers: Record<string, Outcome[]> = {}) {
  const sent: string[] = []
  const save = (name: string) => async () => {
    sent.push(name)
    // Responses are used up one by one, so a part with two failures succeeds at the third attempt.
    return answers[name]?.shift() ?? ({ ok: true, value: true } as const)
  }
  return { sent, save }
}

test('parts are sent one after the other, each with its latest content', async () => {
  const { sent, save } = server()
  const saves = createSaveQueue()
  saves.add('steps', save('steps 1'))
  saves.add('photo', save('photo 1'))
  saves.add('steps', save('steps 2'))
  saves.add('photo', save('photo 2'))
  expect(saves.stateOf('photo')).toBe('sending')
  expect(await saves.settle()).toBeUndefined()
  // `steps 1` is already on its way when its successor arrives. `photo 1` is replaced before its
  // turn. Adding a part again moves it to the end, which puts `steps 2` before `photo 2`.
  expect(sent).toEqual(['steps 1', 'steps 2', 'photo 2'])
  expect(saves.isDone()).toBe(true)
})

test('no part is sent before the application was created', async () => {
  const { sent, save } = server({ creation: [rejection, noResponse] })
  const saves = createSaveQueue()
  saves.begin(save('creation'))
  saves.enqueue('steps', save('steps'))
  expect(sent).toEqual([])
  expect(await saves.settle()).toEqual({ part: 'creation', text: '图片不清晰' })
  expect(await saves.settle()).toEqual({ part: 'creation', text: '请求失败' })
  expect(sent).toEqual(['creation', 'creation'])
  saves.add('photo', save('photo'))
  await saves.settle()
  expect(sent.slice(2)).toEqual(['creation', 'steps', 'photo'])
})

test('a part without a response is sent again with the next one, a rejected part only at the end', async () => {
  const { sent, save } = server({ photo: [rejection, rejection], steps: [noResponse] })
  const saves = createSaveQueue()
  // A timer fires only after the pending promise callbacks, so the run has finished by then.
  const nextTask = () => new Promise(resolve => setTimeout(resolve))
  saves.add('photo', save('photo'))
  saves.add('steps', save('steps'))
  saves.add('licence', save('licence'))
  await nextTask()
  expect(sent).toEqual(['photo', 'steps'])
  // `licence` was never tried, but counts as failed because nothing is being sent any more.
  expect([saves.stateOf('photo'), saves.stateOf('licence'), saves.hasFailures()]).toEqual([
    'failed',
    'failed',
    true,
  ])

  saves.add('card', save('card'))
  await nextTask()
  expect(sent.slice(2)).toEqual(['steps', 'licence', 'card'])
  expect(await saves.settle()).toEqual({ part: 'photo', text: '图片不清晰' })
  expect(await saves.settle()).toBeUndefined()
})

test('leaving while parts of the form are being saved drops the rest, and reports a failure', async () => {
  const { sent, save } = server()
  const saves = createSaveQueue()
  saves.add('photo', save('photo'))
  saves.add('licence', save('licence'))
  const settled = saves.settle()
  saves.end()
  // `settle` returns an object with empty texts here, so that the caller doesn't take the dropped
  // parts for saved.
  expect(await settled).toBeDefined()
  expect(sent).toEqual(['photo'])
})
