// Looks for new versions of the app.
import { RequestAppVersionInfo, type VersionInfo } from '@/api/platform'
import { load } from '@/api/run-call'
import { host } from '@/platform/host'
import { UPDATE_ADDR_FIELD } from '@/utils/settings'
import { isRecord } from '@/utils/values'
import { pinia, useRootStore } from '.'

export interface Update extends VersionInfo {
  /** The download URL. Left out unless it is https, because anybody could replace the file on the way. */
  address?: string
  /** The operator can't postpone the update. False if there is no download URL, and in a browser. */
  forced: boolean
}

/** Checks for a newer version of the app. If there is none, the response is empty. */
export async function appVersionCheck(manual = false): Promise<Update | undefined> {
  const root = useRootStore(pinia)
  const [{ version, versionCode }, { platform }] = await Promise.all([host.appInfo(), host.systemInfo()])
  const fields = {
    version: versionCode,
    versionName: version,
    type: platform,
    phone: root.userInfo.phone ?? null,
  }
  const { ok, value } = await load(
    () => RequestAppVersionInfo(fields),
    manual ? { busy: '加载中...' } : { silent: true },
  )
  if (!ok || !isRecord(value) || !Object.keys(value).length) return
  const link = String(value[UPDATE_ADDR_FIELD])
  const address = /^https:\/\/[^/\s]/i.test(link) ? link : undefined
  return { ...value, address, forced: value.forceUpdate !== 0 && !!address && !host.isBrowser }
}
