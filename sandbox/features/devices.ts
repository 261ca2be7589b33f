// Devices, as far as the platform moves and restarts them.
import { answer, needs } from '../answer'
import { bit, optional, text, whole } from '../fields'
import { refuse } from '../wire'

answer(
  'joinproject',
  { device_id: whole, app_id: text, force: bit },
  needs(23, ({ fields, projects }) => {
    if (!projects.some(({ projectappid }) => projectappid === fields.app_id)) refuse('项目不存在')
  }),
)

answer(
  'rebootdevice',
  { device_id: whole, force: bit, reconnect: optional(bit) },
  needs(23, () => {}),
)
