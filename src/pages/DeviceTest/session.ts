// Starts and ends test orders on a device, over its network or over Bluetooth. All pages must use this, because it
// keeps track of whether the device may still be running.
import { shallowReactive } from 'vue'
import { DEVICE_TIMEOUT } from '@/api/call'
import { SetDeviceReset, type DeviceRow } from '@/api/device'
import {
  BleCreateEndConsumeCmd,
  BleCreateHandShakeCmd,
  BleEndConsumeResponse,
  BleHandShakeResponse,
  CollectDeviceStatus,
  CreateTestConsumeOrder,
  RemoteEndConsumeOrder,
  type TestEndResult,
  type TestOrder,
  type TestOrderParams,
} from '@/api/device-test'
import { Failure, throwIfUnsent, throwNotSent } from '@/api/failure'
import { identity } from '@/api/identity'
import { showBusy } from '@/platform/feedback'
import { deviceUnits, type ByType, type TypeWithService } from '@/utils/devices'
import { endsByReset } from '@/utils/laundry'
import { pause } from '@/utils/timing'
import { toRecord } from '@/utils/values'
import { connect as linkTo, type Link } from './bluetooth-link'
import { openTestOf, type OpenTest, type Purpose, type StoredOrder } from './open-tests'
import { BLUETOOTH } from './ways'

type Device = Pick<
  DeviceRow,
  'device_id' | 'net_type' | 'device_type' | 'group_device_model' | 'ble_mac' | 'ble_name'
>

/** The error codes for an order that has ended already, by itself or at the device. */
const OVER_CODES = [
  'test_order_not_exists',
  'consumeOrder_not_exists',
  'order_finished',
  'error_order_finished',
]

/** How long after a lost response the order can still reach the device, in ms. */
const MAX_DELAY = DEVICE_TIMEOUT
const MINUTE = 60_000
/** Longer than any programme, in ms. If a machine is still running after that, somebody else is using it. */
const MAX_DURATION = 180 * MINUTE

const cancelledError = () => new Failure('', 'cancelled')
const noResponseError = () => new Failure('没有收到回复，设备可能已开启，请先结束', 'unanswered')

/** The Bluetooth connection to a device, and the number that the device has returned in the handshake. */
interface Connection {
  link: Link
  isn: number
}

/** How an order has ended. */
interface Ending {
  /** What the server has counted, if it returns that. */
  result?: TestEndResult
  /** The order had ended before. */
  wasOver: boolean
}

// Shared by all pages, because a device can only do one thing at a time, and the phone can only have one connection to
// it.
const steps = shallowReactive(new Map<string, Promise<unknown>>())
const connections = new Map<string, Connection>()

const resetCodes: ByType<1 | 2, TypeWithService<'laundry' | 'dryer' | 'shoe'>> = { 3: 1, 9: 1, 8: 2 }

/** Returns the actions for testing a device. They reject with a message for the operator. */
export function testSession(device: Device) {
  const { device_id, net_type, device_type } = device
  const resetCode = resetCodes[device_type]
  const { session } = identity()
  const testStore = openTestOf(device_id)
  const { key } = testStore

  /** Connects to the device over Bluetooth, and performs the handshake. This ends any previous connection. */
  async function connect() {
    await disconnect()
    const connection = {} as Connection
    connections.set(key, connection)
    return closingAfterFailure(async () => {
      connection.link = await linkTo(device)
      // `disconnect` was called meanwhile.
      if (connections.get(key) !== connection) {
        await connection.link.close()
        throw cancelledError()
      }
      const hex = await connection.link.request(await BleCreateHandShakeCmd({ device_id }), 'cmd_handshark')
      connection.isn = (await BleHandShakeResponse({ hex, device_id })).isn
      return connection
    })
  }

  /** Closes the Bluetooth connection, or cancels connecting. */
  async function disconnect() {
    const connection = connections.get(key)
    connections.delete(key)
    await connection?.link?.close()
  }

  /**
   * Runs an action over Bluetooth. If it fails, closes the connection, so that the next action connects again: the
   * device may have been out of reach, or may have forgotten the handshake.
   */
  async function closingAfterFailure<T>(action: () => Promise<T>) {
    try {
      return await action()
    } catch (error) {
      await disconnect()
      throw error
    }
  }

  const askForStatus = () => CollectDeviceStatus({ device_id, net_type })

  /**
   * Rejects if the device can't be tested at the moment. If the creation of an earlier order got no response, ends that
   * order first.
   */
  const check = (): Promise<unknown> =>
    testStore.test && !testStore.test.order ? end() : askForStatus().catch(throwNotSent)

  async function start(
    params: Omit<TestOrderParams, 'device_id' | 'send_to_device' | 'isn'>,
    purpose: Purpose,
  ) {
    const overBluetooth = params.net_type === BLUETOOTH
    const connection = connections.get(key)
    // The connection was closed since the handshake, because the operator has left the page.
    if (overBluetooth && !connection) throw cancelledError()
    const route = overBluetooth ? { isn: connection!.isn } : { send_to_device: 1 as const }
    const { charge_mode } = params
    const test = { device_id, purpose, charge_mode, overBluetooth, sentAt: Date.now() }
    const previousTest = testStore.put(test)
    /** Stores the order, because it can only be ended by its id. */
    const storeOrder = ({
      order_id,
      building_id,
      floor_id,
      room_id,
      admin_id,
      device_model,
      ...fields
    }: TestOrder) => {
      if (!order_id) throw noResponseError()
      const place = { building_id, floor_id, room_id }
      const consume_value = Number(fields.consume_value)
      testStore.put({
        ...test,
        order: { order_id, device_id, ...place, admin_id, device_model, consume_value },
      })
    }
    const sent = CreateTestConsumeOrder({ device_id, ...params, ...route }).catch(throwIfUnsent)
    const reply = await sent.catch((error: Failure) => {
      // The previous order may be the reason for the rejection, so it still has to be ended.
      if (error.kind === 'refused') testStore.replace(test, previousTest)
      // Store the order again, because it may still reach the device. Another browser tab may have found the device
      // free meanwhile, and removed it.
      if (error.kind === 'unanswered' && !testStore.isReplaced(test))
        testStore.put({ ...test, sentAt: Date.now() })
      // The operator has switched projects before the response. When it arrives, store the order, so that they can end
      // it when they come back.
      void error.ended?.then(({ value }) => {
        const lateOrder = toRecord<TestOrder>(value) as TestOrder
        if (lateOrder.order_id && !testStore.isReplaced(test)) storeOrder(lateOrder)
      })
      throw error.kind === 'unanswered' ? noResponseError() : error
    })
    storeOrder(reply)
    if (overBluetooth)
      await closingAfterFailure(() => connection!.link.request(reply.app_bytes, 'cmd_startorder'))
  }

  /** How long the device can be running for this order, in ms. Dryers run for the ordered minutes. */
  const maxDuration = ({ consume_value }: StoredOrder) =>
    deviceUnits[device_type] === '分钟' ? (consume_value + 1) * MINUTE : MAX_DURATION

  /**
   * Resets the device. If that fails, the device may have been reset nevertheless, so check whether it is free. It must
   * not be reset again then, because that could stop the programme of the next resident.
   */
  const reset = (order_id: string) =>
    SetDeviceReset({ device_id, order_id }).catch(error => {
      if (session.aborted) throw error
      return askForStatus().catch(() => Promise.reject(error))
    })

  /**
   * Ends the order over Bluetooth. The server writes the command for the device, and must receive its answer. If that
   * fails, the answer is stored, and the next attempt only sends it to the server.
   */
  async function endOverBluetooth(test: OpenTest) {
    let { lastWord } = test
    if (!lastWord) {
      const openConnection = connections.get(key)
      const { link, isn } = openConnection && !openConnection.link.isOver ? openConnection : await connect()
      const command = await BleCreateEndConsumeCmd({ device_id, isn, resetCode })
      lastWord = await link.request(command, 'cmd_endconsume')
      testStore.replace(test, { ...test, lastWord })
    }
    await BleEndConsumeResponse({ hex: lastWord, device_id }).catch((error: Failure) => {
      // The server has rejected the device's answer, so ask the device again next time.
      if (error.kind === 'refused') testStore.replace(test, { ...test, lastWord: undefined })
      throw error
    })
  }

  /** Rejects if the device is in use. The operator has to end that at the device. */
  const checkIsFree = () =>
    askForStatus().catch((error: Failure) => {
      if (error.kind !== 'refused') throw error
      // After the reason, the message contains advice for starting a device, e.g. to choose another one. That doesn't
      // help here.
      const [reason] = error.message.split(/[,，]/)
      throw new Failure('请在设备上手动结束：' + reason, error.kind, error.code)
    })

  /** Ends an order on the device or, if it isn't safe to do so, only checks whether the device is free. */
  async function stop(test: OpenTest): Promise<Ending> {
    const { order, overBluetooth, sentAt } = test
    if (overBluetooth) {
      await closingAfterFailure(() => endOverBluetooth(test))
      return { wasOver: false }
    }
    const endsWithReset = endsByReset(order?.device_model || device.group_device_model)
    // The order's id is unknown, or a reset could stop somebody else's programme.
    if (!order || (endsWithReset && Date.now() > sentAt + maxDuration(order))) {
      await checkIsFree()
      return { wasOver: true }
    }
    if (endsWithReset) {
      await reset(order.order_id)
      return { wasOver: false }
    }
    const result = await RemoteEndConsumeOrder({ device_id, order_id: order.order_id, resetCode })
    return { result, wasOver: false }
  }

  /** If an order couldn't be ended because it is over already, that is no failure. */
  function endingAfter(error: unknown): Ending {
    if (!(error instanceof Failure) || error.kind === 'cancelled') throw error
    if (OVER_CODES.includes(error.code ?? '')) return { wasOver: true }
    if (error.kind === 'refused') throw error
    throw new Failure(error.message + '，请再次点击结束', 'unanswered')
  }

  /**
   * Waits until a start whose response was lost can't reach the device any more. Returns whether to check the device
   * again: not if there was no need to wait, or if the order was ended or replaced meanwhile.
   */
  async function waitForLateStart({ sentAt }: OpenTest) {
    // The phone's clock may have been set back, hence `Math.abs`.
    const remainingTime = MAX_DELAY - Math.abs(Date.now() - sentAt)
    if (remainingTime <= 0) return false
    const hideBusy = showBusy('设备空闲，但开启指令可能晚到，最多等待30秒', false)
    await pause(remainingTime)
    hideBusy()
    return testStore.test?.sentAt === sentAt
  }

  /** Ends the open order, and returns it. */
  async function end(): Promise<OpenTest & Ending> {
    // The operator has switched projects, and the new project's server doesn't know this order.
    if (session.aborted) throw cancelledError()
    const test = testStore.test!
    const ending = await stop(test).catch(endingAfter)
    const mayStillStart = !test.order && ending.wasOver
    if (mayStillStart && (await waitForLateStart(test))) return end()
    testStore.replace(test)
    await disconnect()
    return { ...test, ...ending }
  }

  return {
    device,
    /** The order that is open, or may be open. The device may be running. */
    get test() {
      return testStore.test
    },
    /** Whether an action is running on the device. */
    get busy() {
      return steps.has(key)
    },
    /**
     * Runs an action when the previous one has finished. If a start and an end overtook each other, the device would
     * keep running.
     */
    inTurn<T>(step: () => Promise<T>) {
      const ownStep = (steps.get(key) ?? Promise.resolve()).then(step, step)
      const removeStep = () => void (steps.get(key) === ownStep && steps.delete(key))
      steps.set(key, ownStep)
      ownStep.then(removeStep, removeStep)
      return ownStep
    },
    check,
    connect,
    disconnect,
    start,
    end,
  }
}
export type TestSession = ReturnType<typeof testSession>
