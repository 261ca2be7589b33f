// The icons of records, by their meaning.
import address from '~icons/mdi/map-marker-outline'
import alipay from '~icons/mdi/wallet'
import bank from '~icons/mdi/bank'
import building from '~icons/mdi/office-building-outline'
import device from '~icons/mdi/devices'
import failed from '~icons/mdi/close-circle'
import pending from '~icons/mdi/alert-circle'
import signal from '~icons/mdi/signal'
import success from '~icons/mdi/check-circle'
import time from '~icons/mdi/clock-outline'
import user from '~icons/mdi/account-circle-outline'
import wechat from '~icons/mdi/wechat'

export const recordIcons = {
  address,
  alipay,
  bank,
  building,
  device,
  failed,
  pending,
  signal,
  success,
  time,
  user,
  wechat,
}

const channels = { 支付宝: 'alipay', 微信: 'wechat', 农行: 'bank' } as const

/** The icon of a payment channel. The name can contain more than that: "微信小程序". */
export const channelIcon = (name: string) =>
  Object.entries(channels).find(([channel]) => name.includes(channel))?.[1]
