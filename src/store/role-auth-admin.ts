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
    /** The page stays usable meanwhile; in the background nothing shows that it loads. */
    async GetOwnDetail({ background = false } = {}) {
      const showing = background ? {} : { busy: '加载中...' }
      const detail = async () => GetOperatorDetail({ id: (await operatorReady()).id })
      const { ok, value } = await load(detail, showing)
      if (ok) this.ownDetail = toRecord<OperatorRecord>(value)
    },
  },
})
