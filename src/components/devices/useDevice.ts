// Loads a device of the project by its number. Ignores a response that is about another device, so that nobody operates
// the wrong one.
import { watch } from 'vue'
import { GetDeviceDetailById } from '@/api/device'
import { notifyChanged } from '@/platform/events'
import { onPageShow } from '@/platform/page'
import { useAsyncData } from '../useAsyncData'

/** Pass the `topic` if the page must reload when the device changes, and `read` if it needs more than its record. */
export const useDevice = (id?: string, topic?: 'device', read = GetDeviceDetailById) =>
  useAsyncData(
    id ? () => read({ id }) : undefined,
    {},
    { isFound: ({ device_id }) => device_id === Number(id), topic },
  )

/** The same for the device's own page. Reloads the device whenever the page becomes visible. */
export function useShownDevice(id?: string) {
  const device = useDevice(id, 'device')
  onPageShow(() => device.loading || device.reload())
  // Update the lists below this page, too, after an operation or if the device has changed by itself.
  watch(
    () => device.value,
    (now, before) => now && before && notifyChanged('device', now),
  )
  return device
}
