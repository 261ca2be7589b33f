// A device that is tested, and the order that is open on it. Only this knows whether water may still run there.
import { shallowReactive } from 'vue'
import { SetDeviceReset, type DeviceRow } from '@/api/device'
import {
  BleCreateEndConsumeCmd,
  BleCreateHandShakeCmd,
  BleEndConsumeResponse,
  BleHeartSharkResponse,
  CollectDeviceStatus,
  CreateTestConsumeOrder,
  RemoteEndConsumeOrder,
  type TestEndResult,
  type TestOrder,
  type TestOrderParams,
} from '@/api/device-test'
import { Failure, NO_ANSWER } from '@/api/failure'
import { endsByReset } from '@/utils/laundry'
import { newest } from '@/utils/timing'
import { connect as linkTo, type Link } from './link'
import { BLUETOOTH } from './ways'

type Device = Pick<
  DeviceRow,
  'device_id' | 'net_type' | 'device_type' | 'group_device_model' | 'ble_mac' | 'ble_name'
>

/** An order ended by itself, or at the device. */
const OVER = ['test_order_not_exists', 'consumeOrder_not_exists', 'order_finished', 'error_order_finished']

const noLongerWanted = () => new Failure('', 'cancelled')

/** Its steps fail with what the operator is to read. */
export function testSession(device: Device) {
  const { device_id } = device
  const state = shallowReactive<{
    order?: TestOrder
    /** One is being opened, or was without an answer: it may be open. */
    unsure: boolean
  }>({ unsure: false })

  let link: Link | undefined
  const greetings = newest()
  /** What greeting the device over Bluetooth gave; it counts until the next greeting. */
  let isn: number | undefined
  let overBluetooth = false
  /** What the device said when it was ended over Bluetooth, until the server has heard it. */
  let lastWord: string | undefined

  /** Greets the device over the phone's Bluetooth. */
  async function connect() {
    await disconnect()
    const isLast = greetings()
    const made = await linkTo(device)
    if (!isLast()) {
      await made.close()
      throw noLongerWanted()
    }
    link = made
    const hex = await say(await BleCreateHandShakeCmd({ device_id }), 'cmd_handshark')
    isn = (await BleHeartSharkResponse({ hex, device_id })).isn
  }

  /** Once nobody needs the device any more. Ends a greeting that is under way, too. */
  async function disconnect() {
    greetings()
    const former = link
    link = undefined
    await former?.close()
  }

  /** After a failure the device may be out of reach: whatever comes next greets it anew. */
  async function say(...words: Parameters<Link['say']>) {
    if (!link) throw noLongerWanted()
    try {
      return await link.say(...words)
    } catch (error) {
      await disconnect()
      throw error
    }
  }

  async function start(params: Omit<TestOrderParams, 'device_id' | 'send_to_device' | 'isn'>) {
    overBluetooth = params.net_type === BLUETOOTH
    // Left since it was greeted: nobody is there to end what would run.
    if (overBluetooth && !link) throw noLongerWanted()
    const way = overBluetooth ? { isn } : { send_to_device: 1 as const }
    lastWord = undefined
    const wasUnsure = state.unsure
    state.unsure = true
    try {
      const order = await CreateTestConsumeOrder({ device_id, ...params, ...way })
      // It can only be ended by its number.
      if (!order.order_id) throw new Failure(NO_ANSWER, 'unanswered')
      Object.assign(state, { order, unsure: false })
    } catch (error) {
      // What refuses this one may be the former.
      state.unsure = wasUnsure || (error instanceof Failure && error.kind === 'unanswered')
      throw error
    }
    if (overBluetooth) await say(state.order!.app_bytes, 'cmd_startorder')
  }

  /** Fails where it can't be tested at present. Where it can, no order is open. */
  async function check() {
    await CollectDeviceStatus({ device_id, net_type: device.net_type })
    state.unsure = false
  }

  /** Tells what the server has counted, if it does; or that the order was over before. */
  async function end(): Promise<{ result?: TestEndResult; wasOver?: boolean }> {
    const { order } = state
    const resetCode = ({ 3: 1, 9: 1, 8: 2 } as const)[device.device_type]
    let result: TestEndResult | undefined
    let wasOver = false
    try {
      if (overBluetooth) {
        if (!lastWord) {
          if (!link || link.over) await connect()
          const command = await BleCreateEndConsumeCmd({ device_id, isn: isn!, resetCode })
          lastWord = await say(command, 'cmd_endconsume')
        }
        await BleEndConsumeResponse({ hex: lastWord, device_id })
      } else if (!order) {
        // Nobody knows the number of one whose start was lost.
        await check()
        wasOver = true
      } else if (endsByReset(order.device_model || device.group_device_model)) {
        await SetDeviceReset({ device_id, order_id: order.order_id })
      } else result = await RemoteEndConsumeOrder({ device_id, order_id: order.order_id, resetCode })
    } catch (error) {
      if (!(error instanceof Failure)) throw error
      if (error.kind === 'refused') lastWord = undefined
      wasOver = OVER.includes(error.code ?? '')
      if (!wasOver) throw error
    }
    Object.assign(state, { order: undefined, unsure: false })
    await disconnect()
    return { result, wasOver }
  }

  return {
    device,
    /** The one that is open. */
    get order() {
      return state.order
    },
    /** Water may run. */
    get open() {
      return !!state.order || state.unsure
    },
    check,
    connect,
    disconnect,
    start,
    end,
  }
}
export type TestSession = ReturnType<typeof testSession>
