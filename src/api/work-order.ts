import { call } from './call'

/** The work orders of one type of devices that nobody has begun, or finished. */
export interface RepairTypeCount {
  device_type: number
  untreat: number
  handling: number
}

/** 0: repairs, 1: complaints. */
export const getDeviceRepairStatistics = call<{ type: 0 | 1 }, RepairTypeCount[]>('device_repair_statistics')
