import { expect, test } from 'vitest'
import type { DeviceRow } from '@/api/device'
import { devicesFor, type Query } from './devices'

const place = { building_id: 'b', floor_id: '', room_id: '' }
const whole = { device_ids: '', device_type: -1, ...place }
const named = { device_ids: '7,8' }

test.each<[what: string, goesOn: boolean, query: Partial<Query>, expected: object]>([
  ['all of a building', true, {}, whole],
  [
    'all of a type on a floor',
    true,
    { device_type: 3, floor_id: 'f' },
    { ...whole, device_type: 3, floor_id: 'f' },
  ],
  ['all networks chosen again', true, { net_type: 0 }, whole],
  ['some of a building, or all where no more follow', false, {}, named],
  ['all that a search has found in a building', true, { device_addr: '7' }, named],
  ['all of a network in a building', true, { net_type: 4 }, named],
  ['all of a type in all buildings', true, { device_type: 3, building_id: '' }, named],
])('a batch for %s', (_, goesOn, query, expected) => {
  const marked = [{ device_id: 7 }, { device_id: 8 }] as DeviceRow[]
  expect(devicesFor(marked, goesOn, { device_addr: '', ...place, ...query })).toEqual(expected)
})

test('without marked devices, there is nothing to send', () => {
  expect(devicesFor([], false, { device_addr: '', ...place })).toBeUndefined()
})
