// What the pages of the operations dashboard ask for. They say so here, or the app around them refuses it.
import type { Topic } from '@/platform/events'
import { endpoint, type Endpoint } from './paths'
import { DOMAIN_AUTH_SERVER_ADDR, PATHS } from '@/utils/settings'

const reads: Endpoint[] = [
  // Whether the operator may by now
  'userinfo',
  // Money
  'getDeviceOverviewStatistics',
  'financialajaxquery',
  'getconsumetrend',
  'getrechargetrend',
  'withdrawStatstics',
  'consumepaychanneldistribution',
  'cashFlow',
  'cashFlowList',
  // Water
  'watertemperatureaverage',
  'watertemperaturestatistics',
  'buildingTemperatures',
  'flowvelocityaverage',
  'getFlowSpeedRange',
  'buildingFlowSpeeds',
  // A device
  'getdevicebyid',
  'queryDeviceRateById',
  'deviceRunningOverview',
  'purifierData',
  'purifierReportDay',
  'purifierEvents',
  'purifierConsumeCount',
  'purifierElectricity',
  'purifierTds',
  'purifierReportWater',
  // Alarms
  'listonlybuilding',
  'buildingAlarms',
  'floorAlarms',
  'deviceAlarms',
  'deviceAlarmResults',
  'deviceAlarmHandles',
]

/** What is changed there, and what shows that change: who leaves the page meanwhile hears of it all the same. */
export const dashboardChanges: { [key in Endpoint]?: Topic } = {
  deviceMaintain: 'device',
  devicereset: 'device',
  editdevicestatus: 'device',
  unbindController: 'device',
  sendToDeviceRateById: 'device',
  rebootdevice: 'device',
  systemNotifyClose: 'device',
  closeBuildingAlarms: 'device alarm',
  closeDeviceAlarms: 'device alarm',
}

/** In ms. A change may wait for a device. */
export const patienceOf = (key: Endpoint) => (key in dashboardChanges ? 50_000 : 10_000)

const platforms: Record<string, string> = { project: 'brellinServer', platform: DOMAIN_AUTH_SERVER_ADDR }

/** How a request names what it asks for. */
export function requestOf(key: Endpoint) {
  const { server, method, path } = endpoint(key, PATHS)
  return { platform: platforms[server], url: path, method }
}

const known = new Map(
  [...reads, ...(Object.keys(dashboardChanges) as Endpoint[])].map(key => [
    Object.values(requestOf(key)).join(' '),
    key,
  ]),
)

/** The endpoint that a request of the dashboard asks for; nothing where none of its pages does. */
export const askedFor = (platform: unknown, url: unknown, method: unknown) =>
  known.get(`${platform} ${url} ${method}`)
