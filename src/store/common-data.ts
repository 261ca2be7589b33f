// The project's operators, for the pickers of many pages.
import { GetAdminList, type OperatorRow } from '@/api/operator'
import { load } from '@/api/run-call'
import { on } from '@/platform/events'
import type { Option } from '@/utils/options'
import { toList } from '@/utils/values'
import { defineProjectStore } from '.'

/** Accounts that stand for a payment method rather than a person. */
const paymentMethodAccounts = ['支付宝', '微信', '自助充值机']

export const useCommonData = defineProjectStore('CommonData', {
  state: () => ({
    /** All operators. Pages keep the results of a search themselves. */
    adminInfoList: [] as OperatorRow[],
  }),
  getters: {
    /** The operators as options of a picker. */
    pickerAdminList:
      ({ adminInfoList }) =>
      (omittedNames: string[] = paymentMethodAccounts): Option[] => [
        { name: '全部', value: '' },
        ...adminInfoList
          .filter(({ true_name }) => true_name && !omittedNames.includes(true_name))
          .map(({ true_name, id }) => ({ name: true_name, value: id })),
      ],
  },
  actions: {
    /**
     * Loads the operators. Returns whether that succeeded. With `background`, neither an indicator nor a failure is
     * shown.
     */
    async GetAdminList({ background = false } = {}) {
      const options = background ? { silent: true } : { busy: '加载中...' }
      const { ok, value } = await load(() => GetAdminList({ is_all: false, is_permissions: '' }), options)
      if (ok) this.adminInfoList = toList(value)
      return ok
    },
  },
})

// Keeps the pickers up to date.
on('changed operator', () => useCommonData().GetAdminList({ background: true }))
