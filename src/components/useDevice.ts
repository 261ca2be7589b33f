import { GetDeviceDetailById } from '@/api/device'
import { fetched } from './fetched'

/** One device of the project, by its number. A page where its state counts gives the `topic`. */
export const useDevice = (id?: string, topic?: 'device') =>
  fetched(
    id ? () => GetDeviceDetailById({ id }) : undefined,
    {},
    { is: ({ device_id }) => !!device_id, topic },
  )
