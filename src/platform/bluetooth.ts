// Connects to devices nearby over Bluetooth. The code for browsers is in this file, because they only allow it directly
// after a tap, without waiting for an import. The code for the phone shell is in bluetooth-shell.ts.
/// <reference types="web-bluetooth" />
import { pause } from '@/utils/timing'
import { host } from './host'

const identifier = (short: string) => `0000${short}-0000-1000-8000-00805f9b34fb`
export const SERVICE = identifier('ff12')
export const WRITE = identifier('ff01')
export const NOTIFY = identifier('ff02')

/** Timeout for connecting, in ms. */
export const CONNECT_TIMEOUT = 10_000

export interface BluetoothTarget {
  /** The address that Android connects to. */
  address: string
  /** The name by which a browser lists the device. */
  name: string
  /** Recognises the device by the name that it broadcasts. Needed on iOS, which hides the addresses. */
  matches(name: string): boolean
}

export interface Listeners {
  onMessage(value: DataView): void
  onDisconnect(): void
}

/** A connected device. */
export interface BluetoothConnection {
  write(bytes: Uint8Array<ArrayBuffer>): Promise<void>
  close(): Promise<void>
}

export class BluetoothError extends Error {
  constructor(readonly reason: 'missing' | 'forbidden' | 'off' | 'not found' | 'timeout') {
    super(reason)
  }
}

/** Call it directly after a tap. Otherwise a browser doesn't let the operator choose a device. */
export async function connectBluetooth(target: BluetoothTarget, listeners: Listeners) {
  if (!host.bluetooth) return connectInBrowser(target, listeners)
  const shell = await host.bluetooth()
  return shell.connectBluetooth(target, listeners)
}

/** The devices that the operator has chosen, so that they needn't choose again after a lost connection. */
const chosenDevices = new Map<string, BluetoothDevice>()

async function choose(name: string) {
  const { bluetooth } = navigator
  if (!bluetooth) throw new BluetoothError('missing')
  try {
    const device = await bluetooth.requestDevice({ filters: [{ name }], optionalServices: [SERVICE] })
    chosenDevices.set(name, device)
    return device
  } catch {
    throw new BluetoothError((await bluetooth.getAvailability()) ? 'not found' : 'off')
  }
}

async function connectInBrowser(
  { name }: BluetoothTarget,
  { onMessage, onDisconnect }: Listeners,
): Promise<BluetoothConnection> {
  const device = chosenDevices.get(name) ?? (await choose(name))
  const gatt = device.gatt!
  const failAfterTimeout = async () => {
    await pause(CONNECT_TIMEOUT)
    throw new BluetoothError('timeout')
  }
  try {
    await Promise.race([gatt.connect(), failAfterTimeout()])
    device.ongattserverdisconnected = onDisconnect
    const service = await gatt.getPrimaryService(SERVICE)
    const toDevice = await service.getCharacteristic(WRITE)
    const fromDevice = await service.getCharacteristic(NOTIFY)
    fromDevice.oncharacteristicvaluechanged = () => onMessage(fromDevice.value!)
    await fromDevice.startNotifications()
    return {
      write: bytes => toDevice.writeValueWithoutResponse(bytes),
      close: async () => gatt.disconnect(),
    }
  } catch (error) {
    gatt.disconnect()
    throw error
  }
}
