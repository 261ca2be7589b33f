// The devices of a place, tested together: an order is opened on one after the other, and all are ended by one tap.
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { GetDeviceList, type DeviceRow } from '@/api/device'
import { fetched } from '@/components/fetched'
import { changed } from '@/platform/events'
import { showBusy, stillBusy } from '@/platform/feedback'
import { EnumDeviceTypeIndex } from '@/utils/devices'
import { EnumPermissionNames } from '@/utils/permissions'
import { newest } from '@/utils/timing'
import { toList } from '@/utils/values'
import { deviceTest, type DeviceTest } from './batch-device'
import type { BatchSettings } from './batch-orders'
import { BLUETOOTH } from './ways'

/** What is open stands first. */
const rank = ({ session }: DeviceTest) => (session.test ? 0 : 1)

const isLost = ({ session }: DeviceTest) => Number(!session.test?.order)

/** A browser sends six calls at once, and what has to wait there grows old. The sixth is for taps in between. */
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
  const list = fetched(GetDeviceList, query, {
    needs: EnumPermissionNames.设备查询,
    when: () => !!query.building_id,
  })

  const tests = shallowRef<DeviceTest[]>([])
  const openOnes = () => tests.value.filter(({ session }) => session.test)
  watch(
    () => (list.former ? undefined : list.value),
    found => {
      // Whatever is still open keeps its row.
      const open = openOnes()
      const known = new Set(open.map(({ device }) => device.device_id))
      const others = toList<DeviceRow>(found).filter(
        ({ device_id, net_type }) => net_type !== BLUETOOTH && !known.has(device_id),
      )
      tests.value = [...open, ...others.map(deviceTest)].sort((one, other) => rank(one) - rank(other))
    },
  )

  // A reset stops what goes on, and so does leaving the page.
  const begin = newest()
  let goesOn = begin()
  onScopeDispose(begin)
  const running = ref(false)
  /** Meanwhile nothing is opened: its row is about to go. */
  let resetting = false

  const startOne = (test: DeviceTest) => (resetting ? stillBusy() : test.start(settings, goesOn))

  async function startAll() {
    if (resetting) return stillBusy()
    const mine = goesOn
    running.value = true
    try {
      for (const test of tests.value) if (mine() && !test.started && !test.state.busy) await startOne(test)
    } finally {
      if (mine()) running.value = false
    }
  }

  async function end(some: DeviceTest[]) {
    for (const { state } of some) state.busy = '正在结算...'
    // A start without an answer is waited for: the water of the others would run on meanwhile.
    const waiting = [...some].sort((one, other) => isLost(one) - isLost(other)).values()
    const endThem = async () => {
      for (const test of waiting) await test.end()
    }
    await Promise.all(Array.from({ length: AT_ONCE }, endThem))
    void changed('test')
  }

  function endAll() {
    const some = openOnes().filter(({ state }) => !state.busy)
    return some.length ? end(some) : stillBusy()
  }

  /** Begins anew with the devices that stand there now, once nothing is open any more. */
  async function reset() {
    if (resetting) return stillBusy()
    resetting = true
    goesOn = begin()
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
    /** There is one left to be started. */
    starts: computed(() => running.value || !started.value || started.value < tests.value.length),
    /** There is an order to be ended, maybe once more. */
    ends: computed(() => openOnes().length > 0),
    /** Every end has come to something. */
    settled: computed(() =>
      tests.value.every(({ session, state }) => !state.busy && (!session.test || state.failure)),
    ),
    /** Nothing was tested yet: its place and its settings can be changed. */
    untouched: computed(() => !running.value && tests.value.every(test => !test.started && !test.state.busy)),
    /** Water may run somewhere, or will soon. */
    open: computed(() => running.value || openOnes().length > 0),
    startOne,
    startAll,
    endOne: (test: DeviceTest) => end([test]),
    endAll,
    reset,
  }
}
