// The signed-in operator's own record, with their quota for topping up residents' accounts by hand.
import { GetOperatorDetail, type OperatorRecord } from '@/api/operator'
import { load } from '@/api/run-call'
import { yuan } from '@/utils/money'
import { toRecord } from '@/utils/values'
import { defineProjectStore } from '.'
import { ensureOperator } from './session'

export const useRoleAuthAdmin = defineProjectStore('RoleAuthAdmin', {
  state: () => ({
    /** Only the signed-in operator's record. A page that shows a colleague's keeps it itself. */
    ownDetail: {} as Partial<OperatorRecord>,
  }),
  getters: {
    /** The quota for manual top-ups and what is left of it, in yuan. 0 if unknown. */
    quota({ ownDetail: { max_recharge, recharged_amount } }) {
      return { total: yuan(max_recharge), left: yuan((max_recharge ?? NaN) - (recharged_amount ?? NaN)) }
    },
  },
  actions: {
    /** Loads the record. Rejects if the call fails. */
    async loadOwnDetail() {
      const { id } = await ensureOperator()
      return (this.ownDetail = toRecord<OperatorRecord>(await GetOperatorDetail({ id })))
    },
    /** Loads the record in the background. Only a failure is shown. */
    GetOwnDetail() {
      return load(this.loadOwnDetail)
    },
  },
})
