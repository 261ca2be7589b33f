// The residents of a project. They live in its rooms, and pay for using the devices.
import type { GetStaffAnalysisBalance, GetStaffAnalysisCount } from '../../src/api/home'
import type { GetUserWhiteList, GetUserWhiteListDetail } from '../../src/api/resident'
import { answer, needs } from '../answer'
import { type Project } from '../data'
import { integer, oneOf, optional, orEmpty, text } from '../fields'
import { paginate, refuse } from '../protocol'
import { daysAgo, guid, noise, perProject, range, sumMoney } from '../seed'
import { buildingsOf, nowhere, placeFields, type Place } from './buildings'
import { userGroupsOf } from './user-groups'

/**
 * Spreading the text gives one name per character, so names of two characters have to be listed
 * separately.
 */
const familyNames = [...'王李张刘陈杨黄赵吴周徐孙马朱胡郭何林高罗', '欧阳', '司马']
const givenNames =
  '子涵 雨桐 浩宇 欣怡 俊杰 思远 梦瑶 一鸣 佳琪 晨 志强 静 晓峰 若曦 天佑 雪 嘉豪 语嫣 文博 婷'.split(' ')
/**
 * The empty entry leaves about a quarter of the residents without a class.
 */
const classes = ['机械2401', '软件工程2402', '护理学（五年制本硕连读实验班）2403', '']

/** The details of a resident that are derived from their number. */
function detailsOf(number: number, isInactive: boolean) {
  // The same `at` always gives the same draw for a resident. Comparing one draw with rising limits
  // therefore splits the residents into shares: for the channel, 0.7 gives 4, 0.85 gives 0 and
  // 0.95 gives 3. A new detail needs an unused `at`, or it will be tied to another one.
  const random = (at: number) => noise(number, -at)
  // Most residents have bound a card in an app, some got one from an operator, and some have none.
  const registration_channels = random(1) < 0.6 ? 1 : random(1) < 0.8 ? 4 : random(1) < 0.9 ? 0 : 3
  // About a fifth have no card, whatever their channel. For the rest, 2 goes with channel 3. The
  // phone, the deposit and the card's id below depend on this.
  const cloud_card_source = random(2) < 0.2 ? 0 : registration_channels === 3 ? 2 : 1
  // Decides about `alipay_account` and `withhold_info` together, so that no resident has just one
  // of them.
  const hasAgreement = random(3) < 0.3
  // Some inactive residents have only registered recently.
  const registeredDaysAgo =
    isInactive && number % 2 ? 1 + Math.floor(30 * random(4)) : 30 + Math.floor(900 * random(4))
  // Five days after the registration, but not in the future: for someone who registered 3 days
  // ago, -2 is raised to 0, which is today.
  const agreedAt = daysAgo(Math.max(0, registeredDaysAgo - 5))
  // The multiplication scatters the phone numbers without repeating any: resident 1 gets 31415927
  // after the prefix, resident 2 gets 62831854. The card's id contains the padded number as it is,
  // so resident 12 has '00000000C00000120000'.
  return {
    // Real phone numbers never begin with 161. Some residents who got their card from an operator gave no phone number.
    phone:
      cloud_card_source === 2 && random(19) < 0.4
        ? ''
        : `161${String((number * 31_415_927) % 1e8).padStart(8, '0')}`,
    sex: random(5) < 0.05 ? 0 : random(5) < 0.55 ? 1 : 2,
    code: random(6) < 0.5 ? `3301${String(number).padStart(14, '0')}` : '',
    class_department: classes[Math.floor(classes.length * random(7))],
    frozen_balance: random(8) < 0.03 ? 5 : 0,
    cash_coupon_balance: random(9) < 0.3 ? 8.5 : 0,
    // Some residents who pay without a card have not got their deposit back yet.
    card_deposit: cloud_card_source === 2 || (!cloud_card_source && random(19) < 0.3) ? 20 : 0,
    cloud_card_id: cloud_card_source ? `00000000C${String(number).padStart(7, '0')}0000` : '',
    cloud_card_source,
    /** 1: reported lost. */
    card_status: cloud_card_source && random(18) < 0.04 ? 1 : 0,
    registration_channels,
    create_at: daysAgo(registeredDaysAgo),
    create_by_name: registration_channels === 3 ? '陈晓岚' : '',
    last_login_time: registration_channels === 3 ? '' : daysAgo(Math.floor(9 * random(10))),
    last_use_time: daysAgo(Math.floor(5 * random(11))),
    description: random(12) < 0.05 ? '腿伤未愈，暂住一楼；热水卡由室友代领' : '',
    extends: random(13) < 0.2 ? [{ name: '学号', value: `2024${String(number).padStart(6, '0')}` }] : null,
    alipay_account: hasAgreement ? `resident${number}@example.com` : '',
    alipay_account_real_name: '',
    pay_account:
      random(14) < 0.1
        ? JSON.stringify([{ platform: 'abc', account: `62284800${number}`, name: '本人', bank: '103' }])
        : '',
    refundcash_whitelist: random(15) < 0.05 ? 1 : 0,
    zcard_agreement_whitelist: random(16) < 0.05 ? 1 : random(16) < 0.1 ? 2 : 0,
    withhold_info: hasAgreement
      ? {
          alipay: undefined,
          branch_card: {
            user_id: `2088${String(number).padStart(12, '0')}`,
            zcard_status: 1,
            zcard_agreement_time: agreedAt,
            agreement_no: random(17) < 0.7 ? `2026${String(number).padStart(16, '0')}` : '',
            withhold_agreement_time: random(17) < 0.7 ? agreedAt : '',
          },
        }
      : null,
  }
}

/**
 * Numbers run on across all rooms and buildings. The list and its objects are shared: other
 * features add to it, edit residents in place and compare them by identity, so don't return
 * copies.
 */
export const residentsOf = perProject('residents', (dice, project) => {
  const groups = userGroupsOf(project)
  let number = 0
  return buildingsOf(project).flatMap(building =>
    building.floors.flatMap(floor =>
      floor.rooms.flatMap(room =>
        range(1, 3 + dice(3)).map(() => {
          // One draw decides both the status and whether `detailsOf` treats the resident as
          // inactive, so the two can't contradict each other. Of 100 values, 0 to 5 give 2, 6 to
          // 16 give 1, and the remaining 83 give 3.
          const random = dice(100)
          number++
          // Multiplying two draws favours low balances: 50 and 40 make 20 yuan, and the highest
          // possible is 99 × 109 / 100 = 107.91. Groups are assigned in turn, so with 4 groups
          // resident 5 gets the one at index 1. There must be at least one group. The cast of
          // `place` allows residents who live nowhere, which can come from adding or editing.
          return {
            id: guid('resident', project.projectappid, String(number)),
            number,
            name: familyNames[dice(familyNames.length)] + givenNames[dice(givenNames.length)],
            /** 0: normal, 1: frozen. */
            status: dice(60) ? 0 : 1,
            /** 1: active, 2: inactive, 3: has consumed. */
            active_status: random < 6 ? 2 : random < 17 ? 1 : 3,
            /** In yuan. Most balances are low, a few are high. */
            balance: (dice(100) * dice(110)) / 100,
            place: { building, floor, room } as Place | undefined,
            group_id: groups[number % groups.length].id,
            ...detailsOf(number, random < 6),
          }
        }),
      ),
    ),
  )
})
/**
 * Derived from the generated residents, so a field added there must also be set where
 * 'adduserbyartificial' creates one.
 */
export type Resident = ReturnType<typeof residentsOf>[number]

/**
 * Returns the object from the list itself. 'staffmodif' changes it in place, and `ordersOf`
 * compares it by identity.
 */
export const residentOf = (project: Project, id: string) =>
  residentsOf(project).find(resident => resident.id === id) ?? refuse('error_staff_not_exists')

/** Returns a resident in the format of the server. */
export function staffOf(project: Project, { place, ...resident }: Resident) {
  // The nested place is replaced by the fields that `placeFields` makes of it. The group's name is
  // looked up on each call, so a renamed group shows at once, and one that no longer exists gives
  // an empty name.
  return {
    ...resident,
    group_name: userGroupsOf(project).find(({ id }) => id === resident.group_id)?.name ?? '',
    ...placeFields(place),
  }
}

/**
 * Keeps empty text apart from 0, because 0 is a real code in several filters: `sex` 0 finds those
 * whose sex isn't known, while an empty `sex` finds everyone.
 */
const code = optional(orEmpty(integer))
/** Whether a value passes a filter. If the filter is missing, empty or the code for "all", every value does. */
const passes = (filter: number | '' | undefined, all: number, value: unknown) =>
  filter === undefined || filter === '' || filter === all || filter === Number(value)

answer<typeof GetUserWhiteList>()(
  'getUserWhiteList',
  {
    page_index: integer,
    page_size: integer,
    name: optional(text),
    phone: optional(text),
    status: code,
    sex: code,
    group_id: optional(text),
    building_id: optional(text),
    floor_id: optional(text),
    room_id: optional(text),
    cloud_card_id: optional(text),
    cloud_card_source: code,
    channels: code,
    staff_active_status: code,
    refundcash_whitelist: code,
    zcard_status: code,
    zcard_withhold_agreement_no: code,
    zcard_agreement_whitelist: code,
    start_time: optional(text),
    end_time: optional(text),
  },
  needs(1, ({ fields, project }) => {
    // Missing texts become empty, which every name and phone contains, so they filter nothing.
    const { name = '', phone = '', cloud_card_id, start_time, end_time } = fields
    const found = residentsOf(project).filter(resident => {
      // Someone without `withhold_info`, like every newly added resident, counts as having card
      // status 0 and no agreement number.
      const { place, withhold_info } = resident
      const agreement = withhold_info?.branch_card
      // The code for "all" differs between filters, since it must not be one of the real codes: -2
      // for the status, 3 for the sex, 0 for the activity and -1 for the others. The id `nowhere`
      // finds residents without a place, but combined with a floor or a room it finds nobody.
      return (
        resident.name.includes(name) &&
        resident.phone.includes(phone) &&
        passes(fields.status, -2, resident.status) &&
        passes(fields.sex, 3, resident.sex) &&
        (!fields.group_id || resident.group_id === fields.group_id) &&
        (!fields.building_id || (place?.building.id ?? nowhere) === fields.building_id) &&
        (!fields.floor_id || place?.floor.id === fields.floor_id) &&
        (!fields.room_id || place?.room.id === fields.room_id) &&
        (!cloud_card_id || resident.cloud_card_id === cloud_card_id) &&
        passes(fields.cloud_card_source, -1, resident.cloud_card_source) &&
        passes(fields.channels, -1, resident.registration_channels) &&
        passes(fields.staff_active_status, 0, resident.active_status) &&
        passes(fields.refundcash_whitelist, -1, resident.refundcash_whitelist) &&
        passes(fields.zcard_status, -1, agreement?.zcard_status ?? 0) &&
        passes(fields.zcard_withhold_agreement_no, -1, agreement?.agreement_no ? 1 : 0) &&
        passes(fields.zcard_agreement_whitelist, -1, resident.zcard_agreement_whitelist) &&
        (!start_time || resident.create_at >= start_time) &&
        (!end_time || resident.create_at <= end_time)
      )
    })
    // Only the rows of the requested page are converted by `staffOf`.
    const { rows, total_count: count } = paginate(found, fields, resident => staffOf(project, resident))
    const countOf = (activeStatus: number) =>
      found.filter(({ active_status }) => active_status === activeStatus).length
    // The sums and counts cover everyone who was found, not just the page. `cash_coupon_balance`
    // carries the three counts by activity, not an amount.
    return {
      rows,
      count,
      total_balance: sumMoney(found, ({ balance }) => balance),
      deposit: sumMoney(found, ({ card_deposit }) => card_deposit),
      cash_coupon_balance: { ActiveCount: countOf(1), InactiveCount: countOf(2), ConsumeCount: countOf(3) },
    }
  }),
)

answer<typeof GetUserWhiteListDetail>()(
  'getUserWhiteListDetail',
  { id: text },
  needs(1, ({ fields, project }) => staffOf(project, residentOf(project, fields.id))),
)

// Takes no fields and adds up the balances of all residents, including frozen and inactive ones.
// The request has to pass both `needs`.
answer<typeof GetStaffAnalysisBalance>()(
  'staffAnalysisBalance',
  {},
  needs(
    1,
    needs(199, ({ project }) => ({
      total_balance: sumMoney(residentsOf(project), ({ balance }) => balance),
    })),
  ),
)

// The fields are checked but don't influence the result: either status gives the same numbers, and
// no rows are returned.
answer<typeof GetStaffAnalysisCount>()(
  'staffAnalysisCount',
  { status: oneOf('0,1'), page_index: oneOf('1'), page_size: oneOf('1') },
  needs(
    1,
    needs(198, ({ project }) => {
      const count = (activeStatus: number) =>
        residentsOf(project).filter(({ active_status }) => active_status === activeStatus).length
      // Those with `active_status` 1 only appear in the total. With 200 residents, 12 inactive and
      // 160 who have consumed, the other 28 are these.
      return { total_count: residentsOf(project).length, inactive_count: count(2), consume_count: count(3) }
    }),
  ),
)
