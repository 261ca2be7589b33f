// The cards in the lists of tests, verdicts and tested devices.
import type { DeviceStatement, TestRecord, TestResultRecord } from '@/api/test-record'
import { totalFigure } from '@/components/figures'
import { withUnit, type InfoRow, type RecordCard } from '@/components/record'
import { devicePlace, recordPlace } from '@/utils/buildings'
import { deviceUnits, EnumDeviceType } from '@/utils/devices'
import { testAmount } from './amount'

const GOOD = 'var(--blue)'
const BAD = 'var(--red)'

const deviceRows = (id: number, type: number, name: string): InfoRow[] => [
  { label: '设备编号', value: id },
  { label: '设备类型', value: EnumDeviceType[type] },
  { label: '设备名称', value: name, wide: true },
]

export const testCard = (test: TestRecord): RecordCard => ({
  title: devicePlace(test),
  rows: [
    ...deviceRows(test.device_id, test.device_type, test.device_name),
    { label: '测试人员', value: test.admin_name, wide: true },
    ...usageRows(test),
    { label: '开始时间', value: test.create_at, wide: true },
    { label: '结束时间', value: test.receive_at, wide: true },
  ],
})

function usageRows(test: TestRecord): InfoRow[] {
  const { device_type, consume_description: value } = test
  const unit = deviceUnits[device_type]
  // These devices always run a whole programme, so the duration isn't shown.
  if (unit === '次') return [{ label: '测试量', value }]
  if (unit === '分钟')
    return [
      { label: '测试时长', value: testAmount(test) },
      { label: '测试量', value },
    ]
  return [
    { label: '测试用量', value },
    { label: '测试时长', value: withUnit(test.consume_timing, '秒') },
  ]
}

export const verdictCard = (result: TestResultRecord): RecordCard => ({
  title: devicePlace(result),
  status: result.testresult === 1 ? { text: '已通过', color: GOOD } : { text: '未通过', color: BAD },
  rows: [
    ...deviceRows(result.deviceid, result.devicetype, result.devicename),
    { label: '测试人员', value: result.adminname, wide: true },
    { label: '测试时间', value: result.createat, wide: true },
    { label: '测试状况', value: result.resultstatus, kind: 'chips', wide: true },
  ],
})

export const testedDeviceCard = (device: DeviceStatement): RecordCard => ({
  title: recordPlace(device),
  rows: [
    ...deviceRows(device.device_id, device.device_type, device.device_name),
    { label: '最后测试人员', value: device.admin_name, wide: true },
    { label: '最后测试量', value: device.create_at && testAmount(device) },
    { label: '总测试次数', value: device.total_value },
    { label: '最后测试时间', value: device.create_at, wide: true },
  ],
})

/** Identifies a test or a verdict. A device can't be tested twice at the same time. */
export const keyOf = (row: TestRecord | TestResultRecord) =>
  'testresult' in row ? `${row.deviceid} ${row.createat}` : `${row.device_id} ${row.create_at}`

/**
 * Two figures for the whole list, e.g. how many devices have passed and how many have not. `goodCount` is the
 * first number.
 */
export function countsOf(
  list: Parameters<typeof totalFigure>[0] & { reply: { count?: number } },
  [good, bad]: [good: string, bad: string],
  goodCount = 0,
) {
  const total = totalFigure(list)
  return [total(good, goodCount, GOOD), total(bad, (list.reply.count ?? 0) - goodCount, BAD)]
}
