// The networks and radio channels of gateways, and whether they are online.
import type { Table } from './options'
import { momentOf } from './times'

const HOUR = 3_600_000

/**
 * Whether a gateway is offline, and with it all devices that are connected through it. Gateways report all the time, so
 * an hour without a report means that. Also true if the time of the last report is missing or invalid.
 */
export const isOffline = (lastReport?: string) => !(Date.now() - momentOf(lastReport).valueOf() <= HOUR)

/** The name of a radio channel, such as "W_433". Only even channels up to 100 have one. */
export const channelName = (channel: number) =>
  channel % 2 === 0 && channel >= 0 && channel <= 100 ? `W_${425 + channel / 2}` : ''

/** The network of a gateway, by its field `gms`. */
export const gatewayNetworks: Table = { 1: '以太网', 2: '2G', 3: '3G', 4: '4G' }
