import { act, load } from '@/api/act'
import { GetBuildingInfo, JoinProject } from '@/api/device'
import { RebootDevice } from '@/api/platform'
import type { BuildingTree } from '@/utils/buildings'
import { pause } from '@/utils/timing'
import { toRecord } from '@/utils/values'
import { featureStore } from '.'

export const useDeviceAdmin = featureStore('DeviceAdmin', {
  state: () => ({
    buildingInfo: {} as BuildingTree,
  }),
  actions: {
    async GetBuildingInfo() {
      const { ok, value } = await load(() => GetBuildingInfo(), { silent: true })
      if (ok) this.buildingInfo = toRecord<BuildingTree>(value) as BuildingTree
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
