// Scans a code for a page.
import type { CodeKind } from '@/platform/codes'
import { openPage, topPage } from '@/platform/pages'
import { readCardId, readDeviceNumber } from '@/utils/codes'

const SCANNER = '/pages/ScanCodeModel/ScanCodeModel'

/** The content of a code, or an error. Neither if the operator went back. */
export interface Scanned {
  text?: string
  error?: string
}

let finishScan: ((result: Scanned) => void) | undefined

/** Opens the scanner. Resolves when it is closed. */
export async function scan(type: CodeKind) {
  if (finishScan) return {}
  const result = new Promise<Scanned>(resolve => (finishScan = resolve))
  await openPage(SCANNER, { type })
  // The scanner couldn't be opened, e.g. without a connection.
  if (topPage.value?.path !== SCANNER) scannerClosed({})
  return result
}

/** Called by the scanner with its result. */
export function scannerClosed(result: Scanned) {
  finishScan?.(result)
  finishScan = undefined
}

/** Scans a cloud card for its id. */
export async function scanCard(): Promise<Scanned> {
  const { text } = await scan('QR')
  const id = text && readCardId(text)
  return id ? { text: id } : { error: text ? '二维码识别失败，请重新扫描' : '扫描失败，请重新扫描' }
}

/** Scans a device's code for its number. `isIMEI`: the device can only be added together with its IMEI. */
export async function scanDevice(): Promise<Scanned & { isIMEI?: boolean }> {
  const { text } = await scan('QR')
  if (!text) return {}
  const { deviceId, isIMEI } = readDeviceNumber(text)
  return deviceId ? { text: String(deviceId), isIMEI } : { error: '二维码识别失败,请重新扫描' }
}
