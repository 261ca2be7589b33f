// One device of a batch: what is being done there, and what came of it.
import { shallowReactive } from 'vue'
import type { DeviceRow } from '@/api/device'
import { Failure } from '@/api/failure'
import { measured, orderFor, type BatchSettings, type Measured } from './batch-orders'
import { unitOf } from './measures'
import { testSession } from './session'

export function deviceTest(device: DeviceRow) {
  const session = testSession(device)
  const state = shallowReactive({ busy: '', failure: '', result: undefined as Measured | undefined })

  const run = (steps: () => Promise<unknown>) =>
    session.inTurn(async () => {
      state.failure = ''
      try {
        await steps()
      } catch (error) {
        if (!(error instanceof Failure)) throw error
        state.failure = error.message
      } finally {
        state.busy = ''
      }
    })

  /** `goesOn` is asked before anything is opened: by then, there may be nobody who wants it. */
  async function start(settings: BatchSettings, goesOn: () => boolean) {
    state.busy = '正在查询设备状态'
    await session.check()
    if (!goesOn()) return
    state.busy = '准备消费'
    await session.start(orderFor(device, settings), '消费')
  }

  async function end() {
    if (!session.test) return
    const { purpose, charge_mode, overBluetooth, order, result, wasOver } = await session.end()
    // Where no order was known, or it was a calibration, there is nothing to report: it can be tested once more.
    if (!order || purpose !== '消费') return
    const unit = unitOf(device.device_type, charge_mode)
    // A dryer has run for its minutes by then.
    const isUnknown = (wasOver && unit !== '分钟') || overBluetooth
    const amount = isUnknown ? undefined : order.consume_value
    state.result = result ? measured(unit, result) : { unit, amount }
  }

  return {
    device,
    session,
    state,
    /** Its start has come to something. */
    get started() {
      return !!(session.test?.order || state.failure || state.result)
    },
    start: (settings: BatchSettings, goesOn: () => boolean) => run(() => start(settings, goesOn)),
    end: () => run(end),
  }
}
export type DeviceTest = ReturnType<typeof deviceTest>
