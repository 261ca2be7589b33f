// What the project's orders add up to.
import { answer } from '../answer'
import { isEmpty } from '../data'
import { text } from '../fields'
import { perProject } from '../seed'

const channels = perProject('pay channels', (dice, project) =>
  isEmpty(project) ? [] : [0, 1].map(pay_channel => ({ pay_channel, count: 200 + dice(3000) })),
)

answer('consumepaychanneldistribution', { start: text, end: text, device_type: text }, ({ project }) =>
  channels(project),
)
