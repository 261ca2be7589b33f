// Switches the listed devices to another carrier one after another, and copies their IMEI numbers.
import { onBeforeUnmount, ref, type Ref } from 'vue'
import { GetDeviceInfoFromPm } from '@/api/device'
import { texts } from '@/api/failure'
import { ChangeDeviceNetwork, type Isp } from '@/api/platform'
import { load, mutate } from '@/api/run-call'
import { toast } from '@/platform/feedback'
import { copyText } from '@/platform/host'
import { isDigits } from '@/utils/checks'
import { toRecord } from '@/utils/values'

export interface NetChangeEntry {
  /** The device number. If it was scanned, it can be any text. */
  device_id: string
  /** The result of the switch. Empty until then. */
  msg: string
}

export const INVALID_NUMBER = '请输入正确的设备号'
export const CHANGED = '切换完成'

/**
 * Switches the devices one after another. `target` is called for each device, so if the operator chooses another data
 * plan meanwhile, the remaining devices get that one.
 */
export function useChanges(deviceList: Ref<NetChangeEntry[]>, target: () => { pricingId: string; isp: Isp }) {
  const isSwitching = ref(false)
  /** The device that is being switched, and the number of devices that are done. */
  const deviceId = ref('')
  const currentDeviceIndex = ref(0)

  async function change(device_id: string) {
    // The device number becomes part of the request's URL, so it must not contain anything but digits.
    if (!isDigits(device_id)) return INVALID_NUMBER
    const send = () => ChangeDeviceNetwork({ device_id, ...target() })
    const { ok, text, kind } = await mutate(send, { recordId: device_id, silent: true })
    return ok ? CHANGED : kind === 'unanswered' ? texts.lost : text
  }

  async function start() {
    const list = deviceList.value
    for (const entry of list) entry.msg = ''
    currentDeviceIndex.value = 0
    isSwitching.value = true
    // The loop includes devices that are added to the list meanwhile.
    for (const entry of list) {
      deviceId.value = entry.device_id
      entry.msg = await change(entry.device_id)
      if (!isSwitching.value) return
      currentDeviceIndex.value++
    }
    deviceId.value = ''
    isSwitching.value = false
    const failedCount = list.filter(({ msg }) => msg !== CHANGED).length
    if (failedCount) toast(`操作完成，${failedCount}台请核对`, { icon: 'error' })
    else toast('操作完成', { icon: 'success' })
  }

  // Stop when the operator leaves the page, because they wouldn't see the results of the remaining devices.
  onBeforeUnmount(() => {
    const remainingCount = deviceList.value.length - currentDeviceIndex.value - 1
    if (isSwitching.value && remainingCount) toast(`已停止切换，剩余${remainingCount}台设备未切换`)
    isSwitching.value = false
  })

  return { isSwitching, deviceId, currentDeviceIndex, start }
}

async function lookUp({ device_id }: NetChangeEntry) {
  const { value, text } = await load(() => GetDeviceInfoFromPm({ device_id }), { silent: true })
  const device = toRecord<{ device_id: number; imei: string }>(value)
  return { device_id, text, line: device.device_id && `${device.device_id}   ${device.imei ?? ''}\r\n` }
}

/**
 * Copies the device numbers with their IMEI numbers to the clipboard, one device per line. A toast names the devices
 * that weren't found.
 */
export async function copyImei(deviceList: NetChangeEntry[]) {
  const all = await Promise.all(deviceList.map(lookUp))
  const foundDevices = all.filter(({ line }) => line)
  if (!foundDevices.length) return toast(all[0].text || '复制失败')
  const missing = all.filter(({ line }) => !line).map(({ device_id }) => device_id)
  await copyText(
    foundDevices.map(({ line }) => line).join(''),
    missing.length ? `已复制，未查到${missing.join('、')}` : '已复制到系统剪切板，请自行粘贴',
  )
}
