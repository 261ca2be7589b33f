// The gateways of a project, from the project's server. (platform.ts has the platform's records of them.)
import { toList } from '@/utils/values'
import { call, type Paging } from './call'

export interface GatewayRow {
  gateway_addr: string
  name: string
  description: string
  /** The name of the rate profile that is stored on the gateway. */
  rate_name: string
  last_update_time: string
}

/** `sortord`: the sort order, by the time of the last contact. */
type GatewayListQuery = Paging & { sortord: string; name: string; gateway_addr: string }

export const GetGatewayList = call<GatewayListQuery, { rows: GatewayRow[]; total_count: number }>(
  'gatewayslist',
  { numbers: { total_count: Number } },
)

/** Loads the current state of a gateway. The search also finds longer numbers that contain this one. */
export const findGateway = async (gateway_addr: string) =>
  toList<GatewayRow>(
    await GetGatewayList({ gateway_addr, name: '', sortord: '', page_index: 1, page_size: 999 }),
  ).find(gateway => gateway.gateway_addr === gateway_addr)

export const ModifyGateway = call<{ gateway_addr: string; name: string; desc: string }>('modifygateway')
export const ModifyGatewayRate = call<{ gateway_addr: string; rate_id: string }>('gatewaymodifyrate')
