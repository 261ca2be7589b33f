import { load } from '@/api/act'
import { GetAdminList, GetDeviceRateList, type OperatorRow, type RateProfile } from '@/api/operator'
import { toList } from '@/utils/values'
import { featureStore } from '.'

/** The project's operators and rate profiles, which many pages offer to choose from. */
export const useCommonData = featureStore('CommonData', {
  state: () => ({
    rateList: [] as RateProfile[],
    /** All operators. What a search finds belongs to the page that searched. */
    adminInfoList: [] as OperatorRow[],
  }),
  getters: {
    /** One picker column, headed by "全部". */
    pickerAdminList: ({ adminInfoList }) => [
      [{ name: '全部', id: '' }, ...adminInfoList.map(({ true_name, id }) => ({ name: true_name, id }))],
    ],
  },
  actions: {
    async getDeviceRateList() {
      const { ok, value } = await load(() => GetDeviceRateList({ rate_name: '', load_gateways: 1 }))
      if (ok) this.rateList = toList(value)
    },
    /** In the background it leaves the page usable. */
    async GetAdminList({ background = false } = {}) {
      const showing = background ? {} : { busy: '加载中...' }
      const { ok, value } = await load(() => GetAdminList({ is_all: false, is_permissions: '' }), showing)
      if (ok) this.adminInfoList = toList(value)
    },
  },
})
