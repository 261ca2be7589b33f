import { load } from '@/api/act'
import { GetOperatorDetail, type OperatorRecord } from '@/api/operator'
import { yuan } from '@/utils/money'
import { toRecord } from '@/utils/values'
import { featureStore } from '.'
import { operatorReady } from './session'

/** In cents, since sums of yuan come out as 69.49999. Undefined where the server gave none. */
const cents = (money: unknown) => {
  const number = Math.round(Number(money ?? NaN) * 100)
  return Number.isNaN(number) ? undefined : number
}

export const useRoleAuthAdmin = featureStore('RoleAuthAdmin', {
  state: () => ({
    /** The signed-in operator's own record. A colleague's belongs to the page that shows it. */
    ownDetail: {} as Partial<OperatorRecord>,
  }),
  getters: {
    /** What the operator may give to residents by hand, and what is left of it, in yuan. */
    quota({ ownDetail }) {
      const total = cents(ownDetail.max_recharge)
      const used = cents(ownDetail.recharged_amount)
      return {
        total: yuan((total ?? 0) / 100),
        left: yuan(total === undefined || used === undefined ? 0 : (total - used) / 100),
      }
    },
  },
  actions: {
    /** The page stays usable meanwhile; in the background nothing shows that it loads. */
    async GetOwnDetail({ background = false } = {}) {
      const showing = background ? {} : { busy: '加载中...', masked: false }
      const detail = async () => GetOperatorDetail({ id: (await operatorReady()).id })
      const { ok, value } = await load(detail, showing)
      if (ok) this.ownDetail = toRecord<OperatorRecord>(value)
    },
  },
})
