// Scanning a code: whatever page wants one asks here.
import type { CodeKind } from '@/platform/codes'
import { openPage, topPage } from '@/platform/pages'
import { readCardId, readDeviceNumber } from '@/utils/codes'

const SCANNER = '/pages/ScanCodeModel/ScanCodeModel'

/** The text of a code, or why there is none. Neither: the operator went back. */
export interface Scanned {
  text?: string
  error?: string
}

let waiting: ((scanned: Scanned) => void) | undefined

/** Opens the scanner, and answers once it is gone. */
export async function scan(type: CodeKind) {
  if (waiting) return {}
  const scanned = new Promise<Scanned>(resolve => (waiting = resolve))
  await openPage(SCANNER, { type })
  // It stays closed without a connection.
  if (topPage.value?.path !== SCANNER) scannerClosed({})
  return scanned
}

/** The scanner says what came of it. */
export function scannerClosed(scanned: Scanned) {
  waiting?.(scanned)
  waiting = undefined
}

/** Scans the id of a cloud card. */
export async function scanCard(): Promise<Scanned> {
  const { text } = await scan('QR')
  const id = text && readCardId(text)
  return id ? { text: id } : { error: text ? '二维码识别失败，请重新扫描' : '扫描失败，请重新扫描' }
}

/** Scans the code of a device for its number, and whether the device is only added together with its IMEI. */
export async function scanDevice(): Promise<Scanned & { isIMEI?: boolean }> {
  const { text } = await scan('QR')
  if (!text) return {}
  const { deviceId, isIMEI } = readDeviceNumber(text)
  return deviceId ? { text: String(deviceId), isIMEI } : { error: '二维码识别失败,请重新扫描' }
}
