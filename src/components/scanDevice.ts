import { readDeviceNumber } from '@/utils/codes'
import { scan, type Scanned } from './scan'

/** Scans the code of a device for its number, and whether the device is only added together with its IMEI. */
export async function scanDevice(): Promise<Scanned & { isIMEI?: boolean }> {
  const { text } = await scan('QR')
  if (!text) return {}
  const { deviceId, isIMEI } = readDeviceNumber(text)
  return deviceId ? { text: String(deviceId), isIMEI } : { error: '二维码识别失败,请重新扫描' }
}
