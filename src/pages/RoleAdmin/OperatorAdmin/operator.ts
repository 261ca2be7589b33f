// The checks for a new operator.
import type { NewOperator } from '@/api/operator'
import type { Check } from '@/platform/feedback'

/** The mobile numbers that an operator can have. Some prefixes are not in use. */
const MOBILE = /^1(3\d|4[014-9]|5[0-35-9]|6[25-7]|7[0-8]|8\d|9[0-35-9])\d{8}$/

export const checks = ({ phone, true_name, groupid, max_recharge }: NewOperator): Check[] => [
  [phone, '请输入手机号'],
  [MOBILE.test(phone), '请输入正确的手机号'],
  [/^[\u4e00-\u9fa5a-z\s]+$/i.test(true_name), '请输入真实姓名'],
  [groupid, '请选择角色'],
  [/^(0|\+?[1-9]\d*)$/.test(String(max_recharge)), '最大充值额只能是0和正整数'],
]
