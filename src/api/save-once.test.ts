/*
 * Takes one save function through a refusal, a lost answer and two successes, checking which id
 * each attempt carries.
 */
import { expect, test, vi } from 'vitest'
import { Failure } from './failure'
import { saveOnce } from './save-once'

test('only what got no answer is looked for, and changed from then on', async () => {
  const saved = vi
    .fn(async (_title: string, _id?: string) => {})
    .mockRejectedValueOnce(new Failure('标题重复', 'refused'))
    .mockRejectedValueOnce(new Failure('请求失败', 'unanswered'))
  const find = vi.fn(async () => '7')
  const save = saveOnce(undefined, find, saved)
  await expect(save('停水')).rejects.toThrow('标题重复')
  await expect(save('停水通知')).rejects.toThrow('请求失败')
  await save('停电通知')
  await save('停电')
  // The refused title never reaches `find`, and the fourth save reuses '7' without a second
  // lookup.
  expect(find.mock.calls).toEqual([['停水通知']])
  expect(saved.mock.calls.map(([, id]) => id)).toEqual([undefined, undefined, '7', '7'])
})
