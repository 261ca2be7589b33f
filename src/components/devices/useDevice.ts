// One device of the project, by its number: nothing is ever done to another one.
import { watch } from 'vue'
import { GetDeviceDetailById } from '@/api/device'
import { changed } from '@/platform/events'
import { onPageShow } from '@/platform/page'
import { fetched } from '../fetched'

/** Where the device's state counts, the page gives the `topic`; where its record isn't enough, a way to `read` more. */
export const useDevice = (id?: string, topic?: 'device', read = GetDeviceDetailById) =>
  fetched(id ? () => read({ id }) : undefined, {}, { is: ({ device_id }) => device_id === Number(id), topic })

/** The same for a page that is about it: as it is now, whenever the page is seen. */
export function useShownDevice(id?: string) {
  const device = useDevice(id, 'device')
  onPageShow(() => device.loading || device.reload())
  // What came of an operation, and what has changed by itself meanwhile, shows on the lists below, too.
  watch(
    () => device.value,
    (now, before) => now && before && changed('device', now),
  )
  return device
}
