// How gateways send and whether they still do.
import dayjs from 'dayjs'
import type { Table } from './options'

const HOUR = 3_600_000

/**
 * They report all the time. One that was not heard for an hour, or at a time that can't be read, is cut off, with all
 * devices behind it.
 */
export const isSilent = (heardAt?: string) => !(Date.now() - dayjs(heardAt ?? null).valueOf() <= HOUR)

/** The name of a radio channel, of which only the even ones to 100 have one: "W_433". */
export const channelName = (channel: number) =>
  channel % 2 === 0 && channel >= 0 && channel <= 100 ? `W_${425 + channel / 2}` : ''

/** By `gms`. */
export const gatewayNetworks: Table = { 1: '以太网', 2: '2G', 3: '3G', 4: '4G' }
