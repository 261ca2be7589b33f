// The signed-in operator's own record, with the money that they may give to residents by hand.
import { load } from '@/api/act'
import { GetOperatorDetail, type OperatorRecord } from '@/api/operator'
import { yuan } from '@/utils/money'
import { toRecord } from '@/utils/values'
import { featureStore } from '.'
import { operatorReady } from './session'

export const useRoleAuthAdmin = featureStore('RoleAuthAdmin', {
  state: () => ({
    /** The signed-in operator's own record. A colleague's belongs to the page that shows it. */
    ownDetail: {} as Partial<OperatorRecord>,
  }),
  getters: {
    /** What the operator may give to residents by hand, and what is left of it, in yuan; 0 where nobody knows. */
    quota({ ownDetail: { max_recharge, recharged_amount } }) {
      return { total: yuan(max_recharge), left: yuan((max_recharge ?? NaN) - (recharged_amount ?? NaN)) }
    },
  },
  actions: {
    /** Fails as the call does. */
    async askOwnDetail() {
      const { id } = await operatorReady()
      return (this.ownDetail = toRecord<OperatorRecord>(await GetOperatorDetail({ id })))
    },
    /** In the background: only a failure is told. */
    GetOwnDetail() {
      return load(this.askOwnDetail)
    },
  },
})
