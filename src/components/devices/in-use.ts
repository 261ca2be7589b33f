// A restart or a reset ends whatever somebody does with a device. Nobody loses that unasked.
import { load } from '@/api/act'
import { GetDeviceDetailById, type DeviceRow } from '@/api/device'
import { within } from '@/api/failure'
import { ask, feedback, toast } from '@/platform/feedback'

/** What is asked before something is done to a device. */
export const questions = {
  设备维护: '确定设置该设备维护吗?',
  取消维护: '确定取消该设备维护吗?',
  设备复位: '确定将该设备复位吗?',
  解除报警: '确定为该设备解除报警吗?',
  重启设备: '确定将该设备重启吗?',
}

/** Somebody can have begun since the page was loaded. Where no answer comes, nobody knows. */
export async function isUsed(
  look: () => Promise<DeviceRow | undefined>,
  showing?: { busy: string; masked: boolean },
) {
  const { value } = await load(() => within(5000, look()), { ...showing, silent: true })
  return !value || value.consume_status === 2
}

/** For the restart that follows a save: whoever puts it off has saved all the same. */
export async function mayRestart(device_id: number | string) {
  if (!(await isUsed(() => GetDeviceDetailById({ id: device_id })))) return true
  // What was saved is told right before: the question takes its place.
  feedback.toast = null
  const restarts = await ask(`设备${device_id}可能正在使用\n${questions.重启设备}`)
  if (!restarts) toast(`设备${device_id}已保存，还需重启`, { duration: 5000 })
  return restarts
}
