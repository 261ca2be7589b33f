// Finds a device by its number, and starts and ends a test or a calibration on it.
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { GetDeviceDetailById } from '@/api/device'
import type { TestOrderParams } from '@/api/device-test'
import { mutate } from '@/api/run-call'
import { useAsyncData } from '@/components/useAsyncData'
import { notifyChanged } from '@/platform/events'
import { passes, toast, toastBusy } from '@/platform/feedback'
import { onPageShow } from '@/platform/page'
import { checkPermission } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { syncTests, type Purpose } from './open-tests'
import { testSession, type TestSession } from './session'
import { BLUETOOTH } from './ways'

export function useTest(deviceId = '', purpose: Purpose) {
  onPageShow(syncTests)
  const number = ref(deviceId)
  const query = reactive({ id: deviceId })
  const deviceData = useAsyncData(GetDeviceDetailById, query, {
    when: () => !!query.id,
    isFound: ({ device_id }) => !!device_id,
    topic: 'device',
  })
  const device = computed(() =>
    deviceData.value?.device_id === Number(number.value) && !deviceData.isPrevious
      ? deviceData.value
      : undefined,
  )
  /** Kept if the device can't be reloaded, because it may be running and must be ended. */
  const session = shallowRef<TestSession>()
  watch(device, newDevice => newDevice && (session.value = testSession(newDevice)))
  const running = computed(() => session.value?.test)
  const busy = computed(() => !!session.value?.busy)
  let hasLeft = false
  onScopeDispose(() => {
    hasLeft = true
    void session.value?.disconnect()
  })

  const recordFields = ({ device: { device_id } }: TestSession) => ({
    recordId: device_id,
    name: `设备${device_id}`,
  })

  async function runAlone<T>(steps: (session: TestSession) => Promise<T>) {
    if (busy.value) return void toastBusy()
    const currentSession = session.value!
    try {
      return await currentSession.inTurn(() => steps(currentSession))
    } finally {
      void notifyChanged('device')
    }
  }

  /** Whether the device has loaded. Otherwise, shows a toast with the reason. */
  function isFound() {
    if (!device.value)
      toast(deviceData.loading ? '正在查询设备，请稍候' : deviceData.failure || '设备信息不完整')
    return !!device.value
  }

  return reactive({
    /** The number in the text field. */
    number,
    deviceData,
    /**
     * The device with the number in the text field. Undefined until it has loaded. Otherwise, the operator could start
     * a device that they no longer see.
     */
    device,
    async find() {
      if (!number.value || (await checkPermission(EnumPermissionNames.设备查询))) query.id = number.value
    },
    purpose,
    /** The order that is open, or may be open. The device may be running. */
    running,
    /** Whether an action is running on the device. */
    busy,
    /**
     * Whether the device may be running, or is about to start. The operator can't switch to another device or change
     * the settings then.
     */
    locked: computed(() => busy.value || !!running.value),

    /** Whether a test can start. Otherwise, shows a toast with the reason. */
    isReady() {
      const { order, purpose } = running.value ?? {}
      return passes([number.value, '请输入设备号'], [!order, `设备已经在${purpose}中~`]) && isFound()
    },
    start: (order: Omit<TestOrderParams, 'device_id'>) =>
      runAlone(async session => {
        const fields = recordFields(session)
        const { ok } = await (order.net_type === BLUETOOTH
          ? mutate(session.connect, { busy: '正在连接设备...', done: '连接成功', ...fields })
          : mutate(session.check, { busy: '查询设备状态...', ...fields }))
        // If the operator has left the page meanwhile, don't start the device.
        if (ok && !hasLeft)
          await mutate(() => session.start(order, purpose), {
            busy: '创建中...',
            done: '创建成功',
            ...fields,
          })
        if (!session.test?.order) void session.disconnect()
      }),
    /** Ends the open order. Returns it with its result, or undefined if that has failed. */
    async end() {
      // Only say that there is no order if that is certain: none is being created, and the device has loaded.
      const isOpen = busy.value || running.value
      if (!isOpen && number.value && !isFound()) return
      if (!passes([isOpen, '请先创建测试订单~'])) return
      return runAlone(async session => {
        const busy = `结束${session.test!.purpose}中...`
        const { ok, value } = await mutate(session.end, { busy, ...recordFields(session) })
        if (ok) void notifyChanged('test')
        return value
      })
    },
  })
}
export type Test = ReturnType<typeof useTest>
