// For the pages that bind and unbind cards.
import type { StaffQuery, StaffRecord } from '@/api/resident'
import type { Check } from '@/platform/feedback'
import { isPhone, isPlainText } from '@/utils/checks'
import { isCardId } from '@/utils/codes'

/** The checks of a search for a resident. Only one of the three fields is filled. */
export const searchChecks = ({ name, phone, cloud_card_id }: StaffQuery): Check[] => [
  [name || phone || cloud_card_id, '请先输入查询信息'],
  [!/\s/.test(name) && name !== 'undefined' && isPlainText(name), '请输入正确的姓名'],
  [!cloud_card_id || (isCardId(cloud_card_id) && cloud_card_id !== 'null'), '请输入正确的云卡编号'],
  [!phone || isPhone(phone), '请输入正确的手机号'],
]

/** Whether the account is neither frozen nor closed. */
export const isActive = ({ status }: Partial<StaffRecord>) => status !== 1 && status !== 2
