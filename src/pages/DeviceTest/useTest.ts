// The test of one device: found by its number, typed or scanned, or named by the page before; opened and ended.
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { act } from '@/api/act'
import { GetDeviceDetailById } from '@/api/device'
import type { TestOrderParams } from '@/api/device-test'
import { fetched } from '@/components/fetched'
import { changed } from '@/platform/events'
import { passes, stillBusy, toast } from '@/platform/feedback'
import { onPageShow } from '@/platform/page'
import { permitted } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { syncTests, type Purpose } from './open-tests'
import { testSession, type TestSession } from './session'
import { BLUETOOTH } from './ways'

export function useTest(deviceId = '', purpose: Purpose) {
  onPageShow(syncTests)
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
  /** It stays where the device can't be loaded anew: its water may run. */
  const session = shallowRef<TestSession>()
  watch(device, found => found && (session.value = testSession(found)))
  const running = computed(() => session.value?.test)
  const busy = computed(() => !!session.value?.busy)
  let left = false
  onScopeDispose(() => {
    left = true
    void session.value?.disconnect()
  })

  const aboutOf = ({ device: { device_id } }: TestSession) => ({ of: device_id, name: `设备${device_id}` })

  async function alone<T>(steps: (mine: TestSession) => Promise<T>) {
    if (busy.value) return void stillBusy()
    const mine = session.value!
    try {
      return await mine.inTurn(() => steps(mine))
    } finally {
      void changed('device')
    }
  }

  /** Else it has said why not. */
  function isFound() {
    if (!device.value) toast(loaded.loading ? '正在查询设备，请稍候' : loaded.failure || '设备信息不完整')
    return !!device.value
  }

  return reactive({
    /** As it is typed. */
    number,
    loaded,
    /** Only while it is the one whose number stands there: else another device would open its water. */
    device,
    async find() {
      if (!number.value || (await permitted(EnumPermissionNames.设备查询))) asked.id = number.value
    },
    purpose,
    /** What is open there, or may be: water may run. */
    running,
    /** Something is being done there. */
    busy,
    /** Water may run, or will soon: nobody goes on to another device, or other settings. */
    locked: computed(() => busy.value || !!running.value),

    /** Whether a test can begin; else it has said why not. */
    isReady() {
      const { order, purpose } = running.value ?? {}
      return passes([number.value, '请输入设备号'], [!order, `设备已经在${purpose}中~`]) && isFound()
    },
    start: (order: Omit<TestOrderParams, 'device_id'>) =>
      alone(async mine => {
        const about = aboutOf(mine)
        const { ok } = await (order.net_type === BLUETOOTH
          ? act(mine.connect, { busy: '正在连接设备...', done: '连接成功', ...about })
          : act(mine.check, { busy: '查询设备状态...', ...about }))
        // Who has left meanwhile wants no water any more.
        if (ok && !left)
          await act(() => mine.start(order, purpose), { busy: '创建中...', done: '创建成功', ...about })
        if (!mine.test?.order) void mine.disconnect()
      }),
    /** What was ended, and what came of it. */
    async end() {
      // While one is being opened, or the device is yet to be found, it is no time to say that there is none.
      const isOpen = busy.value || running.value
      if (!isOpen && number.value && !isFound()) return
      if (!passes([isOpen, '请先创建测试订单~'])) return
      return alone(async mine => {
        const busy = `结束${mine.test!.purpose}中...`
        const { ok, value } = await act(mine.end, { busy, ...aboutOf(mine) })
        if (ok) void changed('test')
        return value
      })
    },
  })
}
export type Test = ReturnType<typeof useTest>
