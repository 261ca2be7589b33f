// The platform server: sign-in, projects, app updates, and its functions for devices and gateways.
import type { Account, Choice, SignIn } from './identity'
import { call, SHORT_TIMEOUT, type NumberFields, type Paging } from './call'

export interface AuthorizedProject {
  project_id: number
  project_name: string
  project_appid: string
}

export interface VersionInfo {
  versionName?: string
  /** The release notes, one per line. */
  versionInfo?: string
  /** 0: the operator can postpone the update. */
  forceUpdate?: number
}

export interface ProjectInfo {
  projectname: string
  /** The project's address. */
  area: string
  created_at: string
  /** The content of the project's QR code. */
  referral_qr_code: string | null
}

/**
 * Booleans and times that may arrive as text. Without conversion, "0" would count as true, and a timestamp would be
 * read as a year.
 */
const booleansAndTimes = {
  powerfail: Number,
  charging: Number,
  restartflag: Number,
  time: Number,
  lastheartbeattime: Number,
}

const gateway = {
  gatewayid: Number,
  /** 1: Ethernet, 2 to 4: mobile network of that generation. */
  gms: Number,
  signalnum: Number,
  device_count: Number,
  broadcastchannel: Number,
  broadcastsyncchar: Number,
  sendchannel: Number,
  sendsyncchar: Number,
  receivechannel: Number,
  receivesyncchar: Number,
}
/** A gateway's status and radio settings, from the platform. */
export interface GatewayRowPm extends NumberFields<typeof gateway> {
  gatewayname: string
  lastheartbeattime: string
  version: string
  /** The gateway has lost its mains power. */
  powerfail: boolean
}

interface GatewayListQueryPm extends Paging {
  gateway_id: string
  name: string
  version: string
  sorting_name: string
  sorting_type: string
}

/** A data plan for a device's eSIM. */
export interface EsimPackage {
  pricingName: string
  pricingId: string
}

/** The carriers: 中国移动, 中国联通 and 中国电信. */
export type Isp = 'CMCC' | 'CUCC' | 'CTCC'

interface Period {
  start_time: string
  end_time: string
}
interface GatewayPeriod extends Period {
  gateway_id: string
  /** In minutes. */
  interval: number
}

const heartbeat = { signalnum: Number, sinr: Number, voltage: Number, sim_index: Number, gms: Number }
/** The status that a gateway reported at one moment. */
export interface GatewayHeartbeat extends NumberFields<typeof heartbeat> {
  time: string
  /** The time of the last heartbeat, according to the gateway. */
  lastheartbeattime: string
  charging: boolean
  /** The gateway had no mains power. */
  powerfail: boolean
  /** The gateway had just restarted. */
  restartflag: boolean
}

const deviceHeartbeat = { signal_number: Number, sinr: Number, repeat_rate: Number }
export interface DeviceHeartbeat extends NumberFields<typeof deviceHeartbeat> {
  lastheartbeattime: string
}

const bounds = { starttime: Number, endtime: Number }
/** The reports of a period. Its start and end are timestamps in ms. */
export interface Report<Row> extends NumberFields<typeof bounds> {
  data: Row[]
}

// Sign-in and projects
const signInOptions = { numbers: { is_pm: Number }, timeout: SHORT_TIMEOUT }
export const GetCode = call<{ phone: string }>('getcode', { timeout: SHORT_TIMEOUT })
export const Login = call<{ phone: string; code: string }, Account>('login', signInOptions)
export const GetRegCode = call<{ phone: string }>('getregcode', { timeout: SHORT_TIMEOUT })
export const RegAdmin = call<{ admininfo: { name: string; phone: string; code: string } }>('regadmin')
export const GetUserProjects = call<object, { data: AuthorizedProject[] }>('getUserProjects', {
  numbers: { project_id: Number },
  timeout: SHORT_TIMEOUT,
})
export const SelectProject = call<{ projectid: number }, Choice & Pick<SignIn, 'userinfo'>>(
  'selected_project',
  signInOptions,
)
export const RefreshToken = call<{ adminid: number | string }, Account>('refresh_token', signInOptions)
export const GetProjectInfo = call<{ id: string; phone?: string }, ProjectInfo>('getProjectInfo')

// The app
export const RequestAppVersionInfo = call<
  { version: string; versionName: string; type: string; phone: string | null },
  VersionInfo | true
>('CheckAppVersion', { numbers: { forceUpdate: Number } })

// Signing in on another device by scanning its QR code
export const ScanCode = call<{ code: string }>('scanned')
export const ConfirmLogin = call<{ code: string }>('confirmqrlogin')
export const AuthScanned = call<{ code: string; ticket: string }>('authScanned')
export const AuthConfirmed = call<{ code: string; ticket: string }>('authConfirmqrlogin')

// Devices and gateways
export const RebootDevice = call<{ device_id: number | string; force: 0 | 1; reconnect?: 0 | 1 }>(
  'rebootdevice',
)
export const RebootGateway = call<{ gateway_id: number }>('rebootGateway')
export const GetGatewayListPm = call<GatewayListQueryPm, { gateways: GatewayRowPm[]; total_count: number }>(
  'getGatewayList',
  { numbers: { ...booleansAndTimes, ...gateway, total_count: Number } },
)
export const GetGatewayPm = (id: number) =>
  call<object, GatewayRowPm>('getGateways', { numbers: { ...booleansAndTimes, ...gateway } })({}, id)
export const GetGatewayHeartbeatReport = call<GatewayPeriod, Report<GatewayHeartbeat>>(
  'getGatewayHeartbeatReport',
  { numbers: { ...booleansAndTimes, ...bounds, ...heartbeat } },
)
export const GetGatewayLoadReport = call<GatewayPeriod, Report<{ time: string }>>('getGatewayLoadReport', {
  numbers: { ...booleansAndTimes, ...bounds },
})
/** All heartbeats are in the first entry. */
export const GetDeviceHeartbeatReport = call<
  Period & { device_id: string },
  Report<{ data: DeviceHeartbeat[] }>
>('getDeviceHeartBeat', { numbers: { ...booleansAndTimes, ...bounds, ...deviceHeartbeat } })
export const GetEsimPackages = call<object, EsimPackage[]>('getEsimPackage')
export const ChangeDeviceNetwork = (fields: { device_id: string; pricingId: string; isp: Isp }) =>
  call<typeof fields>('changeDeviceNetwork')(fields, fields.device_id)
