// Devices that were sent to be added, but have yet to join the project. They are kept on this phone: the next try goes on
// from there.
import { askedFirst } from '@/api/act'
import type { DeviceSettings } from '@/api/device'
import { ownKey } from '@/api/identity'
import { storage } from '@/platform/storage'
import { findDevice } from '@/store/device-admin'
import { can } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'

interface Sent {
  dev: DeviceSettings
  /** The server has said so. */
  added?: boolean
  /** What was made of it since: that may have arrived. */
  edited?: DeviceSettings
}

const KEY = 'unfinished devices'
/** In memory, they outlast a full storage. */
const all = new Map(storage.get<[string, Sent][]>(KEY))

/** What is known of a device: each operator and project has their own. */
export function unfinished(device_id: string) {
  const key = ownKey(device_id)
  return {
    sent: all.get(key),
    /** Nothing: it has joined, or was refused. */
    keep(sent?: Sent) {
      if (sent) all.set(key, sent)
      else all.delete(key)
      storage.set(KEY, [...all])
    },
  }
}

/**
 * Whether the project has it: an answer may have been lost, and since then it may have been moved or deleted. Who may not
 * look goes by the answer.
 */
export async function isThere({ dev: { device_id, room_id }, added = false }: Sent) {
  if (!can(EnumPermissionNames.设备查询)) return added
  const found = await askedFirst(findDevice({ device_id, room_id: added ? undefined : room_id }))
  return found.length > 0
}
