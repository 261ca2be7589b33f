// Actions on devices that several pages offer, and the buildings and device groups to choose from.
import { markRaw } from 'vue'
import { GetBuildingInfo } from '@/api/building'
import {
  AddDevice,
  allDevicesQuery,
  EditDeviceStatus,
  EndDeviceAlert,
  GetDeviceList,
  JoinProject,
  OPEN_END,
  SendToDeviceRateById,
  SetDeviceMaintain,
  SetDeviceReset,
  SetQrCode,
  UnbindController,
  type DeviceRow,
  type DeviceSettings,
  type MaintainParams,
} from '@/api/device'
import { getAllDeviceGroups, type DeviceGroupRow } from '@/api/device-group'
import { RebootDevice } from '@/api/platform'
import { load, mutate, type MutateOptions, type Outcome } from '@/api/run-call'
import type { BuildingTree } from '@/utils/buildings'
import { EnumPermissionNames, type Needs } from '@/utils/permissions'
import { pause } from '@/utils/timing'
import { toList, toRecord } from '@/utils/values'
import { defineProjectStore } from '.'
import { requirePermission } from './permission'

const { 设备编辑, 设备删除, 设备测试记录, 设备查询, 机器费率管理 } = EnumPermissionNames

/**
 * The operations on a device, and the permission that each needs. Undefined: none. "is_pm": only platform managers see
 * the operation.
 */
export const operationNeeds = {
  解绑控制器: undefined,
  切换项目: 'is_pm',
  下发费率: 机器费率管理,
  测试消费: 设备测试记录,
  删除设备: 设备删除,
  重启设备: 设备编辑,
  设备维护: 设备编辑,
  取消维护: 设备编辑,
  设备复位: 设备编辑,
  解除报警: 设备编辑,
  设备及网关报表: 'is_pm',
  设置二维码: 'is_pm',
} satisfies Record<string, Needs | undefined>

const deviceOptions = (device_id: number | string) => ({
  topic: 'device' as const,
  recordId: device_id,
  name: `设备${device_id}`,
})

/**
 * Runs an action after which the device keeps its place on the lists. So these needn't reload, but can update their row
 * with the `changedFields`. The device's own page reloads.
 */
const operate = <T>(
  device_id: number | string,
  call: () => Promise<T>,
  options: MutateOptions,
  changedFields: Partial<DeviceRow> = {},
) =>
  mutate(call, {
    ...options,
    ...deviceOptions(device_id),
    record: { device_id: Number(device_id), ...changedFields },
  })

/** After a success, leaves the operator time to read its toast before the next one replaces it. */
async function pauseAfterSuccess(outcome: Outcome, ms: number) {
  if (outcome.ok) await pause(ms)
  return outcome
}

/** Finds the device with this number, if `room_id` is given only in that room. */
export async function findDevice({ device_id, room_id }: { device_id: number | string; room_id?: string }) {
  requirePermission(设备查询)
  const { rows } = await GetDeviceList({
    ...allDevicesQuery,
    device_addr: String(device_id),
    page_index: 1,
    page_size: 20,
  })
  return toList<DeviceRow>(rows)
    .filter(row => row.device_id === Number(device_id) && (!room_id || row.room_id === room_id))
    .map(row => row.device_id)
}

/** How long the loaded buildings are used before they are loaded again. In ms. */
const CACHE_MS = 5 * 60_000

export const useDeviceAdmin = defineProjectStore('DeviceAdmin', {
  state: () => ({
    buildingInfo: {} as BuildingTree,
    /** When the buildings were loaded, and the request that is loading them now. */
    buildingsLoadedAt: 0,
    buildingsRequest: undefined as Promise<Outcome<BuildingTree>> | undefined,
    /** Device groups by device type. */
    deviceGroupInfo: {} as Record<number, DeviceGroupRow[] | undefined>,
    /** What was chosen for the last device that was added: the default for the next one. */
    chosenData: {} as Partial<DeviceSettings>,
  }),
  actions: {
    /**
     * Loads the buildings. With thousands of rooms this takes time, so all callers share one request, and its result is
     * used for some minutes.
     */
    async GetBuildingInfo() {
      // The phone's clock may have been set back, hence `Math.abs`.
      const isNew = Math.abs(Date.now() - this.buildingsLoadedAt) < CACHE_MS
      if (isNew && Object.keys(this.buildingInfo).length) return
      const request = (this.buildingsRequest ??= load(() => GetBuildingInfo(), { silent: true }))
      const { ok, value } = await request
      // Another caller has handled this response already, or the operator has switched projects.
      if (this.buildingsRequest !== request) return
      this.buildingsRequest = undefined
      if (!ok) return
      this.buildingInfo = markRaw(toRecord<BuildingTree>(value) as BuildingTree)
      this.buildingsLoadedAt = Date.now()
    },
    /** Loads all groups of a device type. */
    async GetListDeviceGroup(device_type: number) {
      return (this.deviceGroupInfo[device_type] = await getAllDeviceGroups('', device_type))
    },
    async AddDevice(dev: DeviceSettings) {
      const { device_id, room_id } = dev
      const outcome = await mutate(() => AddDevice({ tag: 0, dev }), {
        busy: '添加中...',
        done: '添加成功',
        topic: 'device',
        recordId: device_id,
        once: {
          kind: 'device',
          what: `设备${device_id}`,
          searchKey: { device_id, room_id },
          find: findDevice,
          sent: dev,
        },
      })
      return pauseAfterSuccess(outcome, 500)
    },
    /** Edits an existing device. `settings` is called right before sending, and returns its new settings. */
    async EditDevice(device_id: DeviceSettings['device_id'], settings: () => Promise<DeviceSettings>) {
      const outcome = await mutate(async () => AddDevice({ tag: 1, dev: await settings() }), {
        busy: '编辑中...',
        done: '编辑成功',
        ...deviceOptions(device_id),
      })
      return pauseAfterSuccess(outcome, 500)
    },
    /**
     * Moves a device into a project. Like the restart, this often follows another change by itself, when the operator
     * may already be doing something else. So neither blocks the page.
     */
    async JoinProject(device: Parameters<typeof JoinProject>[0], done = '切换成功~') {
      const options = { busy: '切换中...', done, masked: false, ...deviceOptions(device.device_id) }
      const outcome = await mutate(() => JoinProject(device), options)
      return pauseAfterSuccess(outcome, 300)
    },
    EditDeviceStatus: (device_id: number) =>
      mutate(() => EditDeviceStatus({ device_id, status: 5 }), {
        busy: '正在删除...',
        done: '删除成功',
        ...deviceOptions(device_id),
      }),
    /** No page shows what the QR code contains, so there is no `topic` to reload. */
    SetQrCode: (code: Parameters<typeof SetQrCode>[0]) =>
      mutate(() => SetQrCode(code), { busy: '修改中...', done: '修改成功~' }),

    RebootDevice: (device: Parameters<typeof RebootDevice>[0]) =>
      operate(device.device_id, () => RebootDevice(device), {
        busy: '正在重启...',
        done: '重启成功~',
        masked: false,
      }),
    SetDeviceReset: (device: Parameters<typeof SetDeviceReset>[0]) =>
      operate(
        device.device_id,
        () => SetDeviceReset(device),
        { busy: '正在复位...', done: '复位成功' },
        { consume_status: 1 },
      ),
    SendToDeviceRateById: (device: Parameters<typeof SendToDeviceRateById>[0]) =>
      operate(device.device_id, () => SendToDeviceRateById(device), {
        busy: '下发中...',
        done: '下发成功~',
        failed: '下发失败，',
      }),
    UnbindController: (device_id: number) =>
      operate(device_id, () => UnbindController({ device_id }), {
        busy: '解绑中...',
        done: '解绑成功~',
        failed: '解绑失败，',
      }),
    /** Ends a device's alarm. */
    EndDeviceAlert: (device_id: number, options?: MutateOptions) =>
      operate(
        device_id,
        () => EndDeviceAlert({ device_id }),
        { busy: '正在解除...', done: '解除报警成功', failed: '解除失败，', ...options },
        { alert_status: 0 },
      ),
    /** Takes devices out of service for maintenance, or puts them back into service. */
    SetDeviceMaintain(maintenance: MaintainParams, done = '设置成功~') {
      const call = () => SetDeviceMaintain(maintenance)
      const options = { busy: '加载中...', done }
      const deviceId = Number(maintenance.device_ids)
      return deviceId
        ? operate(deviceId, call, options, { status: maintenance.act ? 0 : 6 })
        : mutate(call, { ...options, topic: 'device' })
    },
    SetOneDeviceMaintain(device_id: number, isEnd: boolean) {
      const device = { device_ids: `${device_id}`, normal_time: OPEN_END } as const
      return isEnd
        ? this.SetDeviceMaintain({ ...device, act: 'cancel' }, '设置成功，设备已恢复')
        : this.SetDeviceMaintain(device)
    },
  },
})
