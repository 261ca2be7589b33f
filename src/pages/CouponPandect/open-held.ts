import { openUnchecked } from '@/platform/pages'
import { withPermission } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'

/** Opens the list of the residents' coupons from another page. This needs a different permission than its tile. */
export const openHeldCoupons = () =>
  withPermission(EnumPermissionNames.用户现金券查询, () =>
    openUnchecked('/pages/CouponPandect/CouponAdmin/CouponAdmin'),
  )
