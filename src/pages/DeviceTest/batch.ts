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
  const getOpenTests = () => tests.value.filter(({ session }) => session.test)
  watch(
    () => (list.isPrevious ? undefined : list.value),
    devices => {
      // Devices with an open order stay in the list, so that they can be ended.
      const openTests = getOpenTests()
      const openIds = new Set(openTests.map(({ device }) => device.device_id))
      const others = toList<DeviceRow>(devices).filter(
        ({ device_id, net_type }) => net_type !== BLUETOOTH && !openIds.has(device_id),
      )
      tests.value = [...openTests, ...others.map(deviceTest)].sort((one, other) => rank(one) - rank(other))
    },
  )

  const begin = trackLatest()
  /** Returns false after the batch was reset, and after the operator has left the page. */
  let isCurrent = begin()
  onScopeDispose(begin)
  const isRunning = ref(false)
  /** Whether the batch is being reset. No device can be started then, because its row is about to disappear. */
  let isResetting = false

  const startOne = (test: DeviceTest) => (isResetting ? toastBusy() : test.start(settings, isCurrent))

  async function startAll() {
    if (isResetting) return toastBusy()
    const isSameBatch = isCurrent
    isRunning.value = true
    try {
      for (const test of tests.value)
        if (isSameBatch() && !test.wasStarted && !test.state.busy) await startOne(test)
    } finally {
      if (isSameBatch()) isRunning.value = false
    }
  }

  async function end(openTests: DeviceTest[]) {
    for (const { state } of openTests) state.busy = '正在结算...'
    // If the creation of an order got no response, ending it can take 30 seconds. So these come last. Otherwise, the
    // other devices would keep running meanwhile.
    const queue = [...openTests].sort((one, other) => isLost(one) - isLost(other)).values()
    const endRemaining = async () => {
      for (const test of queue) await test.end()
    }
    await Promise.all(Array.from({ length: AT_ONCE }, endRemaining))
    void notifyChanged('test')
  }

  function endAll() {
    const idleTests = getOpenTests().filter(({ state }) => !state.busy)
    return idleTests.length ? end(idleTests) : toastBusy()
  }

  /** Ends all open orders, then loads the devices at the place again. */
  async function reset() {
    if (isResetting) return toastBusy()
    isResetting = true
    isCurrent = begin()
    isRunning.value = false
    const hideBusy = showBusy('重置中...')
    try {
      await end(getOpenTests())
      await list.reload()
    } finally {
      isResetting = false
      hideBusy()
    }
  }

  const startedCount = computed(() => tests.value.filter(test => test.wasStarted).length)

  return {
    settings,
    list,
    tests,
    isRunning,
    startedCount,
    /** Whether there are devices left to start. */
    canStart: computed(
      () => isRunning.value || !startedCount.value || startedCount.value < tests.value.length,
    ),
    /** Whether there are open orders, including those that couldn't be ended before. */
    canEnd: computed(() => getOpenTests().length > 0),
    /** Whether each test has ended, or has failed to end. */
    areAllEnded: computed(() =>
      tests.value.every(({ session, state }) => !state.busy && (!session.test || state.failure)),
    ),
    /** Whether nothing was tested yet. The place and the settings can only be changed then. */
    isUntouched: computed(
      () => !isRunning.value && tests.value.every(test => !test.wasStarted && !test.state.busy),
    ),
    /** Whether any device may be running, or is about to start. */
    isOpen: computed(() => isRunning.value || getOpenTests().length > 0),
    startOne,
    startAll,
    endOne: (test: DeviceTest) => end([test]),
    endAll,
    reset,
  }
}
