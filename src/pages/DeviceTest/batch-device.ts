// A device in a batch test: what it is doing, and its result.
import { shallowReactive } from 'vue'
import type { DeviceRow } from '@/api/device'
import { Failure } from '@/api/failure'
import { orderFor, toTestResult, type BatchSettings, type TestResult } from './batch-orders'
import { unitOf } from './measures'
import { testSession } from './session'

export function deviceTest(device: DeviceRow) {
  const session = testSession(device)
  const state = shallowReactive({ busy: '', failure: '', result: undefined as TestResult | undefined })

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

  /**
   * Checks the device, then starts it, unless `isCurrent` returns false because the operator has reset the batch or left
   * the page.
   */
  async function start(settings: BatchSettings, isCurrent: () => boolean) {
    state.busy = '正在查询设备状态'
    await session.check()
    if (!isCurrent()) return
    state.busy = '准备消费'
    await session.start(orderFor(device, settings), '消费')
  }

  async function end() {
    if (!session.test) return
    const { purpose, charge_mode, overBluetooth, order, result, wasOver } = await session.end()
    // There is no result if the creation of the order got no response, or if the order was a calibration. The device
    // can then be tested again.
    if (!order || purpose !== '消费') return
    const unit = unitOf(device.device_type, charge_mode)
    // The amount is unknown if the order was ended over Bluetooth, or had ended before. In the latter case, a dryer has
    // run for exactly the ordered time.
    const isUnknown = (wasOver && unit !== '分钟') || overBluetooth
    const amount = isUnknown ? undefined : order.consume_value
    state.result = result ? toTestResult(unit, result) : { unit, amount }
  }

  return {
    device,
    session,
    state,
    /** Whether the device has been started, successfully or not. */
    get wasStarted() {
      return !!(session.test?.order || state.failure || state.result)
    },
    start: (settings: BatchSettings, isCurrent: () => boolean) => run(() => start(settings, isCurrent)),
    end: () => run(end),
  }
}
export type DeviceTest = ReturnType<typeof deviceTest>
