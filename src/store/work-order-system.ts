/*
 * Keeps the numbers of waiting repairs and complaints, and refreshes one of them per call: type 0
 * sets the repairs, type 1 the complaints.
 */
import { load } from '@/api/act'
import { getDeviceRepairStatistics, type RepairTypeCount } from '@/api/work-order'
import { toList } from '@/utils/values'
import { featureStore } from '.'

export const useWorkOrderSystem = featureStore('WorkOrderSystem', {
  state: () => ({
    /** Repairs and complaints that nobody has begun to handle. */
    repairNum: 0,
    complainNum: 0,
  }),
  actions: {
    async getDeviceRepairStatistics(type: 0 | 1) {
      const { ok, value } = await load(() => getDeviceRepairStatistics({ type }))
      // A failed request leaves the last number in place.
      if (!ok) return
      const waiting = toList<RepairTypeCount>(value).reduce((sum, { untreat }) => sum + untreat, 0)
      this[type ? 'complainNum' : 'repairNum'] = waiting
    },
  },
})
