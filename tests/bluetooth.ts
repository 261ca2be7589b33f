// A device for a browser's Bluetooth, which a test plays.
import type { Page } from 'playwright-core'

export interface PlayedDevice {
  /** Those of the frames that it heard, in their order. */
  commands: number[]
  /** Between the start of an order and its end. */
  running: boolean
  /** The commands that it answers one with: none when it is silent, 240 for what it can't read. */
  answer(command: number): number[]
  /** Nobody else can speak to it. */
  readonly linked: boolean
  /** Out of reach, it is lost, and can't be connected. */
  near: boolean
}

/** Puts it where a page looks for Bluetooth. It runs inside the page, so it knows nothing from outside. */
export function playDevice(): PlayedDevice {
  let near = true
  const played: PlayedDevice = {
    commands: [],
    running: false,
    answer: command => [command],
    get linked() {
      return gatt.connected
    },
    get near() {
      return near
    },
    set near(is) {
      near = is
      if (!is) gatt.disconnect()
    },
  }

  const voice = {
    value: new DataView(new ArrayBuffer(0)),
    listened: false,
    oncharacteristicvaluechanged() {},
    startNotifications: async () => void (voice.listened = true),
  }
  const mouth = {
    async writeValueWithoutResponse(said: Uint8Array) {
      if (!gatt.connected) throw new DOMException('GATT Server is disconnected.', 'NetworkError')
      const [, , command] = said
      played.commands.push(command)
      for (const each of played.answer(command)) {
        if (each === 3) played.running = true
        if (each === 4) played.running = false
        // The same frame, spoken by the device, with the sum of its bytes at the end.
        const bytes = Uint8Array.from(said)
        bytes.set([each, 1], 2)
        bytes[19] = bytes.subarray(0, 19).reduce((sum, byte) => sum + byte, 0)
        setTimeout(() => {
          voice.value = new DataView(bytes.buffer)
          if (gatt.connected && voice.listened) voice.oncharacteristicvaluechanged()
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
      gatt.connected = voice.listened = false
      device.ongattserverdisconnected()
    },
    getPrimaryService: async () => ({
      getCharacteristic: async (id: string) => (id.startsWith('0000ff01') ? mouth : voice),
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

/** Puts it near a page that is still to be opened. A test asks and tells it: `device('running')`, `device('near = false')`. */
export async function deviceNear(page: Page) {
  await page.addInitScript(`window.played = (${playDevice})()`)
  return <T>(what: string) => page.evaluate<T>(`played.${what}`)
}
