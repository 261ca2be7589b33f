// Bluetooth in the phone shell.
import { Capacitor } from '@capacitor/core'
import { BleClient, ScanMode } from '@capacitor-community/bluetooth-le'
import { pause } from '@/utils/timing'
import {
  BluetoothError,
  CONNECTING,
  NOTIFY,
  SERVICE,
  WRITE,
  type BluetoothConnection,
  type BluetoothTarget,
  type Listeners,
} from './bluetooth'

/** Scans for devices nearby until the wanted one is found or the time is up. */
async function find({ address, matches }: BluetoothTarget, timeout: number) {
  let found = (_id: string) => {}
  const id = new Promise<string>(resolve => (found = resolve))
  const options = { allowDuplicates: true, scanMode: ScanMode.SCAN_MODE_LOW_LATENCY }
  await BleClient.requestLEScan(options, ({ device: { deviceId, name = '' }, localName = name }) => {
    if (deviceId === address || matches(localName)) found(deviceId)
  })
  try {
    return await Promise.race([id, pause(timeout).then(() => undefined)])
  } finally {
    await BleClient.stopLEScan()
  }
}

export async function connectBluetooth(
  wanted: BluetoothTarget,
  { onMessage, onDisconnect }: Listeners,
): Promise<BluetoothConnection> {
  try {
    await BleClient.initialize({ androidNeverForLocation: true })
  } catch {
    throw new BluetoothError('forbidden')
  }
  if (!(await BleClient.isEnabled())) throw new BluetoothError('off')

  const ios = Capacitor.getPlatform() === 'ios'
  // Android can also connect to a device that the scan hasn't found, but less reliably.
  const id = (await find(wanted, ios ? CONNECTING : 3000)) ?? (ios ? undefined : wanted.address)
  if (!id) throw new BluetoothError('not found')
  try {
    await BleClient.connect(id, onDisconnect, { timeout: CONNECTING })
  } catch (error) {
    throw /timeout/i.test(String(error)) ? new BluetoothError('timeout') : error
  }
  const close = () => BleClient.disconnect(id)
  try {
    await BleClient.startNotifications(id, SERVICE, NOTIFY, onMessage)
  } catch (error) {
    await close()
    throw error
  }
  return {
    write: bytes => BleClient.writeWithoutResponse(id, SERVICE, WRITE, new DataView(bytes.buffer)),
    close,
  }
}
