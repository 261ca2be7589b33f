import { load } from '@/api/act'
import { RequestAppVersionInfo, type VersionInfo } from '@/api/platform'
import { device } from '@/platform/device'
import { isRecord } from '@/utils/values'
import { pinia, useRootStore } from '.'

/** Asks for a newer version of the app. Anything but a filled record means that there is none. */
export async function appVersionCheck(asked = false): Promise<VersionInfo | undefined> {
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
  return ok && isRecord(value) && Object.keys(value).length ? value : undefined
}
