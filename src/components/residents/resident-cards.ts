// How residents are shown in the results of `ResidentSearch`, on the pages for binding and unbinding cards and for
// refunding deposits. Other pages with a `ResidentSearch` define a `card` of their own.
import type { StaffRecord } from '@/api/resident'
import { recordPlace } from '@/utils/buildings'
import { EnumRegistrationChannels, EnumSex } from '@/utils/residents'
import { signedAmount, type RecordCard } from '../record'

/** Whether a resident has a card and also uses it in an app, i.e. has a phone number. */
export const isBound = ({ cloud_card_id, phone }: StaffRecord) => !!cloud_card_id && !!phone

export const residentCard = (resident: StaffRecord): RecordCard => ({
  title: resident.name,
  status: isBound(resident) ? { text: '已绑定' } : { text: '未绑定', color: 'var(--red)' },
  rows: [
    { label: '手机号', value: resident.phone },
    { label: '性别', value: EnumSex[resident.sex] },
    { label: '账户余额', value: signedAmount(resident.balance) },
    { label: '押金', value: signedAmount(resident.card_deposit) },
    {
      label: '云卡编号',
      value: resident.cloud_card_id,
      kind: resident.cloud_card_id ? 'copy' : undefined,
      copied: '复制成功~',
      wide: true,
    },
    { label: '注册渠道', value: EnumRegistrationChannels[resident.registration_channels] },
    { label: '分组', value: resident.group_name },
    { label: '地址', value: recordPlace(resident), wide: true },
    { label: '注册时间', value: resident.create_at, wide: true },
    { label: '备注', value: resident.description, wide: true },
  ],
})
