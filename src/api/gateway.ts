// The gateways that a project's devices send over, as its server knows them.
import { toList } from '@/utils/values'
import { call, type Paging } from './call'

export interface GatewayRow {
  gateway_addr: string
  name: string
  description: string
  /** Of the rate profile that it carries. */
  rate_name: string
  last_update_time: string
}

/** `sortord`: by when they were heard last. */
type GatewayListQuery = Paging & { sortord: string; name: string; gateway_addr: string }

export const GetGatewayList = call<GatewayListQuery, { rows: GatewayRow[]; total_count: number }>(
  'gatewayslist',
  { numbers: { total_count: Number } },
)

/** One of them, as it is now. Other numbers may hold its own. */
export const findGateway = async (gateway_addr: string) =>
  toList<GatewayRow>(
    await GetGatewayList({ gateway_addr, name: '', sortord: '', page_index: 1, page_size: 999 }),
  ).find(gateway => gateway.gateway_addr === gateway_addr)

export const ModifyGateway = call<{ gateway_addr: string; name: string; desc: string }>('modifygateway')
export const ModifyGatewayRate = call<{ gateway_addr: string; rate_id: string }>('gatewaymodifyrate')
