import type { Period } from '@/api/home'
import { GetTestResultList, type TestResultRecord } from '@/api/test-record'
import { initialQuery } from '@/pages/TestSystem/filters'
import { requirePermission } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList } from '@/utils/values'

interface Verdict {
  deviceid: number
  /** The operator's id. */
  admin_id: string
  testresult: 0 | 1
}

/**
 * Finds the times at which an operator has submitted this result for a device, newest first. They identify the results,
 * see `Once`.
 */
export async function findVerdicts({ deviceid, admin_id, testresult }: Verdict, { start, end }: Period) {
  requirePermission(EnumPermissionNames.设备测试记录)
  const verdicts = await GetTestResultList({
    ...initialQuery(1),
    start_time: start,
    end_time: end,
    device_id: String(deviceid),
    admin_id,
    page_index: 1,
    page_size: 20,
  })
  return toList<TestResultRecord>(verdicts)
    .filter(row => row.deviceid === deviceid && row.testresult === testresult)
    .map(({ createat }) => createat)
}
