/*
 * Checks how `devicesFor` chooses between the two forms of a request: a place with a device type,
 * or a list of device numbers. The place is expected only if unloaded devices are included, a
 * building is set, and neither a device number nor a network narrows the list. In the other cases
 * the selected devices are named one by one.
 */
import { expect, test } from 'vitest'
import type { DeviceRow } from '@/api/device'
import { devicesFor, type Query } from './devices'

const place = { building_id: 'b', floor_id: '', room_id: '' }
/**
 * The type is -1 because `devicesFor` fills that in if the query has none.
 */
const wholeBuilding = { device_ids: '', device_type: -1, ...place }
const listedDevices = { device_ids: '7,8' }

test.each<[what: string, includesUnloaded: boolean, query: Partial<Query>, expected: object]>([
  ['if all devices of a building are selected, the request names the building', true, {}, wholeBuilding],
  [
    'if all devices of a type on a floor are selected, the request names the type and the floor',
    true,
    { device_type: 3, floor_id: 'f' },
    { ...wholeBuilding, device_type: 3, floor_id: 'f' },
  ],
  [
    'if the filter is back to all networks, the request names the building',
    true,
    { net_type: 0 },
    wholeBuilding,
  ],
  ['if the selected devices are all loaded, the request names each of them', false, {}, listedDevices],
  [
    'if the list was searched, the request names each selected device',
    true,
    { device_addr: '7' },
    listedDevices,
  ],
  [
    'if the list is filtered by network, the request names each selected device',
    true,
    { net_type: 4 },
    listedDevices,
  ],
  [
    'if the list covers all buildings, the request names each selected device',
    true,
    { device_type: 3, building_id: '' },
    listedDevices,
  ],
])('%s', (_, includesUnloaded, query, expected) => {
  const selectedDevices = [{ device_id: 7 }, { device_id: 8 }] as DeviceRow[]
  // The query of the case is spread last, so it can replace parts of the place, such as an empty
  // `building_id`.
  expect(devicesFor(selectedDevices, includesUnloaded, { device_addr: '', ...place, ...query })).toEqual(
    expected,
  )
})

// Undefined, rather than an empty `device_ids`, tells the caller that no device is selected.
test('without marked devices, there is nothing to send', () => {
  expect(devicesFor([], false, { device_addr: '', ...place })).toBeUndefined()
})
