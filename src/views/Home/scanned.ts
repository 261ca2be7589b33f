// Handles a code that was scanned on the home page. It belongs to a device, or to a web page on which the operator
// wants to sign in.
import { Failure } from '@/api/failure'
import { AuthConfirmed, AuthScanned, ConfirmLogin, ScanCode } from '@/api/platform'
import { mutate } from '@/api/run-call'
import { scan } from '@/components/scan'
import { toast } from '@/platform/feedback'
import { currentForm, openPage, openUnchecked } from '@/platform/pages'
import { queryValue, readDeviceNumber } from '@/utils/codes'

const UNREADABLE = '二维码识别失败,请重新扫描~'

export interface WebRequest {
  /** What the web page asks for: to sign in, or to authorise an action. */
  name: '登录' | '鉴权'
  /** Tells the platform that the code was scanned. The web page then waits for the confirmation. */
  reportScan(): Promise<unknown>
  confirm(): Promise<unknown>
}

function webRequest(code: string): WebRequest {
  if (queryValue(code, 'action') !== 'admin_auth')
    return { name: '登录', reportScan: () => ScanCode({ code }), confirm: () => ConfirmLogin({ code }) }
  const fields = { code, ticket: queryValue(code, 'ticket') ?? '' }
  return { name: '鉴权', reportScan: () => AuthScanned(fields), confirm: () => AuthConfirmed(fields) }
}

export async function scanAndOpen() {
  const { text, error } = await scan('QR')
  if (error) toast('二维码识别失败!', { icon: 'error' })
  if (!text) return

  const { deviceId: id } = readDeviceNumber(text)
  if (id) return openUnchecked('/pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail', { id })
  if (!text.includes('http')) return toast(UNREADABLE)

  const request = webRequest(text)
  const sendScan = () =>
    request.reportScan().catch((error: Failure) => {
      throw error.message === '参数错误' ? new Failure(UNREADABLE, 'refused') : error
    })
  const form = currentForm()
  const { ok } = await mutate(sendScan, { busy: '加载中...' })
  // If the operator has opened another page meanwhile, they might confirm by mistake.
  if (ok && form === currentForm()) return openPage('/views/Home/ScanConfirm/ScanConfirm', { request })
}
