// Exchanges messages with a device over Bluetooth, in frames of 20 bytes. The server writes the frames for the device
// and reads its answers, both as hexadecimal text.
import type { DeviceRow } from '@/api/device'
import { Failure } from '@/api/failure'
import {
  BluetoothError,
  connectBluetooth,
  type BluetoothConnection,
  type BluetoothTarget,
} from '@/platform/bluetooth'
import { pause } from '@/utils/timing'

const FRAME = 20

/** The answers that a device can give, and the commands that identify them, in the third byte of a frame. */
const answers = {
  cmd_handshark: [1, 65],
  cmd_startorder: [3, 64],
  cmd_endconsume: [4],
}
export type Answer = keyof typeof answers

/** The command with which a device reports that it has received a damaged frame. */
const CRC_ERROR = 240

/** How long to wait for an answer, in ms, before each repetition of a frame and before giving up. */
const waits = [4300, 4300, 4300, 4300, 4000]

export interface Link {
  /** Sends a frame from the server, and returns the device's answer. Rejects with a message for the operator. */
  request(frame: string, answer: Answer): Promise<string>
  /** Closes the connection. If `request` is still waiting for an answer, it rejects as `cancelled`. */
  close(): Promise<void>
  /** Whether the connection was lost or closed. */
  readonly isOver: boolean
}

const texts = {
  missing: '当前浏览器不支持蓝牙，请使用手机App测试',
  forbidden: '未初始化蓝牙适配器，请先授予<定位>及<蓝牙>权限后才能进行测试',
  off: '手机蓝牙未开启，请开启后再进行测试',
  'not found': '扫描错误,连接失败',
  timeout: '连接超时,请重新连接',
}

const toFailure = (text: string) => new Failure(text, 'refused')

function toBytes(frame: string) {
  if (frame.length > 2 * FRAME) throw toFailure('数据写入失败')
  return Uint8Array.from({ length: FRAME }, (_, at) => parseInt(frame.slice(2 * at, 2 * at + 2), 16))
}

const toHex = (value: DataView) =>
  Array.from({ length: FRAME }, (_, at) => value.getUint8(at).toString(16).padStart(2, '0')).join('')

/**
 * Connects to a device. Call it directly after a tap, see `connectBluetooth`. Rejects with a message for the operator.
 */
export async function connect({
  device_id,
  ble_mac,
  ble_name,
}: Pick<DeviceRow, 'device_id' | 'ble_mac' | 'ble_name'>): Promise<Link> {
  const target: BluetoothTarget = {
    address: ble_mac,
    name: ble_name,
    // The name consists of "QV", one more character, and the device number.
    matches: name => name.includes('QV') && name.slice(3) === String(device_id),
  }
  /** Why the connection has ended. */
  let endReason: Failure | undefined
  /** These two are set by `request` while it is waiting for an answer. */
  let receive = (_command: number, _frame: string) => {}
  let fail = (_reason: Failure) => {}
  const finish = (reason: Failure) => fail((endReason ??= reason))

  let peer: BluetoothConnection
  try {
    peer = await connectBluetooth(target, {
      onMessage: value => value.byteLength >= FRAME && receive(value.getUint8(2), toHex(value)),
      onDisconnect: () => finish(toFailure('当前连接已断开')),
    })
  } catch (error) {
    throw toFailure(error instanceof BluetoothError ? texts[error.reason] : '连接失败')
  }

  /** Sends a frame, and gives the device some time to answer. */
  async function write(bytes: Uint8Array<ArrayBuffer>, ms: number) {
    try {
      await peer.write(bytes)
    } catch {
      throw toFailure('数据写入失败')
    }
    await pause(ms)
  }

  return {
    async request(frame, answer) {
      if (endReason) throw endReason
      const bytes = toBytes(frame)
      const deviceAnswer = new Promise<string>((resolve, reject) => {
        fail = reject
        receive = (command, received) => {
          if (answers[answer].includes(command)) resolve(received)
          if (command === CRC_ERROR) reject(toFailure('连接失败'))
        }
      })
      for (const ms of waits) {
        const received = await Promise.race([deviceAnswer, write(bytes, ms)])
        if (received) return received
      }
      throw toFailure('连接失败,请重新连接')
    },
    async close() {
      finish(new Failure('', 'cancelled'))
      // This fails if the connection is lost already, which doesn't matter.
      await peer.close().catch(() => {})
    },
    get isOver() {
      return !!endReason
    },
  }
}
