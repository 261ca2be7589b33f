// The states and types of residents and their cards.
import type { Table } from './options'

export const EnumSex: Table = { 0: '未知', 1: '男', 2: '女', 3: '全部' }

export const EnumStaffStatus: Table = { 0: '正常', 1: '冻结', 2: '已注销', 3: '已退卡', [-1]: '未注册' }

/** How much a resident uses the devices. */
export const EnumStaffActiveStatus: Table = { 0: '全部', 1: '活跃用户', 2: '沉睡用户', 3: '消费用户' }

export const EnumRegistrationChannels: Table = {
  0: 'APP',
  1: '微信小程序',
  2: 'OPEN_API',
  3: '人工',
  4: '支付宝小程序',
}

/** Whether a resident has registered in an app. Others were registered by an operator or through the API. */
export const isInApp = (channel?: number) => [0, 1, 4].includes(channel!)

/** Says whether a card is bound in an app. That is the case if its holder has registered there. */
export const appBinding = (channel?: number) => (isInApp(channel) ? '已绑定' : '未绑定')

export const EnumCardStatus: Table = {
  0: '正常',
  1: '已挂失',
  2: '已补卡',
  3: '已退卡',
  4: '全部',
  5: '已换卡',
  6: '待写卡',
  7: '写卡失败',
  8: '已冻结',
  9: '已被绑',
}

/** Whether a card was replaced or returned. Its previous holder has another one now, or none. */
export const isFormerCard = (status?: number) => status === 2 || status === 3

export const EnumCardSource: Table = { 0: '未绑定', 1: 'APP绑定', 2: '人工发卡', 3: '第三方绑定' }

/** Whether a resident has signed the agreement for paying without a password. */
export const EnumZcardStatus: Table = { 0: '未签约', 1: '已签约', [-1]: '未签约' }
