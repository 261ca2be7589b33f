// Names for the renewal of data cards: the types of devices that have one, and the states of orders.
import type { Component } from 'vue'
import RouterWireless from '~icons/mdi/router-wireless'
import { deviceLook } from './device-looks'
import { EnumDeviceType, typesWithService } from './devices'
import { options, type Table } from './options'
import { dateText } from './times'

/** The device types with data cards. -1: gateways. */
export const EnumRenewalType: Table = {
  ...EnumDeviceType,
  [-1]: '网关',
  30: 'GPRS洗衣机',
  40: 'GPRS饮水机',
  50: 'GPRS吹风机',
  82: undefined,
  83: undefined,
}

/** The code for all types. */
export const ALL_TYPES = -2
/** The options for filtering lists. */
export const RENEWAL_TYPE = options(EnumRenewalType, { all: ALL_TYPES, codes: [-1, ...typesWithService] })

export const renewalName = (type: number) => EnumRenewalType[type] ?? '未知'

export function renewalIcon(type: number): Component {
  if (type === -1) return RouterWireless
  return deviceLook(type === 30 ? 3 : type).icon
}

/** The status of an order. */
export const EnumRenewalStatus: Table = { 0: ' 待续费', 1: '待续费', 2: '待续费', 3: '已续费', 4: '已放弃' }

export const EnumRenewalPayStatus: Table = { 0: ' 未支付', 1: '线下支付', 2: '线上支付' }

/** The key of a flag in the phone's storage. If it is true, the list of orders reloads when it becomes visible. */
export const RELOAD_RENEWALS = 'isRefreshRenew'

/** The same day in the previous year. For 29 February, that is 1 March. */
export const yearBefore = (day: Date) =>
  dateText(new Date(day.getFullYear() - 1, day.getMonth(), day.getDate()))
