// The platform server: sign-in, projects, the app itself, and what it does with devices and gateways.
import type { Account, Choice, SignIn } from './identity'
import { call, SOON, type Figures, type Paging } from './call'

export interface AuthorizedProject {
  project_id: number
  project_name: string
  project_appid: string
}

export interface VersionInfo {
  versionName?: string
  /** Release notes, one a line. */
  versionInfo?: string
  /** 0: the operator may put the update off. */
  forceUpdate?: number
}

export interface ProjectInfo {
  projectname: string
  /** The address. */
  area: string
  created_at: string
  /** What the project's QR code says. */
  referral_qr_code: string | null
}

/** Yes or no, and times: where they come as texts of digits, "0" would read as yes, and milliseconds as a year. */
const orTexts = {
  powerfail: Number,
  charging: Number,
  restartflag: Number,
  time: Number,
  lastheartbeattime: Number,
}

const gateway = {
  gatewayid: Number,
  /** 1 Ethernet, 2 to 4 the mobile network's generation. */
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
/** Where a gateway stands and how it sends, as the platform knows it. */
export interface GatewayRowPm extends Figures<typeof gateway> {
  gatewayname: string
  lastheartbeattime: string
  version: string
  /** It has lost its mains power. */
  powerfail: boolean
}

interface GatewayListQueryPm extends Paging {
  gateway_id: string
  name: string
  version: string
  sorting_name: string
  sorting_type: string
}

/** What a device's eSIM card can be booked on. */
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
/** What a gateway told of itself at one moment. */
export interface GatewayHeartbeat extends Figures<typeof heartbeat> {
  time: string
  /** The last one, as the gateway itself reported it. */
  lastheartbeattime: string
  charging: boolean
  /** The mains are out. */
  powerfail: boolean
  /** It had just started anew. */
  restartflag: boolean
}

const deviceHeartbeat = { signal_number: Number, sinr: Number, repeat_rate: Number }
export interface DeviceHeartbeat extends Figures<typeof deviceHeartbeat> {
  lastheartbeattime: string
}

const bounds = { starttime: Number, endtime: Number }
/** What was heard in a period, whose bounds come in milliseconds. */
export interface Report<Row> extends Figures<typeof bounds> {
  data: Row[]
}

// Sign-in and projects
const signIn = { numbers: { is_pm: Number }, patience: SOON }
export const GetCode = call<{ phone: string }>('getcode', { patience: SOON })
export const Login = call<{ phone: string; code: string }, Account>('login', signIn)
export const GetRegCode = call<{ phone: string }>('getregcode', { patience: SOON })
export const RegAdmin = call<{ admininfo: { name: string; phone: string; code: string } }>('regadmin')
export const GetUserProjects = call<object, { data: AuthorizedProject[] }>('getUserProjects', {
  numbers: { project_id: Number },
  patience: SOON,
})
export const SelectProject = call<{ projectid: number }, Choice & Pick<SignIn, 'userinfo'>>(
  'selected_project',
  signIn,
)
export const RefreshToken = call<{ adminid: number | string }, Account>('refresh_token', signIn)
export const GetProjectInfo = call<{ id: string; phone?: string }, ProjectInfo>('getProjectInfo')

// The app
export const RequestAppVersionInfo = call<
  { version: string; versionName: string; type: string; phone: string | null },
  VersionInfo | true
>('CheckAppVersion', { numbers: { forceUpdate: Number } })

// Signing in elsewhere by scanning a code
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
  { numbers: { ...orTexts, ...gateway, total_count: Number } },
)
export const GetGatewayPm = (id: number) =>
  call<object, GatewayRowPm>('getGateways', { numbers: { ...orTexts, ...gateway } })({}, id)
export const GetGatewayHeartbeatReport = call<GatewayPeriod, Report<GatewayHeartbeat>>(
  'getGatewayHeartbeatReport',
  { numbers: { ...orTexts, ...bounds, ...heartbeat } },
)
export const GetGatewayLoadReport = call<GatewayPeriod, Report<{ time: string }>>('getGatewayLoadReport', {
  numbers: { ...orTexts, ...bounds },
})
/** The first entry holds them all. */
export const GetDeviceHeartbeatReport = call<
  Period & { device_id: string },
  Report<{ data: DeviceHeartbeat[] }>
>('getDeviceHeartBeat', { numbers: { ...orTexts, ...bounds, ...deviceHeartbeat } })
export const GetEsimPackages = call<object, EsimPackage[]>('getEsimPackage')
export const ChangeDeviceNetwork = (fields: { device_id: string; pricingId: string; isp: Isp }) =>
  call<typeof fields>('changeDeviceNetwork')(fields, fields.device_id)
