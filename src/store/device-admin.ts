import { act, load } from '@/api/act'
import {
  AddDevice,
  GetBuildingInfo,
  GetDeviceOverviewStatistics,
  GetDeviceStatistics,
  GetListDeviceGroup,
  JoinProject,
  type DeviceGroupRow,
  type DeviceStatusCounts,
  type DeviceTypeCounts,
  type NewDevice,
} from '@/api/device'
import { RebootDevice } from '@/api/platform'
import { changed } from '@/platform/events'
import type { BuildingTree } from '@/utils/buildings'
import { newest, pause } from '@/utils/timing'
import { toList, toRecord } from '@/utils/values'
import { featureStore } from '.'

const statistics = newest()
const overview = newest()
/** Which devices were counted last. */
let counted: object | undefined

export const useDeviceAdmin = featureStore('DeviceAdmin', {
  state: () => ({
    buildingInfo: {} as BuildingTree,
    /** The groups by the type of their devices. */
    deviceGroupInfo: {} as Record<number, DeviceGroupRow[] | undefined>,
    /** How many devices are in which state, and the same by type. Each page asks for the devices that it shows. */
    deviceStatus: {} as Partial<DeviceStatusCounts>,
    deviceOverView: [] as DeviceTypeCounts[],
    /** What was chosen for the device that was added last. The next one starts with it. */
    choosedData: {} as Partial<NewDevice>,
  }),
  actions: {
    async GetBuildingInfo() {
      const { ok, value } = await load(() => GetBuildingInfo(), { silent: true })
      if (ok) this.buildingInfo = toRecord<BuildingTree>(value) as BuildingTree
    },
    /** All groups of a device type; the page stays usable meanwhile. */
    async GetListDeviceGroup(device_type: number) {
      const all = { name: '', device_net_type: '0', page_index: '-1', page_size: '-1' } as const
      const outcome = await load(() => GetListDeviceGroup({ ...all, device_type }), {
        busy: '加载中...',
        masked: false,
      })
      if (outcome.ok) this.deviceGroupInfo[device_type] = toList(outcome.value)
      return outcome
    },
    async GetDeviceStatistics(filter: Parameters<typeof GetDeviceStatistics>[0]) {
      const isNewest = statistics()
      const { ok, value } = await load(() => GetDeviceStatistics(filter))
      // Over a failed refresh the counts of the same devices stay.
      if (!isNewest() || (!ok && filter === counted)) return
      counted = filter
      this.deviceStatus = toRecord(value)
    },
    async GetDeviceOverviewStatistics() {
      const isNewest = overview()
      const { ok, value } = await load(() => GetDeviceOverviewStatistics())
      if (ok && isNewest()) this.deviceOverView = toList(value)
    },
    async AddDevice(dev: NewDevice) {
      const outcome = await act(() => AddDevice({ tag: 0, dev }), { busy: '添加中...', done: '添加成功' })
      if (outcome.ok) {
        changed('device')
        await pause(500)
      }
      return outcome
    },
    async joinProject(device: Parameters<typeof JoinProject>[0]) {
      const outcome = await act(() => JoinProject(device), { busy: '切换中...', done: '切换成功~' })
      // Time to read it, before the next toast.
      if (outcome.ok) await pause(300)
      return outcome
    },
    RebootDevice: (device: Parameters<typeof RebootDevice>[0]) =>
      act(() => RebootDevice(device), { busy: '正在重启...', done: '重启成功~' }),
  },
})
