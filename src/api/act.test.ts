import { expect, test, vi } from 'vitest'
import { topPage } from '@/platform/pages'
import { act } from './act'

vi.mock('@/platform/pages', () => ({ topPage: { value: { id: 1 } } }))

test('a second tap does nothing, but the same is done to something else on another page', async () => {
  const reboot = vi.fn(() => new Promise(() => {}))
  const tap = () => act(reboot, { busy: '正在重启...' })
  void tap()
  expect(await tap()).toEqual({ ok: false, text: '' })
  topPage.value!.id = 2
  void tap()
  expect(reboot).toHaveBeenCalledTimes(2)
})
