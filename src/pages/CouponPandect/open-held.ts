import { openFreely } from '@/platform/pages'
import { permitted } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'

/** Opens the list of the residents' coupons from another page. This needs a different permission than its tile. */
export const openHeldCoupons = () =>
  permitted(EnumPermissionNames.用户现金券查询, () =>
    openFreely('/pages/CouponPandect/CouponAdmin/CouponAdmin'),
  )
