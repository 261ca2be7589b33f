// Tests all devices at a place together. Starts an order on one device after another, and ends them all after one tap.
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { GetDeviceList, type DeviceRow } from '@/api/device'
import { useAsyncData } from '@/components/useAsyncData'
import { notifyChanged } from '@/platform/events'
import { showBusy, toastBusy } from '@/platform/feedback'
import { EnumDeviceTypeIndex } from '@/utils/devices'
import { EnumPermissionNames } from '@/utils/permissions'
import { trackLatest } from '@/utils/timing'
import { toList } from '@/utils/values'
import { deviceTest, type DeviceTest } from './batch-device'
import type { BatchSettings } from './batch-orders'
import { BLUETOOTH } from './ways'

/** For sorting: devices with an open order come first. */
const rank = ({ session }: DeviceTest) => (session.test ? 0 : 1)

const isLost = ({ session }: DeviceTest) => Number(!session.test?.order)

/**
 * The number of requests that are sent at the same time. Browsers send at most six to a server, and queued ones could
 * time out before they are sent. One is left for other taps.
 */
const AT_ONCE = 5

export function useBatch() {
  const settings = reactive<BatchSettings>({ charge_mode: 0, amount: '3', temp_level: 2 })
  const query = reactive({
    building_id: '',
    floor_id: '',
    room_id: '',
    device_type: EnumDeviceTypeIndex.水控机 as number,
    status: -1,
    type: 'test' as const,
  })
  const list = useAsyncData(GetDeviceList, query, {
    needs: EnumPermissionNames.设备查询,
    when: () => !!query.building_id,
  })

  const tests = shallowRef<DeviceTest[]>([])
  const openOnes = () => tests.value.filter(({ session }) => session.test)
  watch(
    () => (list.isPrevious ? undefined : list.value),
    found => {
      // Devices with an open order stay in the list, so that they can be ended.
      const open = openOnes()
      const known = new Set(open.map(({ device }) => device.device_id))
      const others = toList<DeviceRow>(found).filter(
        ({ device_id, net_type }) => net_type !== BLUETOOTH && !known.has(device_id),
      )
      tests.value = [...open, ...others.map(deviceTest)].sort((one, other) => rank(one) - rank(other))
    },
  )

  const begin = trackLatest()
  /** Returns false after the batch was reset, and after the operator has left the page. */
  let isCurrent = begin()
  onScopeDispose(begin)
  const running = ref(false)
  /** Whether the batch is being reset. No device can be started then, because its row is about to disappear. */
  let resetting = false

  const startOne = (test: DeviceTest) => (resetting ? toastBusy() : test.start(settings, isCurrent))

  async function startAll() {
    if (resetting) return toastBusy()
    const mine = isCurrent
    running.value = true
    try {
      for (const test of tests.value) if (mine() && !test.started && !test.state.busy) await startOne(test)
    } finally {
      if (mine()) running.value = false
    }
  }

  async function end(some: DeviceTest[]) {
    for (const { state } of some) state.busy = '正在结算...'
    // If the creation of an order got no response, ending it can take 30 seconds. So these come last. Otherwise, the
    // other devices would keep running meanwhile.
    const waiting = [...some].sort((one, other) => isLost(one) - isLost(other)).values()
    const endThem = async () => {
      for (const test of waiting) await test.end()
    }
    await Promise.all(Array.from({ length: AT_ONCE }, endThem))
    void notifyChanged('test')
  }

  function endAll() {
    const some = openOnes().filter(({ state }) => !state.busy)
    return some.length ? end(some) : toastBusy()
  }

  /** Ends all open orders, then loads the devices at the place again. */
  async function reset() {
    if (resetting) return toastBusy()
    resetting = true
    isCurrent = begin()
    running.value = false
    const done = showBusy('重置中...')
    try {
      await end(openOnes())
      await list.reload()
    } finally {
      resetting = false
      done()
    }
  }

  const started = computed(() => tests.value.filter(test => test.started).length)

  return {
    settings,
    list,
    tests,
    running,
    started,
    /** Whether there are devices left to start. */
    starts: computed(() => running.value || !started.value || started.value < tests.value.length),
    /** Whether there are open orders, including those that couldn't be ended before. */
    ends: computed(() => openOnes().length > 0),
    /** Whether each test has ended, or has failed to end. */
    settled: computed(() =>
      tests.value.every(({ session, state }) => !state.busy && (!session.test || state.failure)),
    ),
    /** Whether nothing was tested yet. The place and the settings can only be changed then. */
    untouched: computed(() => !running.value && tests.value.every(test => !test.started && !test.state.busy)),
    /** Whether any device may be running, or is about to start. */
    open: computed(() => running.value || openOnes().length > 0),
    startOne,
    startAll,
    endOne: (test: DeviceTest) => end([test]),
    endAll,
    reset,
  }
}
