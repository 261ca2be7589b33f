// The test of one device, over its network or over Bluetooth. Nothing else knows whether water may still run there.
import { shallowReactive } from 'vue'
import { SOON_BY_DEVICE } from '@/api/call'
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
import { Failure, ifUnsent, notSent } from '@/api/failure'
import { identity } from '@/api/identity'
import { showBusy } from '@/platform/feedback'
import { deviceUnits, type ByType, type ServedType } from '@/utils/devices'
import { endsByReset } from '@/utils/laundry'
import { pause } from '@/utils/timing'
import { toRecord } from '@/utils/values'
import { connect as linkTo, type Link } from './link'
import { openTestOf, type KeptOrder, type OpenTest, type Purpose } from './open-tests'
import { BLUETOOTH } from './ways'

type Device = Pick<
  DeviceRow,
  'device_id' | 'net_type' | 'device_type' | 'group_device_model' | 'ble_mac' | 'ble_name'
>

/** An order ended by itself, or at the device. */
const OVER = ['test_order_not_exists', 'consumeOrder_not_exists', 'order_finished', 'error_order_finished']

/** So many ms after its answer was lost, a start can still arrive. */
const LATE = SOON_BY_DEVICE
const MINUTE = 60_000
/** No programme takes so many ms: what a machine does by then, it does for somebody else. */
const LONG = 180 * MINUTE

const noLongerWanted = () => new Failure('', 'cancelled')
const lostStart = () => new Failure('没有收到回复，设备可能已开启，请先结束', 'unanswered')

/** What is known of a device once it was greeted over Bluetooth. */
interface Greeting {
  link: Link
  isn: number
}

// Whichever pages show a device: one thing is done there at a time, and the phone has one link to it.
const steps = shallowReactive(new Map<string, Promise<unknown>>())
const greetings = new Map<string, Greeting>()

const resetCodes: ByType<1 | 2, ServedType<'laundry' | 'dryer' | 'shoe'>> = { 3: 1, 9: 1, 8: 2 }

/** Its steps fail with what the operator is to read. */
export function testSession(device: Device) {
  const { device_id, net_type, device_type } = device
  const resetCode = resetCodes[device_type]
  const { session } = identity()
  const kept = openTestOf(device_id)
  const { key } = kept

  /** Greets the device over the phone's Bluetooth. What that gives counts until the next greeting. */
  async function connect() {
    await disconnect()
    const mine = {} as Greeting
    greetings.set(key, mine)
    return closingAfterFailure(async () => {
      mine.link = await linkTo(device)
      if (greetings.get(key) !== mine) {
        await mine.link.close()
        throw noLongerWanted()
      }
      const hex = await mine.link.say(await BleCreateHandShakeCmd({ device_id }), 'cmd_handshark')
      mine.isn = (await BleHandShakeResponse({ hex, device_id })).isn
      return mine
    })
  }

  /** Once nobody needs the device any more. Ends a greeting that is under way, too. */
  async function disconnect() {
    const former = greetings.get(key)
    greetings.delete(key)
    await former?.link?.close()
  }

  /** The device may be out of reach by then, or have forgotten who speaks: whatever comes next greets it anew. */
  async function closingAfterFailure<T>(speak: () => Promise<T>) {
    try {
      return await speak()
    } catch (error) {
      await disconnect()
      throw error
    }
  }

  const askForStatus = () => CollectDeviceStatus({ device_id, net_type })

  /** Fails where it can't be tested at present. What a start without an answer may have opened is ended before. */
  const check = (): Promise<unknown> =>
    kept.test && !kept.test.order ? end() : askForStatus().catch(notSent)

  async function start(
    params: Omit<TestOrderParams, 'device_id' | 'send_to_device' | 'isn'>,
    purpose: Purpose,
  ) {
    const overBluetooth = params.net_type === BLUETOOTH
    const greeting = greetings.get(key)
    // Left since it was greeted: nobody is there to carry the order.
    if (overBluetooth && !greeting) throw noLongerWanted()
    const way = overBluetooth ? { isn: greeting!.isn } : { send_to_device: 1 as const }
    const { charge_mode } = params
    const test = { device_id, purpose, charge_mode, overBluetooth, sentAt: Date.now() }
    const former = kept.put(test)
    /** It can only be ended by its number. */
    const keep = ({
      order_id,
      building_id,
      floor_id,
      room_id,
      admin_id,
      device_model,
      ...told
    }: TestOrder) => {
      if (!order_id) throw lostStart()
      const place = { building_id, floor_id, room_id }
      const consume_value = Number(told.consume_value)
      kept.put({ ...test, order: { order_id, device_id, ...place, admin_id, device_model, consume_value } })
    }
    const sent = CreateTestConsumeOrder({ device_id, ...params, ...way }).catch(ifUnsent)
    const reply = await sent.catch((error: Failure) => {
      // What refuses this one may be the former.
      if (error.kind === 'refused') kept.replace(test, former)
      // It may have been taken for none meanwhile.
      if (error.kind === 'unanswered' && !kept.isPast(test)) kept.put({ ...test, sentAt: Date.now() })
      // Another project was chosen meanwhile: whoever comes back needs the number.
      void error.ended?.then(({ value }) => {
        const late = toRecord<TestOrder>(value) as TestOrder
        if (late.order_id && !kept.isPast(test)) keep(late)
      })
      throw error.kind === 'unanswered' ? lostStart() : error
    })
    keep(reply)
    if (overBluetooth) await closingAfterFailure(() => greeting!.link.say(reply.app_bytes, 'cmd_startorder'))
  }

  /** A dryer runs for the minutes that were ordered. */
  const longest = ({ consume_value }: KeptOrder) =>
    deviceUnits[device_type] === '分钟' ? (consume_value + 1) * MINUTE : LONG

  /** Where no answer came, or a no, the device tells. A free one is not reset again: that could hit whoever comes next. */
  const reset = (order_id: string) =>
    SetDeviceReset({ device_id, order_id }).catch(error => {
      if (session.aborted) throw error
      return askForStatus().catch(() => Promise.reject(error))
    })

  /** The server writes what is said to the device, and hears what that answers. */
  async function endOverBluetooth(test: OpenTest) {
    let { lastWord } = test
    if (!lastWord) {
      const former = greetings.get(key)
      const { link, isn } = former && !former.link.over ? former : await connect()
      const command = await BleCreateEndConsumeCmd({ device_id, isn, resetCode })
      lastWord = await link.say(command, 'cmd_endconsume')
      kept.replace(test, { ...test, lastWord })
    }
    await BleEndConsumeResponse({ hex: lastWord, device_id })
  }

  /** Tells what was open, and what the server has counted, if it does; or that the order was over before. */
  async function end(): Promise<OpenTest & { result?: TestEndResult; wasOver: boolean }> {
    // Another project was chosen meanwhile: its server knows nothing of this order.
    if (session.aborted) throw noLongerWanted()
    const test = kept.test!
    const { order, overBluetooth, sentAt } = test
    const resets = endsByReset(order?.device_model || device.group_device_model)
    // Where its number was lost, or a reset could hit somebody else, all that tells is whether the device is free.
    const isKnown = order && !(resets && Date.now() > sentAt + longest(order))
    let result: TestEndResult | undefined
    let wasOver = false
    try {
      if (overBluetooth) await closingAfterFailure(() => endOverBluetooth(test))
      else if (!isKnown) {
        await askForStatus()
        wasOver = true
      } else if (resets) await reset(order.order_id)
      else result = await RemoteEndConsumeOrder({ device_id, order_id: order.order_id, resetCode })
    } catch (error) {
      if (!(error instanceof Failure) || error.kind === 'cancelled') throw error
      const { kind, code, message } = error
      wasOver = OVER.includes(code ?? '')
      if (!wasOver) {
        if (kind === 'unanswered') throw new Failure(message + '，请再次点击结束', kind)
        // What the device said didn't do: it has to say it once more.
        kept.replace(test, { ...test, lastWord: undefined })
        if (isKnown || overBluetooth) throw error
        // What stands behind the reason is advice for starting: to take another device, or to wait.
        const [reason] = message.split(/[,，]/)
        throw new Failure('请在设备上手动结束：' + reason, kind)
      }
    }
    // The phone's clock may have been put back.
    const rest = LATE - Math.abs(Date.now() - sentAt)
    if (wasOver && !order && rest > 0) {
      const hide = showBusy('设备空闲，但开启指令可能晚到，最多等待30秒', false)
      await pause(rest)
      hide()
      if (kept.test?.sentAt === sentAt) return end()
    }
    kept.replace(test)
    await disconnect()
    return { ...test, result, wasOver }
  }

  return {
    device,
    /** The order that is open, or may be: water may run. */
    get test() {
      return kept.test
    },
    /** Something is being done there. */
    get busy() {
      return steps.has(key)
    },
    /** An end that overtakes a start, or the other way round, would leave water running. */
    inTurn<T>(step: () => Promise<T>) {
      const mine = (steps.get(key) ?? Promise.resolve()).then(step, step)
      const free = () => void (steps.get(key) === mine && steps.delete(key))
      steps.set(key, mine)
      mine.then(free, free)
      return mine
    },
    check,
    connect,
    disconnect,
    start,
    end,
  }
}
export type TestSession = ReturnType<typeof testSession>
