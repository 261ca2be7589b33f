// One device of a batch: what is being done there, and what came of it.
import { shallowReactive } from 'vue'
import type { DeviceRow } from '@/api/device'
import { Failure } from '@/api/failure'
import { measured, orderFor, type BatchSettings, type Measured } from './batch-orders'
import { unitOf, type Unit } from './measures'
import { testSession } from './session'

const LOST = '没有收到回复，设备可能已开启，请核对'

export function deviceTest(device: DeviceRow) {
  const session = testSession(device)
  const state = shallowReactive({ busy: '', failure: '', result: undefined as Measured | undefined })
  let unit: Unit
  /** What is being done, for the next step to wait for. */
  let last: Promise<void> | undefined

  async function run(steps: () => Promise<unknown>) {
    state.failure = ''
    try {
      await steps()
    } catch (error) {
      if (!(error instanceof Failure)) throw error
      state.failure = session.open && !session.order ? LOST : error.message
    } finally {
      state.busy = ''
    }
  }

  /** `goesOn` is asked before anything is opened: by then, there may be nobody to end it. */
  async function start(settings: BatchSettings, goesOn: () => boolean) {
    state.busy = '正在查询设备状态'
    await session.check()
    if (!goesOn()) return
    state.busy = '准备消费'
    unit = unitOf(device.device_type, settings.charge_mode)
    await session.start(orderFor(device, settings))
  }

  async function end() {
    if (!session.open) return
    const { order } = session
    state.busy = '正在结算...'
    const { result, wasOver } = await session.end()
    // Where no order was known, there is nothing to report: it can be tested once more.
    if (result) state.result = measured(unit, result)
    else if (order) state.result = { unit, amount: wasOver ? undefined : order.consume_value }
  }

  return {
    device,
    session,
    state,
    /** Its start has come to something. */
    get started() {
      return !!(session.order || state.failure || state.result)
    },
    start: (settings: BatchSettings, goesOn: () => boolean) => (last = run(() => start(settings, goesOn))),
    async end() {
      await last
      await (last = run(end))
    },
  }
}
export type DeviceTest = ReturnType<typeof deviceTest>
