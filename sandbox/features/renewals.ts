// The data cards of devices on a mobile network: they must be paid for before they end.
import { answer } from '../answer'
import type { Project } from '../data'
import { daysAgo } from '../seed'
import { devicesOf, networkOf } from './devices'

/** Its cards were all bought together, and end next week. */
const isDue = (project: Project) => project.projectname === '梅园学生公寓'

answer('expiredStatistics', {}, ({ project }) => ({
  total_count: isDue(project)
    ? devicesOf(project).filter(({ device_id }) => networkOf(device_id) === 6).length
    : 0,
  expiration_time: isDue(project) ? `${daysAgo(-7).slice(0, 10)} 23:59:59` : '',
}))
