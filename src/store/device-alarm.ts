/*
 * Keeps the alarm counts of three device types and derives their sum. A failed load leaves the
 * previous list, and so the previous total, in place.
 */
import { FindDeviceAlarmCountByDeviceType, type DeviceAlarmCount } from '@/api/alarm'
import { load } from '@/api/act'
import { EnumDeviceTypeIndex } from '@/utils/devices'
import { toList } from '@/utils/values'
import { featureStore } from '.'

const { 洗衣机, 洗鞋机, 烘干机 } = EnumDeviceTypeIndex

export const useDeviceAlarm = featureStore('DeviceAlarm', {
  state: () => ({
    /** What is wrong with washers, shoe washers and dryers just now. */
    deviceAlarmCountList: [] as DeviceAlarmCount[],
  }),
  getters: {
    // Zero until the first successful load, because the sum of an empty list starts at 0.
    total: ({ deviceAlarmCountList }) => deviceAlarmCountList.reduce((sum, { total }) => sum + total, 0),
  },
  actions: {
    async FindDeviceAlarmCountByDeviceType() {
      const device_types = [洗衣机, 洗鞋机, 烘干机]
      const { ok, value } = await load(() => FindDeviceAlarmCountByDeviceType({ device_types }))
      if (ok) this.deviceAlarmCountList = toList(value)
    },
  },
})
