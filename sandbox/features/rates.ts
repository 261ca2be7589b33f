// What a project charges: the rate profiles of its devices.
import { answer } from '../answer'
import { isEmpty, type Project } from '../data'
import { bit, text, word } from '../fields'
import { guid, perProject } from '../seed'

const profiles = [
  { rate_name: '热水按量', charge_mode: 1, value: 10 },
  { rate_name: '热水计时', charge_mode: 0, value: 60 },
  { rate_name: '饮水按量', charge_mode: 1, value: 1 },
  { rate_name: '洗衣标准', charge_mode: 2, value: 1 },
]

export const ratesOf = perProject('rates', (dice, project) =>
  (isEmpty(project) ? [] : profiles).map((profile, i) => ({
    ...profile,
    id: guid('rate', project.projectappid, profile.rate_name),
    net_type: 1,
    is_default: i === 0 ? 1 : 0,
    company_name: '清源',
    charge_unit: 1,
    price: (5 + dice(95)) / 100,
    pluse: 330 + dice(200),
    gateways: '',
  })),
)

const named = (project: Project, part: string) =>
  ratesOf(project).filter(({ rate_name }) => rate_name.includes(part))

answer('deviceratelist', { rate_name: text, load_gateways: bit }, ({ fields, project }) =>
  named(project, fields.rate_name),
)
answer(
  'GetGprsDeviceRateList',
  { rate_name: text, load_gateways: word('1'), load_device_group: word('1') },
  ({ fields, project }) => named(project, fields.rate_name),
)
