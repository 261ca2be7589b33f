// Alarm statistics by building, floor and device. The same page shows all three, depending on its route. A tap on a row
// opens the next level.
import {
  GetBuildingAlarms,
  GetDeviceAlarms,
  GetFloorAlarms,
  type AlarmCountRow,
  type AlarmStatistics,
} from '@/api/device-alarm'
import { withNote, withUnit, type InfoRows } from '@/components/record'
import { EnumDeviceUseType } from '@/utils/devices'
import { withAge } from '@/utils/times'

interface Level {
  /** The heading above the rows. At the lower levels, it is the building or floor, which the first row contains. */
  title(first?: AlarmCountRow): string
  /** Loads the alarms of a building or floor. An empty `id` stands for all buildings. */
  read(id: string): Promise<AlarmStatistics>
  place(row: AlarmCountRow): string
  /** Further details that are shown in a row. */
  rows?(row: AlarmCountRow): InfoRows
  /** The field with the id that is passed to the next page. */
  key: 'building_id' | 'floor_id' | 'device_id'
  next: { title: string; page: string }
}

const NOWHERE = '未分配'

/** Formats a place: "3号楼/2层/201". */
export function formatLocation(names: (string | undefined)[], separator = '/') {
  const [building, floor, ...rooms] = names.map(name => name?.trim() || NOWHERE)
  if (building === NOWHERE) return NOWHERE
  const isNumber = floor && floor !== NOWHERE && !floor.endsWith('层')
  return [building, isNumber ? floor + '层' : floor, ...rooms].filter(Boolean).join(separator)
}

const floorOf = ({ building_name, floor_name }: AlarmCountRow) =>
  formatLocation([building_name, floor_name], ' ')

export const levels: { [route: string]: Level } = {
  warningPrompt: {
    title: () => '楼栋预警',
    read: building_id => GetBuildingAlarms({ building_id }),
    place: ({ building_name }) => formatLocation([building_name]),
    key: 'building_id',
    next: { title: '楼栋预警统计', page: '/buildingWarningPrompt' },
  },
  buildingWarningPrompt: {
    title: first => (first ? first.building_name || '未分配预警' : '楼栋预警'),
    read: building_id => GetFloorAlarms({ building_id }),
    place: floorOf,
    key: 'floor_id',
    next: { title: '楼层预警列表', page: '/floorWarningPrompt' },
  },
  floorWarningPrompt: {
    title: first => (first ? floorOf(first) : '楼层预警'),
    read: floor_id => GetDeviceAlarms({ floor_id }),
    place: ({ building_name, floor_name, room_name }) =>
      formatLocation([building_name, floor_name, room_name]),
    rows: ({ device_id, device_type = -1, total_alarm_count, alarm_time = '' }) => [
      {
        label: '设备编号',
        value: withNote(device_id, device_id && (EnumDeviceUseType[device_type] ?? '未知设备')),
        wide: true,
      },
      { label: '累计预警', value: withUnit(total_alarm_count, '次'), wide: true },
      { label: '预警时间', value: withAge(alarm_time), wide: true },
    ],
    key: 'device_id',
    next: { title: '预警详情', page: '/deviceWarningDetail' },
  },
}
