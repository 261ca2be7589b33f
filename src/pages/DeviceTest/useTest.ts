// The test of one device: found by its number, typed or scanned, or named by the page before; opened and ended.
import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { act } from '@/api/act'
import { GetDeviceDetailById } from '@/api/device'
import type { TestOrderParams } from '@/api/device-test'
import { fetched } from '@/components/fetched'
import { changed } from '@/platform/events'
import { passes, stillBusy, toast } from '@/platform/feedback'
import { PermissionInterceptor } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { testSession, type TestSession } from './session'
import { BLUETOOTH } from './ways'

export function useTest(deviceId = '') {
  const number = ref(deviceId)
  const asked = reactive({ id: deviceId })
  const loaded = fetched(GetDeviceDetailById, asked, {
    when: () => !!asked.id,
    is: ({ device_id }) => !!device_id,
    topic: 'device',
  })
  const device = computed(() =>
    loaded.value?.device_id === Number(number.value) && !loaded.former ? loaded.value : undefined,
  )
  const session = shallowRef<TestSession>()
  let left = false
  onScopeDispose(() => {
    left = true
    void session.value?.disconnect()
  })

  const busy = ref(false)
  /** An end that overtakes a start, or the other way round, would leave water running. */
  async function alone<T>(steps: () => Promise<T>) {
    if (busy.value) return void stillBusy()
    busy.value = true
    try {
      return await steps()
    } finally {
      busy.value = false
      void changed('device')
    }
  }

  return reactive({
    /** As it is typed. */
    number,
    loaded,
    /** Only while it is the one whose number stands there: else another device would open its water. */
    device,
    async find() {
      if (!number.value || (await PermissionInterceptor(EnumPermissionNames.设备查询)))
        asked.id = number.value
    },
    order: computed(() => session.value?.order),
    /** Water may run. */
    open: computed(() => !!session.value?.open),
    /** Water may run, or will soon: nobody goes on to another device, or other settings. */
    locked: computed(() => busy.value || !!session.value?.open),

    /** Whether a test can begin; else it has said why not. */
    isReady(running: string) {
      if (!passes([number.value, '请输入设备号'], [!session.value?.order, running])) return false
      if (!device.value) toast(loaded.loading ? '正在查询设备，请稍候' : loaded.failure || '设备信息不完整')
      return !!device.value
    },
    start: (order: Omit<TestOrderParams, 'device_id'>) =>
      alone(async () => {
        // An order that may be open is known to its session only.
        const mine = session.value?.open ? session.value : testSession(device.value!)
        session.value = mine
        const of = mine.device.device_id
        const { ok } = await (order.net_type === BLUETOOTH
          ? act(mine.connect, { busy: '正在连接设备...', done: '连接成功', of })
          : act(mine.check, { busy: '查询设备状态...', of }))
        // Who has left meanwhile could not end it.
        if (ok && !left) await act(() => mine.start(order), { busy: '创建中...', done: '创建成功', of })
        if (!mine.order) void mine.disconnect()
      }),
    /** What came of it, once it is over. */
    async end(text: string) {
      // While one is being opened, it is no time to say that there is none.
      if (!passes([busy.value || session.value?.open, '请先创建测试订单~'])) return
      return alone(async () => {
        const { device, order, end } = session.value!
        const failed = order ? '' : '请在设备上手动结束：'
        // It can be ended as often as anybody likes: nobody has to look first whether the water still runs.
        const { ok, value } = await act(end, { busy: text, failed, of: device.device_id })
        if (ok) void changed('test')
        return value
      })
    },
  })
}
export type Test = ReturnType<typeof useTest>
