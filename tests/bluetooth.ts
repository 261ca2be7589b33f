// Simulates a device that is connected over Bluetooth. The test controls how it responds.
import type { Page } from 'playwright-core'

export interface PlayedDevice {
  /** The commands that the device has received, in their order. */
  commands: number[]
  /** Whether an order is running on the device. */
  running: boolean
  /**
   * Returns the commands with which the device responds. Empty if it stays silent, 240 if it can't read the command.
   */
  answer(command: number): number[]
  /** Whether the device is connected. Nobody else can connect to it then. */
  readonly isConnected: boolean
  /** Whether the device is within reach. If it isn't, the connection breaks, and no new one is possible. */
  near: boolean
}

/**
 * Replaces `navigator.bluetooth` with a simulated device. Runs inside the page, so it can't use anything from outside.
 */
export function playDevice(): PlayedDevice {
  let near = true
  const played: PlayedDevice = {
    commands: [],
    running: false,
    answer: command => [command],
    get isConnected() {
      return gatt.connected
    },
    get near() {
      return near
    },
    set near(isNear) {
      near = isNear
      if (!isNear) gatt.disconnect()
    },
  }

  const fromDevice = {
    value: new DataView(new ArrayBuffer(0)),
    notifies: false,
    oncharacteristicvaluechanged() {},
    startNotifications: async () => void (fromDevice.notifies = true),
  }
  const toDevice = {
    async writeValueWithoutResponse(frame: Uint8Array) {
      if (!gatt.connected) throw new DOMException('GATT Server is disconnected.', 'NetworkError')
      const [, , command] = frame
      played.commands.push(command)
      for (const response of played.answer(command)) {
        if (response === 3) played.running = true
        if (response === 4) played.running = false
        // The response is the same frame, marked as sent by the device, with a new checksum in the last byte.
        const bytes = Uint8Array.from(frame)
        bytes.set([response, 1], 2)
        bytes[19] = bytes.subarray(0, 19).reduce((sum, byte) => sum + byte, 0)
        setTimeout(() => {
          fromDevice.value = new DataView(bytes.buffer)
          if (gatt.connected && fromDevice.notifies) fromDevice.oncharacteristicvaluechanged()
        }, 20)
      }
    },
  }
  const gatt = {
    connected: false,
    async connect() {
      if (!near) throw new DOMException('Connection attempt failed.', 'NetworkError')
      gatt.connected = true
    },
    disconnect() {
      if (!gatt.connected) return
      gatt.connected = fromDevice.notifies = false
      device.ongattserverdisconnected()
    },
    getPrimaryService: async () => ({
      getCharacteristic: async (id: string) => (id.startsWith('0000ff01') ? toDevice : fromDevice),
    }),
  }
  const device = { gatt, ongattserverdisconnected() {} }
  const bluetooth = {
    getAvailability: async () => true,
    async requestDevice() {
      if (!near) throw new DOMException('User cancelled the requestDevice() chooser.', 'NotFoundError')
      return device
    },
  }
  Object.defineProperty(navigator, 'bluetooth', { value: bluetooth, configurable: true })
  return played
}

/**
 * Puts a simulated device near a page that isn't open yet. Returns a function that reads or changes its state:
 * `device('running')`, `device('near = false')`.
 */
export async function addDevice(page: Page) {
  await page.addInitScript(`window.played = (${playDevice})()`)
  return <T>(expression: string) => page.evaluate<T>(`played.${expression}`)
}
