import { ref } from 'vue'
import { load } from '@/api/act'
import { GetDeviceInfoFromPm } from '@/api/device'
import { networksOf, type DeviceForm } from '@/components/devices/device-form'

/** The kind of network that the form's device is on. The platform knows it by the device's number. */
export function useNetType(form: DeviceForm) {
  const netType = ref<number>()
  /** Nothing: it failed. */
  let asked: string | undefined = ''
  let answer = Promise.resolve<number | undefined>(0)

  /** Asks once for each number, and again after a failure. 0: nobody knows; nothing: it failed, as a toast says. */
  function lookUp() {
    if (asked !== form.device_id) {
      asked = form.device_id
      netType.value = undefined
      answer = asked ? ask(asked) : Promise.resolve(0)
    }
    return answer
  }

  async function ask(device_id: string) {
    const call = () => GetDeviceInfoFromPm({ device_id })
    const { ok, value } = await load(call, { busy: '加载中...' })
    // Another number stands there by now.
    if (asked !== device_id) return 0
    const found = value?.net_type
    if (!found) {
      asked = undefined
      return ok ? 0 : undefined
    }
    netType.value = found
    if (!networksOf(found).some(({ value }) => value === form.primary_consume_net_type))
      form.primary_consume_net_type = 0
    return found
  }

  return { netType, lookUp }
}
