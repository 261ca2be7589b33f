// The initial query and the filters for the lists of tests.
import type { TestQuery } from '@/api/test-record'
import type { Filter } from '@/components/filters'
import { EnumDeviceType } from '@/utils/devices'
import { options, type Option } from '@/utils/options'
import { lastDays } from '@/utils/periods'

export const initialQuery = (days: number): TestQuery => ({
  ...lastDays(days),
  device_id: '',
  device_type: -1,
  admin_id: '',
  building_id: '',
  floor_id: '',
  room_id: '',
})

export const allTypes = options(EnumDeviceType, { all: -1 })

/** `excludedOperators`: names of operators who are not offered as testers. */
export const testFilters = (types: Option[], excludedOperators?: string[]): Filter<TestQuery>[] => [
  { title: '开始时间', kind: 'time', field: 'start_time' },
  { title: '结束时间', kind: 'time', field: 'end_time' },
  { title: '设备类型', kind: 'select', field: 'device_type', options: types },
  { title: '设备位置', kind: 'building', field: ['building_id', 'floor_id', 'room_id'] },
  { title: '测试人员', kind: 'operator', field: 'admin_id', exclude: excludedOperators },
]
