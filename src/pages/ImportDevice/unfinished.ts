// Remembers devices that were sent to the server, but haven't joined the project yet. They are stored on this phone, so
// that the next attempt can go on from there.
import type { DeviceSettings } from '@/api/device'
import { precheck } from '@/api/failure'
import { scopedKey } from '@/api/identity'
import { storage } from '@/platform/storage'
import { findDevice } from '@/store/device-admin'
import { can } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'

interface SentDevice {
  dev: DeviceSettings
  /** The server has confirmed that the device was added. */
  added?: boolean
  /**
   * The settings that were sent later, to edit the device. The response may have been lost, so they may or may not be
   * saved.
   */
  edited?: DeviceSettings
}

const KEY = 'unfinished devices'
/** Also kept in memory, in case the storage is full. */
const sentDevices = new Map(storage.get<[string, SentDevice][]>(KEY))

/** Returns what was stored about a device by the current operator in the current project. */
export function unfinishedImport(device_id: string) {
  const key = scopedKey(device_id)
  return {
    sentDevice: sentDevices.get(key),
    /** Updates the entry. Undefined removes it: the device has joined the project or was rejected. */
    store(sentDevice: SentDevice | undefined) {
      if (sentDevice) sentDevices.set(key, sentDevice)
      else sentDevices.delete(key)
      storage.set(KEY, [...sentDevices])
    },
  }
}

/**
 * Whether the device is in the project. Asks the server, because the response to adding it may have been lost, and
 * because it may have been moved or deleted since. If the operator has no permission for that, the stored response
 * counts.
 */
export async function isInProject({ dev: { device_id, room_id }, added = false }: SentDevice) {
  if (!can(EnumPermissionNames.设备查询)) return added
  const found = await precheck(findDevice({ device_id, room_id: added ? undefined : room_id }))
  return found.length > 0
}
