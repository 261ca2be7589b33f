// What the diagram of a hot-water plant shows. Its page reads the replies; they are only passed on here.
import { call, SOON } from './call'

type Get = { device_id: string }

/** On a connection that hangs, the next poll is worth more than this one. */
export const GetPlantDiagram = {
  unit_info: call<Get>('unit_info', { patience: SOON }),
  get_unit_data: call<Get>('get_unit_data', { patience: SOON }),
}
