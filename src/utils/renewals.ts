// The data cards of devices: how their orders stand, and what has one.
import type { Component } from 'vue'
import RouterWireless from '~icons/mdi/router-wireless'
import { lookOf } from './device-looks'
import { options, type Table } from './options'
import { timeStampFormDate } from './times'

/** What has a data card, by its type. */
export const DEVICEENUM: Table = {
  [-1]: '网关',
  0: '水控机',
  1: '零售机',
  2: '开水机',
  3: '洗衣机',
  4: '管线机',
  5: '吹风机',
  6: '转账机',
  7: '充值机',
  8: '洗鞋机',
  9: '烘干机',
  30: 'GPRS洗衣机',
  40: 'GPRS饮水机',
  50: 'GPRS吹风机',
  62: '解绑机',
  81: '机组监控',
  90: '人脸设备',
}

/** What stands for all types. */
export const ALL_TYPES = -2
/** What lists can be narrowed to. */
export const RENEW = options(DEVICEENUM, { all: ALL_TYPES, codes: [-1, 0, 1, 2, 3, 4, 5, 8, 9] })

export const renewalName = (type: number) => DEVICEENUM[type] ?? '未知'

export function renewalIcon(type: number): Component {
  if (type === -1) return RouterWireless
  return lookOf(type === 30 ? 3 : type).icon
}

/** How an order stands. */
export const STATUSENUM: Table = { 0: ' 待续费', 1: '待续费', 2: '待续费', 3: '已续费', 4: '已放弃' }

export const PAYSTATUSENUM: Table = { 0: ' 未支付', 1: '线下支付', 2: '线上支付' }

/** Kept on the device: true asks the list of orders to load anew when it is seen. */
export const REFRESH = 'isRefreshRenew'

/** The same day a year before. Of 29 February it is 1 March. */
export const getLastYearYestdy = (day: Date) =>
  timeStampFormDate(new Date(day.getFullYear() - 1, day.getMonth(), day.getDate()))
