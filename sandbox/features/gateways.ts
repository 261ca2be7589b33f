// Gateways: all of them for the managers of the platform, and those of a project for its operators.
import type { GatewayRow, GetGatewayList, ModifyGateway, ModifyGatewayRate } from '../../src/api/gateway'
import type { GatewayRowPm, GetGatewayListPm, GetGatewayPm, RebootGateway } from '../../src/api/platform'
import { answer, needs, type Reply } from '../answer'
import { isQuiet, type Project } from '../data'
import { integer, oneOf, text, type Fields } from '../fields'
import { paginate, refuse } from '../protocol'
import { addSeconds, daysAgo, noise, perProject } from '../seed'
import { devicesOf, gatewayOf, type Device } from './devices'
import { ratesOf } from './rates'

interface Settings {
  name: string
  description: string
  /**
   * May be empty or refer to a profile that no longer exists. The project's list then shows a
   * fixed fallback name.
   */
  rate_id: string
}

interface Gateway extends Settings {
  /** The gateway's record on the platform. */
  row: GatewayRowPm
}

/**
 * The settings that operators have changed, by the gateway's number. Everything else is derived from the gateway's
 * devices.
 */
const settingsOf = perProject('gateways', () => new Map<number, Partial<Settings>>())

/** The names of some gateways. The others are named after their place. */
const names: Record<number, string> = {
  1: '留学生公寓东楼地下一层热水机房（含值班室、公共淋浴区及冬季供暖备用设备间）',
  2: '留学生公寓-西楼地下一层热水机房',
  6: '',
}

/**
 * How many minutes ago a gateway sent its last heartbeat. Most are online, one has just gone offline, and some have
 * been offline for days.
 */
const offlineMinutes = (at: number) => (at === 3 ? 61 : at % 7 === 3 ? 3 * 24 * 60 : at % 9)

/**
 * Builds the gateways anew on each call, so changing a returned object has no lasting effect;
 * changes must go through `changeSettings`. A gateway exists only if a device refers to it. Its
 * position, `at`, follows the order in which the devices first mention it, and decides its sample
 * name, rate and state. Reordering the devices therefore reshuffles these.
 */
export function gatewaysOf(project: Project): Gateway[] {
  const devicesByGateway = new Map<number, Device[]>()
  for (const device of devicesOf(project)) {
    const gatewayid = gatewayOf(device.device_id)
    // Devices without a gateway are left out.
    if (gatewayid) devicesByGateway.set(gatewayid, [...(devicesByGateway.get(gatewayid) ?? []), device])
  }
  const rates = ratesOf(project).filter(({ net_type }) => net_type === 1)
  const allOnline = isQuiet(project)
  return [...devicesByGateway].map(([gatewayid, devices], at) => {
    // Uses the first device that has a place. If none has one, the empty object leaves `building`
    // undefined and the name falls back to a general one.
    const { building, floor } = devices.find(({ place }) => place)?.place ?? {}
    // Returns a whole number from 0 to `limit - 1`. The same gateway and `which` give the same
    // number again, so each property needs its own `which` to vary independently.
    const random = (limit: number, which: number) => Math.floor(limit * noise(gatewayid, which))
    // Even, from 0 to 98. The receiving channel is normally 2 higher and thus even as well.
    const channel = 2 * random(50, 1)
    // The stored changes come last so that they override the samples. `??` lets the empty sample
    // name at position 6 through, where `||` would replace it.
    const settings = {
      name: names[at] ?? (building ? building.name + floor!.name : '热水机组'),
      description: at % 5 === 1 ? '天线已移到走廊尽头的窗边，雨天信号仍弱，等厂家换增益天线' : '',
      // One gateway has a rate profile that was deleted later.
      rate_id: at === 5 ? '' : (rates[at % 4 === 2 ? 1 : 0]?.id ?? ''),
      ...settingsOf(project).get(gatewayid),
    }
    // In a quiet project, the last heartbeat is at most 8 minutes old. Elsewhere, position 3 gives
    // 61 minutes, position 10 gives three days (10 % 7 is 3), and position 11 gives 2 minutes.
    const minutes = allOnline ? at % 9 : offlineMinutes(at)
    const row = {
      gatewayid,
      gatewayname: settings.name,
      lastheartbeattime: addSeconds(daysAgo(0), -60 * minutes),
      version: ['2.1', '2.0', '1.9', 'V2.1.0', ''][random(5, 2)],
      gms: 1 + random(4, 3),
      signalnum: random(32, 4),
      device_count: devices.length,
      powerfail: !allOnline && at % 7 === 5,
      broadcastchannel: 16,
      broadcastsyncchar: 18,
      sendchannel: channel,
      sendsyncchar: 1 + random(250, 5),
      // Some gateways have an odd channel, for which the app has no name.
      receivechannel: channel + (at % 6 === 4 ? 1 : 2),
      receivesyncchar: 1 + random(250, 6),
    }
    return { ...settings, row }
  })
}

/**
 * Searches just the projects it is given, so the caller decides how far a request reaches. An
 * unknown number ends the request with an error.
 */
const gatewayById = (projects: Project[], id: number) =>
  projects.flatMap(gatewaysOf).find(({ row }) => row.gatewayid === id) ?? refuse('gateway_not_exists')

// ---- The platform

const forManagers =
  <F extends Fields, Data>(reply: Reply<F, Data>): Reply<F, Data> =>
  call =>
    call.operator.managesPlatform ? reply(call) : refuse('error_permission_denied')

/**
 * Maps the sorting names of the request to fields of the row. The keys also define which names the
 * request accepts, so a new entry here is enough to make another column sortable.
 */
const columns = {
  last_heartbeat_time: 'lastheartbeattime',
  gateway_id: 'gatewayid',
  gateway_name: 'gatewayname',
  signal: 'signalnum',
  version: 'version',
} as const

answer<typeof GetGatewayListPm>()(
  'getGatewayList',
  {
    page_index: integer,
    page_size: integer,
    gateway_id: text,
    name: text,
    version: text,
    sorting_name: oneOf(...(Object.keys(columns) as (keyof typeof columns)[])),
    sorting_type: oneOf('asc', 'desc'),
  },
  forManagers(({ fields, projects }) => {
    const column = columns[fields.sorting_name]
    const direction = fields.sorting_type === 'asc' ? 1 : -1
    // The number must match exactly, while name and version match any part of the text. Empty
    // filters keep all rows.
    const found = projects
      .flatMap(gatewaysOf)
      .map(({ row }) => row)
      .filter(({ gatewayid }) => !fields.gateway_id || String(gatewayid) === fields.gateway_id)
      .filter(({ gatewayname }) => gatewayname.includes(fields.name))
      .filter(({ version }) => version.includes(fields.version))
      .toSorted((a, b) => (a[column] < b[column] ? -direction : a[column] > b[column] ? direction : 0))
    const { rows: gateways, total_count } = paginate(found, fields)
    return { gateways, total_count }
  }),
)

answer<typeof GetGatewayPm>()(
  'getGateways',
  { id: integer },
  ({ fields, projects }) => gatewayById(projects, fields.id).row,
)

// Only checks that the gateway exists; nothing is stored. `void` drops the gateway that was found,
// so the reply carries no data.
answer<typeof RebootGateway>()(
  'rebootGateway',
  { gateway_id: integer },
  forManagers(({ fields, projects }) => void gatewayById(projects, fields.gateway_id)),
)

// ---- A project

const ofProject = (project: Project, { row, name, description, rate_id }: Gateway): GatewayRow => ({
  gateway_addr: String(row.gatewayid),
  name,
  description,
  rate_name: ratesOf(project).find(({ id }) => id === rate_id)?.rate_name ?? '2023年试运行费率',
  last_update_time: row.lastheartbeattime,
})

answer<typeof GetGatewayList>()(
  'gatewayslist',
  {
    page_index: integer,
    page_size: integer,
    sortord: oneOf('', 'asc', 'desc'),
    name: text,
    gateway_addr: text,
  },
  needs(26, ({ fields, project }) => {
    const direction = fields.sortord === 'asc' ? 1 : -1
    // The rows are converted first because the filters work on the converted fields. The number is
    // text here and matches in part: "1" finds 1, 10 and 21.
    const found = gatewaysOf(project)
      .map(gateway => ofProject(project, gateway))
      .filter(({ name }) => name.includes(fields.name))
      .filter(({ gateway_addr }) => gateway_addr.includes(fields.gateway_addr))
    // Without a sort order, the gateways stay in the order of their devices. Sorting in place is
    // fine, as the filters have made a new array.
    if (fields.sortord) found.sort((a, b) => direction * a.last_update_time.localeCompare(b.last_update_time))
    return paginate(found, fields)
  }),
)

function changeSettings(project: Project, gateway_addr: number, settings: Partial<Settings>) {
  // Called for its refusal: a gateway outside this project must be rejected before anything is
  // stored.
  gatewayById([project], gateway_addr)
  const all = settingsOf(project)
  // Merges with earlier changes. Otherwise, a new name would discard a rate that was set before.
  all.set(gateway_addr, { ...all.get(gateway_addr), ...settings })
}

answer<typeof ModifyGateway>()(
  'modifygateway',
  { gateway_addr: integer, name: text, desc: text },
  needs(26, ({ fields: { gateway_addr, name, desc }, project }) => {
    // The limit counts UTF-16 units, so a character outside the basic plane, such as an emoji,
    // takes two or more.
    if (!name || name.length > 50) refuse('error_gateway_name')
    changeSettings(project, gateway_addr, { name, description: desc })
  }),
)

answer<typeof ModifyGatewayRate>()(
  'gatewaymodifyrate',
  { gateway_addr: integer, rate_id: text },
  needs(46, ({ fields: { gateway_addr, rate_id }, project }) => {
    // Accepts the same kind of rate that `gatewaysOf` assigns by default, and only if this project
    // has it.
    if (!ratesOf(project).some(({ id, net_type }) => id === rate_id && net_type === 1))
      refuse('error_rate_not_exists')
    changeSettings(project, gateway_addr, { rate_id })
  }),
)
