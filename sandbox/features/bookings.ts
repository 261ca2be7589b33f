// The times at which devices can be booked.
import type { UseTimeDelete, UseTimeList, UseTimePeriod } from '../../src/api/booking'
import { answer } from '../answer'
import { isEmpty } from '../data'
import { oneOf, text } from '../fields'
import { refuse } from '../protocol'
import { guid, perProject } from '../seed'

/** The kinds of use; see `UseTimePeriod`. The app doesn't know the code 4. */
const kinds = [1, 2, 0, 5, 6, 7, 4]

/**
 * The id is derived from the project and the kind of use, so it doesn't depend on the position in
 * the list.
 */
const periodsOf = perProject('use time periods', (dice, project): Required<UseTimePeriod>[] =>
  (isEmpty(project) ? [] : kinds).map(device_type => ({
    id: guid('use time period', project.projectappid, String(device_type)),
    device_type,
    missed_count: dice(5),
  })),
)

answer<typeof UseTimeList>()('useTimeList', { type: oneOf('1') }, ({ project }) => {
  const periods = periodsOf(project)
  // An empty list is answered as the text '[]' instead of an array. This also happens once all
  // periods have been deleted.
  return periods.length ? periods : '[]'
})

answer<typeof UseTimeDelete>()('useTimeDelete', { id: text }, ({ fields, project }) => {
  const periods = periodsOf(project)
  const at = periods.findIndex(({ id }) => id === fields.id)
  // Must come before the `splice`, which would take -1 as the last period and delete that one.
  if (at < 0) refuse('info_not_exist')
  periods.splice(at, 1)
})
