import { act, load } from '@/api/act'
import { GetBuildingInfo } from '@/api/building'
import {
  AddDevice,
  GetDeviceMaintain,
  JoinProject,
  SetDeviceReset,
  SystemNotifyClose,
  type DeviceSettings,
} from '@/api/device'
import { GetListDeviceGroup, type DeviceGroupRow } from '@/api/device-group'
import { RebootDevice } from '@/api/platform'
import { changed } from '@/platform/events'
import type { BuildingTree } from '@/utils/buildings'
import { pause } from '@/utils/timing'
import { toList, toRecord } from '@/utils/values'
import { featureStore } from '.'

export const useDeviceAdmin = featureStore('DeviceAdmin', {
  state: () => ({
    buildingInfo: {} as BuildingTree,
    /** The groups by the type of their devices. */
    deviceGroupInfo: {} as Record<number, DeviceGroupRow[] | undefined>,
    /** What was chosen for the device that was added last. The next one starts with it. */
    choosedData: {} as Partial<DeviceSettings>,
    /** Devices that were sent to be added, but have yet to join the project: the next try goes on from there. */
    unfinished: new Map<string, DeviceSettings>(),
  }),
  actions: {
    async GetBuildingInfo() {
      const { ok, value } = await load(() => GetBuildingInfo(), { silent: true })
      if (ok) this.buildingInfo = toRecord<BuildingTree>(value) as BuildingTree
    },
    /** All groups of a device type. */
    async GetListDeviceGroup(device_type: number) {
      const all = { name: '', device_type, page_index: '-1', page_size: '-1' } as const
      return (this.deviceGroupInfo[device_type] = toList<DeviceGroupRow>(await GetListDeviceGroup(all)))
    },
    /** Adds a device, or changes one that the project has. */
    async AddDevice(device: Parameters<typeof AddDevice>[0]) {
      const [busy, done] = device.tag ? ['编辑中...', '编辑成功'] : ['添加中...', '添加成功']
      const outcome = await act(() => AddDevice(device), { busy, done, topic: 'device' })
      if (outcome.ok) await pause(500)
      return outcome
    },
    // Both mostly follow a while after the tap. Whoever has left the page by then must not find the next one blocked.
    async joinProject(device: Parameters<typeof JoinProject>[0]) {
      const showing = { busy: '切换中...', done: '切换成功~', masked: false, topic: 'device' }
      const outcome = await act(() => JoinProject(device), showing)
      // Time to read it, before the next toast.
      if (outcome.ok) await pause(300)
      return outcome
    },
    RebootDevice: (device: Parameters<typeof RebootDevice>[0]) =>
      act(() => RebootDevice(device), { busy: '正在重启...', done: '重启成功~', masked: false }),
    SetDeviceReset: (device: Parameters<typeof SetDeviceReset>[0]) =>
      act(() => SetDeviceReset(device), { busy: '正在复位...', done: '复位成功' }),
    /** Ends the warning that a device gives. */
    SystemNotifyClose: (device_id: number) =>
      act(() => SystemNotifyClose({ device_id }), {
        busy: '正在解除...',
        done: '解除报警成功',
        topic: 'device',
      }),
    /** Takes a device out of use for repairs, or gives it back. */
    async getOneDeviceMaintain(device_id: number, ends: boolean) {
      const maintenance = {
        device_ids: device_id,
        normal_time: '2099-01-01 00:00:00',
        ...(ends && { act: 'cancel' as const }),
      }
      const outcome = await act(() => GetDeviceMaintain(maintenance), {
        busy: '加载中...',
        done: ends ? '设置成功，设备已恢复' : '设置成功~',
      })
      if (outcome.ok) changed('device', { device_id, status: ends ? 0 : 6 })
      if (outcome.lost) changed('device')
      return outcome
    },
  },
})
