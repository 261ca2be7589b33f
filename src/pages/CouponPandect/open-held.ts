import { openFreely } from '@/platform/pages'
import { permitted } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'

/** The tile asks for another permission than the ways that lead there from other pages. */
export const openHeldCoupons = () =>
  permitted(EnumPermissionNames.用户现金券查询, () =>
    openFreely('/pages/CouponPandect/CouponAdmin/CouponAdmin'),
  )
