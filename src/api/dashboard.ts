// The endpoints that the operations dashboard may call. The app, which sends its requests, rejects all others.
import type { Topic } from '@/platform/events'
import { endpoint, type Endpoint } from './paths'
import { DOMAIN_AUTH_SERVER_ADDR, PATHS } from '@/utils/settings'

const readEndpoints: Endpoint[] = [
  // The operator's current permissions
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

/**
 * Which topic each change of the dashboard affects. The app announces the change even if the operator has left the
 * dashboard meanwhile.
 */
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

/** The timeout in ms. A change may have to wait for a device, so it gets more time. */
export const timeoutOf = (key: Endpoint) => (key in dashboardChanges ? 50_000 : 10_000)

const platforms: Record<string, string> = { project: 'brellinServer', platform: DOMAIN_AUTH_SERVER_ADDR }

/** The method and the address by which the dashboard requests an endpoint. */
export function requestOf(key: Endpoint) {
  const { server, method, path } = endpoint(key, PATHS)
  return { platform: platforms[server], url: path, method }
}

const allowedEndpoints = new Map(
  [...readEndpoints, ...(Object.keys(dashboardChanges) as Endpoint[])].map(key => [
    Object.values(requestOf(key)).join(' '),
    key,
  ]),
)

/** The endpoint that the dashboard requests. Undefined if it isn't one of those above. */
export const findEndpoint = (platform: unknown, url: unknown, method: unknown) =>
  allowedEndpoints.get(`${platform} ${url} ${method}`)
