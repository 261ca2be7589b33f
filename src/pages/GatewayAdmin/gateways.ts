// The query and the fields for the list of the platform's gateways.
import type { Paging } from '@/api/call'
import { GetGatewayListPm, type GatewayRowPm } from '@/api/platform'
import { toText, type InfoRow } from '@/components/record'
import { channelName, gatewayNetworks, isOffline } from '@/utils/gateways'
import { options } from '@/utils/options'
import { dateText } from '@/utils/times'
import { toList } from '@/utils/values'

/** The keys are the column and the direction, as the server expects them. */
export const sortingOptions = options({
  'last_heartbeat_time desc': '↓ 最后活动时间降序',
  'last_heartbeat_time asc': '↑ 最后活动时间升序',
  'gateway_id asc': '↑ 网关号升序',
  'gateway_id desc': '↓ 网关号降序',
  'gateway_name asc': '↑ 网关名称升序',
  'gateway_name desc': '↓ 网关名称降序',
  'signal asc': '↑ 信号升序',
  'signal desc': '↓ 信号降序',
  'version asc': '↑ 程序版本升序',
  'version desc': '↓ 程序版本降序',
})

export const initialQuery = () => ({
  /** The number of a gateway, or a software version. */
  search: '',
  /** The number of rows per page, as typed. */
  size: '10',
  sort: sortingOptions[0].value,
})
type Query = ReturnType<typeof initialQuery>

/** Tells a gateway number from a software version by its length. */
const filterOf = (search: string) =>
  search.length > 3 ? { gateway_id: search, version: '' } : { gateway_id: '', version: search }

export async function loadGateways({ search, sort, page_index, page_size }: Omit<Query, 'size'> & Paging) {
  const [sorting_name, sorting_type] = sort.split(' ')
  const { gateways, total_count } = await GetGatewayListPm({
    page_index,
    page_size,
    ...filterOf(search),
    name: '',
    sorting_name,
    sorting_type,
  })
  return { rows: toList<GatewayRowPm>(gateways), total_count }
}

const states = {
  fine: { text: '正常', color: 'var(--green)', ringColor: '#61A3F2' },
  offline: { text: '掉线', color: 'var(--red)', ringColor: '#F2454A' },
  powerless: { text: '掉电', color: 'var(--red)', ringColor: '#C9C902' },
}

export const stateOf = ({ powerfail, lastheartbeattime }: GatewayRowPm) =>
  powerfail ? states.powerless : isOffline(lastheartbeattime) ? states.offline : states.fine

/** Counts the gateways in each state, for the ring chart. */
export async function loadSummary() {
  const { rows, total_count } = await loadGateways({ ...initialQuery(), page_index: -1, page_size: -1 })
  const all = Object.values(states)
  return {
    total_count,
    ring: {
      data: all.map(state => rows.filter(gateway => stateOf(gateway) === state).length),
      legend: all.map(({ text }) => text),
      colors: all.map(({ ringColor }) => ringColor),
    },
  }
}

export const gatewayRows = (gateway: GatewayRowPm): InfoRow[] => [
  {
    label: '最后心跳',
    value: dateText(gateway.lastheartbeattime, true),
    color: isOffline(gateway.lastheartbeattime) ? 'var(--red)' : undefined,
    wide: true,
  },
  { label: '程序版本', value: gateway.version },
  { label: '网络类型', value: gatewayNetworks[gateway.gms] ?? '未知' },
  // Converted to text, because `AlarmItem` would show a negative number as 0.
  { label: '当前信号', value: toText(gateway.signalnum) },
  { label: '设备数量', value: gateway.device_count },
  { label: '广播信道', value: channelName(gateway.broadcastchannel) },
  { label: '广播同步字', value: gateway.broadcastsyncchar || '无' },
  { label: '发送信道', value: channelName(gateway.sendchannel) },
  { label: '发送同步字', value: gateway.sendsyncchar || '无' },
  { label: '接收信道', value: channelName(gateway.receivechannel) },
  { label: '接收同步字', value: gateway.receivesyncchar || '无' },
]
