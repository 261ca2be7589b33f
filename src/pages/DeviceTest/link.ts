// A device that the phone speaks to over Bluetooth. Frames of 20 bytes go to and fro, in hexadecimal: the server writes
// what is said, and reads the answers.
import type { DeviceRow } from '@/api/device'
import { Failure } from '@/api/failure'
import { BluetoothError, connectPeer, type Peer, type Wanted } from '@/platform/bluetooth'
import { pause } from '@/utils/timing'

const FRAME = 20

/** What a device can answer, and the commands that say so in the third byte of its frame. */
const answers = {
  cmd_handshark: [1, 65],
  cmd_startorder: [3, 64],
  cmd_endconsume: [4],
}
export type Answer = keyof typeof answers

/** The device could not read what was said. */
const CRC_ERROR = 240

/** A frame is said again after so many ms without an answer, and given up after the last of them. */
const waits = [4300, 4300, 4300, 4300, 4000]

export interface Link {
  /** Says a frame of the server's, and gives the device's answer to it. Fails with a text for the operator. */
  say(frame: string, answer: Answer): Promise<string>
  /** Whoever waits for an answer hears that nobody does any more. */
  close(): Promise<void>
  /** Nothing can be said any more: the device was out of reach since, or the link was closed. */
  readonly over: boolean
}

const texts = {
  missing: '当前浏览器不支持蓝牙，请使用手机App测试',
  forbidden: '未初始化蓝牙适配器，请先授予<定位>及<蓝牙>权限后才能进行测试',
  off: '手机蓝牙未开启，请开启后再进行测试',
  unseen: '扫描错误,连接失败',
  late: '连接超时,请重新连接',
}

const refusal = (text: string) => new Failure(text, 'refused')

function toBytes(frame: string) {
  if (frame.length > 2 * FRAME) throw refusal('数据写入失败')
  return Uint8Array.from({ length: FRAME }, (_, at) => parseInt(frame.slice(2 * at, 2 * at + 2), 16))
}

const toHex = (value: DataView) =>
  Array.from({ length: FRAME }, (_, at) => value.getUint8(at).toString(16).padStart(2, '0')).join('')

/** Called right after a tap. Fails with a text for the operator. */
export async function connect({
  device_id,
  ble_mac,
  ble_name,
}: Pick<DeviceRow, 'device_id' | 'ble_mac' | 'ble_name'>): Promise<Link> {
  const wanted: Wanted = {
    address: ble_mac,
    name: ble_name,
    // The maker's mark and a third character stand before the number.
    fits: name => name.includes('QV') && name.slice(3) === String(device_id),
  }
  /** Why nothing can be said any more. */
  let end: Failure | undefined
  /** The exchange that is under way. */
  let hear = (_command: number, _frame: string) => {}
  let fail = (_why: Failure) => {}
  const finish = (why: Failure) => fail((end ??= why))

  let peer: Peer
  try {
    peer = await connectPeer(wanted, {
      heard: value => value.byteLength >= FRAME && hear(value.getUint8(2), toHex(value)),
      lost: () => finish(refusal('当前连接已断开')),
    })
  } catch (error) {
    throw refusal(error instanceof BluetoothError ? texts[error.reason] : '连接失败')
  }

  /** Gives the device so many ms to answer. */
  async function write(bytes: Uint8Array<ArrayBuffer>, ms: number) {
    try {
      await peer.write(bytes)
    } catch {
      throw refusal('数据写入失败')
    }
    await pause(ms)
  }

  return {
    async say(frame, answer) {
      if (end) throw end
      const bytes = toBytes(frame)
      const answered = new Promise<string>((resolve, reject) => {
        fail = reject
        hear = (command, said) => {
          if (answers[answer].includes(command)) resolve(said)
          if (command === CRC_ERROR) reject(refusal('连接失败'))
        }
      })
      for (const ms of waits) {
        const said = await Promise.race([answered, write(bytes, ms)])
        if (said) return said
      }
      throw refusal('连接失败,请重新连接')
    },
    async close() {
      finish(new Failure('', 'cancelled'))
      // One that is gone already needs no goodbye.
      await peer.close().catch(() => {})
    },
    get over() {
      return !!end
    },
  }
}
