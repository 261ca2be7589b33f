import { call } from './call'

/** Devices whose data cards expire, and the last day to renew them. */
export const GetExpiredStatistics = call<object, { total_count: number; expiration_time: string }>(
  'expiredStatistics',
  { numbers: { total_count: Number } },
)
