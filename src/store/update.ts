import { load } from '@/api/act'
import { RequestAppVersionInfo, type VersionInfo } from '@/api/platform'
import { device } from '@/platform/device'
import { UPDATE_ADDR_FIELD } from '@/utils/settings'
import { isRecord } from '@/utils/values'
import { pinia, useRootStore } from '.'

export interface Update extends VersionInfo {
  /** Where it lies. What is not https could be anybody's, and is left out. */
  address?: string
  /** It can't be put off: unless it can't be had, either. */
  forced: boolean
}

/** Asks for a newer version of the app. Anything but a filled record means that there is none. */
export async function appVersionCheck(asked = false): Promise<Update | undefined> {
  const root = useRootStore(pinia)
  const [{ version, versionCode }, { platform }] = await Promise.all([device.appInfo(), device.systemInfo()])
  const fields = {
    version: versionCode,
    versionName: version,
    type: platform,
    phone: root.userInfo.phone ?? null,
  }
  const { ok, value } = await load(
    () => RequestAppVersionInfo(fields),
    asked ? { busy: '加载中...' } : { silent: true },
  )
  if (!ok || !isRecord(value) || !Object.keys(value).length) return
  const found = String(value[UPDATE_ADDR_FIELD])
  const address = /^https:\/\/[^/\s]/i.test(found) ? found : undefined
  return { ...value, address, forced: value.forceUpdate !== 0 && !!address }
}
