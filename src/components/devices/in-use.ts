// A restart or a reset interrupts a resident who is using the device. So the operator is asked first if it is in use.
import { GetDeviceDetailById, type DeviceRow } from '@/api/device'
import { withTimeout } from '@/api/failure'
import { load } from '@/api/run-call'
import { askOperator, feedback, toast } from '@/platform/feedback'

/** The questions before operations on a device. */
export const questions = {
  设备维护: '确定设置该设备维护吗?',
  取消维护: '确定取消该设备维护吗?',
  设备复位: '确定将该设备复位吗?',
  解除报警: '确定为该设备解除报警吗?',
  重启设备: '确定将该设备重启吗?',
}

/** Whether the device is in use at the moment. If that can't be found out within 5 seconds, it is assumed to be. */
export async function isUsed(
  loadDevice: () => Promise<DeviceRow | undefined>,
  indicator?: { busy: string; masked: boolean },
) {
  const { value } = await load(() => withTimeout(5000, loadDevice()), { ...indicator, silent: true })
  return !value || value.consume_status === 2
}

/**
 * Returns whether to restart a device after its settings were saved. If it may be in use, asks the operator first, and
 * reminds them of the restart if they decline.
 */
export async function mayRestart(device_id: number | string) {
  if (!(await isUsed(() => GetDeviceDetailById({ id: device_id })))) return true
  // Hide the toast about the saved settings, because it would cover the question.
  feedback.toast = null
  const isConfirmed = await askOperator(`设备${device_id}可能正在使用\n${questions.重启设备}`)
  if (!isConfirmed) toast(`设备${device_id}已保存，还需重启`, { duration: 5000 })
  return isConfirmed
}
