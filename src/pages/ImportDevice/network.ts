import { ref } from 'vue'
import { GetDeviceInfoFromPm } from '@/api/device'
import { load } from '@/api/run-call'
import { networksOf, type DeviceForm } from '@/components/devices/device-form'

/** Looks up the network type of the device in the form. The platform knows it by the device number. */
export function useNetType(form: DeviceForm) {
  const netType = ref<number>()
  /** The device number of the last request. Undefined if that found nothing, so that the next call tries again. */
  let requestedId: string | undefined = ''
  let result = Promise.resolve<number | undefined>(0)

  /**
   * Loads the network type, unless it is known already. Resolves to 0 if the platform doesn't know it, and to undefined
   * if the request has failed. A toast has shown the reason then.
   */
  function lookUp() {
    if (requestedId !== form.device_id) {
      requestedId = form.device_id
      netType.value = undefined
      result = requestedId ? loadNetType(requestedId) : Promise.resolve(0)
    }
    return result
  }

  async function loadNetType(device_id: string) {
    const call = () => GetDeviceInfoFromPm({ device_id })
    const { ok, value } = await load(call, { busy: '加载中...' })
    // The operator has entered another number meanwhile.
    if (requestedId !== device_id) return 0
    const found = value?.net_type
    if (!found) {
      requestedId = undefined
      return ok ? 0 : undefined
    }
    netType.value = found
    if (!networksOf(found).some(({ value }) => value === form.primary_consume_net_type))
      form.primary_consume_net_type = 0
    return found
  }

  return { netType, lookUp }
}
