// The filters for the list of residents.
import type { StaffFilters } from '@/api/resident'
import type { Filter } from '@/components/filters'
import { isPlainText } from '@/utils/checks'
import { options, type Option } from '@/utils/options'
import { today } from '@/utils/periods'
import {
  EnumCardSource,
  EnumRegistrationChannels,
  EnumSex,
  EnumStaffActiveStatus,
  EnumStaffStatus,
} from '@/utils/residents'

/**
 * Makes a new object on each call, so changing one query doesn't affect the next. Only `status`
 * starts with a real choice, 0, in line with its filter below, which is marked `alwaysFilters` and
 * has no option for all.
 */
export const initialQuery = (): StaffFilters => ({
  name: '',
  phone: '',
  status: 0,
  sex: '',
  group_id: '',
  building_id: '',
  floor_id: '',
  room_id: '',
  cloud_card_id: '',
  cloud_card_source: '',
  channels: '',
  staff_active_status: '',
  zcard_status: '',
  zcard_withhold_agreement_no: '',
  zcard_agreement_whitelist: '',
  start_time: '',
  end_time: '',
})

/**
 * "All" is -1 here because 0 already means not signed. Both agreement filters in `payFilters`
 * share these options.
 */
const agreementOptions = options({ 0: '未签约', 1: '已签约' }, { all: -1 })

/** The value for "全部" is different in each field. */
export function staffFilters(groups: () => Option[], groupsReady: () => unknown): Filter<StaffFilters>[] {
  // `groups` is passed on uncalled, so the options can be read after the groups have loaded, and
  // `groupsReady` is handed over as `beforeOpen` of the same filter. In `codes`, the order differs
  // from the numeric one: sex lists 1, 2, 0, and the registration channels 0, 3, 1, 4. For sex,
  // "all" is 3, as 0 to 2 are taken by real values.
  return [
    { title: '姓名', kind: 'text', field: 'name', wide: true },
    { title: '性别', kind: 'select', field: 'sex', options: options(EnumSex, { all: 3, codes: [1, 2, 0] }) },
    { title: '用户分组', kind: 'select', field: 'group_id', options: groups, beforeOpen: groupsReady },
    {
      title: '账户状态',
      kind: 'select',
      field: 'status',
      options: options(EnumStaffStatus, { codes: [0, 1] }),
      alwaysFilters: true,
    },
    {
      title: '用户地址',
      kind: 'building',
      field: ['building_id', 'floor_id', 'room_id'],
      unplaced: true,
    },
    {
      title: '云卡状态',
      kind: 'select',
      field: 'cloud_card_source',
      options: options(EnumCardSource, { all: '' }),
    },
    { title: '云卡编号', kind: 'text', field: 'cloud_card_id', code: true },
    { title: '注册开始时间', kind: 'time', field: 'start_time', defaultTime: () => today().start },
    { title: '注册结束时间', kind: 'time', field: 'end_time', defaultTime: () => today().end },
    {
      title: '用户注册渠道',
      kind: 'select',
      field: 'channels',
      options: options(EnumRegistrationChannels, { all: -1, codes: [0, 3, 1, 4] }),
    },
    {
      title: '用户活跃状态',
      kind: 'select',
      field: 'staff_active_status',
      options: options(EnumStaffActiveStatus, { all: 0 }),
    },
  ]
}

/** More filters, for operators who manage the payment service. */
export const payFilters: Filter<StaffFilters>[] = [
  { title: '支卡通签约状态', kind: 'select', field: 'zcard_status', options: agreementOptions },
  {
    title: '支卡通免密签约状态',
    kind: 'select',
    field: 'zcard_withhold_agreement_no',
    options: agreementOptions,
  },
  {
    title: '支卡通白名单',
    kind: 'select',
    field: 'zcard_agreement_whitelist',
    options: options({ 1: '手动录入', 2: '系统上报' }, { all: -1 }),
  },
]

/**
 * Returns the message for the first text that fails, or undefined if both pass. The card's id is
 * tested first, so if both are wrong, the operator sees the message about the card. Other fields,
 * such as the phone number or the times, aren't looked at here.
 */
export function checkFilters({ cloud_card_id, name }: StaffFilters) {
  if (!isPlainText(cloud_card_id)) return '请输入正确的云卡编号~'
  if (!isPlainText(name)) return '请输入正确的姓名~'
}
