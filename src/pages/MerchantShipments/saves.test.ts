/*
 * Tests the order and the retries in `createSaves` with a fake server that notes each attempt
 * before it answers. Parts wait in a map, and one pass at a time goes through them. What a failed
 * part does next depends on its outcome: `lost` stops the pass, while `refused` lets the other
 * parts continue unless it concerns the creation.
 */
import { expect, test } from 'vitest'
import type { Outcome } from '@/api/act'
import { createSaves } from './saves'

const lost = { ok: false, text: '请求失败', lost: true } as const
const refused = { ok: false, text: '图片不清晰', refused: true } as const

/** What is sent, in its order. Each part answers as it is told, and then that it is saved. */
function server(answers: Record<string, Outcome[]> = {}) {
  const sent: string[] = []
  const save = (name: string) => async () => {
    sent.push(name)
    // `shift` removes the answer, so the next attempt of the same part gets the following one, or
    // success once the list is empty.
    return answers[name]?.shift() ?? ({ ok: true, value: true } as const)
  }
  return { sent, save }
}

test('parts go one after the other, each with its newest content', async () => {
  const { sent, save } = server()
  const saves = createSaves()
  saves.add('steps', save('steps 1'))
  saves.add('photo', save('photo 1'))
  saves.add('steps', save('steps 2'))
  saves.add('photo', save('photo 2'))
  // The photo is still waiting behind `steps 1`. While a pass is running, a part without a failed
  // outcome is reported as sending.
  expect(saves.stateOf('photo')).toBe('sending')
  expect(await saves.settle()).toBeUndefined()
  expect(sent).toEqual(['steps 1', 'steps 2', 'photo 2'])
  expect(saves.done()).toBe(true)
})

test('nothing is sent before the creation has succeeded', async () => {
  const { sent, save } = server({ creation: [refused, lost] })
  const saves = createSaves()
  saves.begin(save('creation'))
  saves.keep('steps', save('steps'))
  // Neither `begin` nor `keep` starts a pass. The first one comes with `settle`.
  expect(sent).toEqual([])
  expect(await saves.settle()).toEqual({ part: 'creation', text: '图片不清晰' })
  expect(await saves.settle()).toEqual({ part: 'creation', text: '请求失败' })
  expect(sent).toEqual(['creation', 'creation'])
  saves.add('photo', save('photo'))
  await saves.settle()
  // The third attempt at the creation succeeds, and the same pass goes on to `steps`, kept since
  // the beginning, and then the new photo.
  expect(sent.slice(2)).toEqual(['creation', 'steps', 'photo'])
})

test('what got no answer goes again with the next part, what was refused only at the end', async () => {
  const { sent, save } = server({ photo: [refused, refused], steps: [lost] })
  const saves = createSaves()
  const turn = () => new Promise(resolve => setTimeout(resolve))
  saves.add('photo', save('photo'))
  saves.add('steps', save('steps'))
  saves.add('licence', save('licence'))
  await turn()
  expect(sent).toEqual(['photo', 'steps'])
  expect([saves.stateOf('photo'), saves.stateOf('licence'), saves.stuck()]).toEqual([
    'failed',
    'failed',
    true,
  ])

  saves.add('card', save('card'))
  await turn()
  // The photo is passed over because its refusal is remembered. Only `settle` tries it again, and
  // gets the second refusal.
  expect(sent.slice(2)).toEqual(['steps', 'licence', 'card'])
  expect(await saves.settle()).toEqual({ part: 'photo', text: '图片不清晰' })
  expect(await saves.settle()).toBeUndefined()
})

test('whoever leaves while all is being saved drops the rest, and nothing is filed without it', async () => {
  const { sent, save } = server()
  const saves = createSaves()
  saves.add('photo', save('photo'))
  saves.add('licence', save('licence'))
  const settled = saves.settle()
  saves.end()
  expect(await settled).toBeDefined()
  // The request for the photo was already running and isn't cancelled. Clearing the map ends the
  // pass before `licence`.
  expect(sent).toEqual(['photo'])
})
