// Bluetooth in the phone shell.
import { Capacitor } from '@capacitor/core'
import { BleClient, ScanMode } from '@capacitor-community/bluetooth-le'
import { pause } from '@/utils/timing'
import {
  BluetoothError,
  CONNECT_TIMEOUT,
  NOTIFY,
  SERVICE,
  WRITE,
  type BluetoothConnection,
  type BluetoothTarget,
  type Listeners,
} from './bluetooth'

/** Scans for devices nearby until the wanted one is found or the time is up. */
async function find({ address, matches }: BluetoothTarget, timeout: number) {
  // The promise below replaces this function at once, before the scan starts, so no result can
  // come too early.
  let resolveId = (_id: string) => {}
  const id = new Promise<string>(resolve => (resolveId = resolve))
  const options = { allowDuplicates: true, scanMode: ScanMode.SCAN_MODE_LOW_LATENCY }
  await BleClient.requestLEScan(options, ({ device: { deviceId, name = '' }, localName = name }) => {
    // With duplicates allowed, a device can be reported repeatedly. Only the first match counts,
    // because a promise settles once.
    if (deviceId === address || matches(localName)) resolveId(deviceId)
  })
  try {
    return await Promise.race([id, pause(timeout).then(() => undefined)])
  } finally {
    // Runs after a match, after the timeout and after an error, and is awaited, so connecting
    // starts only once the scan has been stopped.
    await BleClient.stopLEScan()
  }
}

/**
 * Initializes, checks that Bluetooth is on, scans, connects and then subscribes to messages.
 * Failures that it recognises become a `BluetoothError` with a reason; others are passed on
 * unchanged.
 */
export async function connectBluetooth(
  target: BluetoothTarget,
  { onMessage, onDisconnect }: Listeners,
): Promise<BluetoothConnection> {
  try {
    await BleClient.initialize({ androidNeverForLocation: true })
  } catch {
    throw new BluetoothError('forbidden')
  }
  if (!(await BleClient.isEnabled())) throw new BluetoothError('off')

  const isIos = Capacitor.getPlatform() === 'ios'
  // Android can also connect to a device that the scan hasn't found, but less reliably.
  const id = (await find(target, isIos ? CONNECT_TIMEOUT : 3000)) ?? (isIos ? undefined : target.address)
  if (!id) throw new BluetoothError('not found')
  try {
    await BleClient.connect(id, onDisconnect, { timeout: CONNECT_TIMEOUT })
  } catch (error) {
    throw /timeout/i.test(String(error)) ? new BluetoothError('timeout') : error
  }
  const close = () => BleClient.disconnect(id)
  try {
    await BleClient.startNotifications(id, SERVICE, NOTIFY, onMessage)
  } catch (error) {
    // The device is already connected here, but the caller hasn't received a `close` yet, so
    // nobody else could end the connection.
    await close()
    throw error
  }
  return {
    write: bytes => BleClient.writeWithoutResponse(id, SERVICE, WRITE, new DataView(bytes.buffer)),
    close,
  }
}
