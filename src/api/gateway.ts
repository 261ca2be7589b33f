// The gateways that a project's devices send over, as its server knows them.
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
export const ModifyGateway = call<{ gateway_addr: string; name: string; desc: string }>('modifygateway')
export const ModifyGatewayRate = call<{ gateway_addr: string; rate_id: string }>('gatewaymodifyrate')
