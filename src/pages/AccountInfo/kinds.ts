import type { RecordIcon } from '@/components/record'

/** The kinds of accounts, by the servers' codes. */
export const kinds: { [type: number]: { name: string; icon: RecordIcon } | undefined } = {
  1: { name: '支付宝', icon: 'alipay' },
  2: { name: '微信', icon: 'wechat' },
  3: { name: '银行卡', icon: 'bank' },
}
