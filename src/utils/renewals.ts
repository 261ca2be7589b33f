// The data cards of devices: how their orders stand, and what has one.
import type { Component } from 'vue'
import RouterWireless from '~icons/mdi/router-wireless'
import { lookOf } from './device-looks'
import { EnumDeviceType, served } from './devices'
import { options, type Table } from './options'
import { dateText } from './times'

/** What has a data card, by its type. */
export const EnumRenewalType: Table = {
  ...EnumDeviceType,
  [-1]: '网关',
  30: 'GPRS洗衣机',
  40: 'GPRS饮水机',
  50: 'GPRS吹风机',
  82: undefined,
  83: undefined,
}

/** What stands for all types. */
export const ALL_TYPES = -2
/** What lists can be narrowed to. */
export const RENEWAL_TYPE = options(EnumRenewalType, { all: ALL_TYPES, codes: [-1, ...served] })

export const renewalName = (type: number) => EnumRenewalType[type] ?? '未知'

export function renewalIcon(type: number): Component {
  if (type === -1) return RouterWireless
  return lookOf(type === 30 ? 3 : type).icon
}

/** How an order stands. */
export const EnumRenewalStatus: Table = { 0: ' 待续费', 1: '待续费', 2: '待续费', 3: '已续费', 4: '已放弃' }

export const EnumRenewalPayStatus: Table = { 0: ' 未支付', 1: '线下支付', 2: '线上支付' }

/** Kept on the device: true asks the list of orders to load anew when it is seen. */
export const REFRESH = 'isRefreshRenew'

/** The same day a year before. Of 29 February it is 1 March. */
export const yearBefore = (day: Date) =>
  dateText(new Date(day.getFullYear() - 1, day.getMonth(), day.getDate()))
