// The project's operators, whom many pages offer to choose from.
import { load } from '@/api/act'
import { GetAdminList, type OperatorRow } from '@/api/operator'
import { on } from '@/platform/events'
import type { Option } from '@/utils/options'
import { toList } from '@/utils/values'
import { featureStore } from '.'

/** Not people: they stand for a way to pay. */
const automatic = ['支付宝', '微信', '自助充值机']

export const useCommonData = featureStore('CommonData', {
  state: () => ({
    /** All operators. What a search finds belongs to the page that searched. */
    adminInfoList: [] as OperatorRow[],
  }),
  getters: {
    /** The operators as a picker offers them. */
    pickerAdminList:
      ({ adminInfoList }) =>
      (omits: string[] = automatic): Option[] => [
        { name: '全部', value: '' },
        ...adminInfoList
          .filter(({ true_name }) => true_name && !omits.includes(true_name))
          .map(({ true_name, id }) => ({ name: true_name, value: id })),
      ],
  },
  actions: {
    /** In the background it leaves the page usable. Tells whether they came. */
    async GetAdminList({ background = false } = {}) {
      const showing = background ? { silent: true } : { busy: '加载中...' }
      const { ok, value } = await load(() => GetAdminList({ is_all: false, is_permissions: '' }), showing)
      if (ok) this.adminInfoList = toList(value)
      return ok
    },
  },
})

// Pages offer to choose from the operators as they are now.
on('changed operator', () => useCommonData().GetAdminList({ background: true }))
