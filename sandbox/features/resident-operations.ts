// Adding and editing residents. Each change is recorded.
import type { GetStaffChangeRecord, GetStaffChangeRecordDetails, ModifyStaff } from '../../src/api/resident'
import type { AddUserByArtificial } from '../../src/api/cloud-card'
import { answer, needs } from '../answer'
import { userId, type Project } from '../data'
import { integer, matching, optional, orEmpty, phone, record, text, type Field } from '../fields'
import { daysAgo, guid, perProject, update } from '../seed'
import { refuse } from '../protocol'
import { writeEntry } from './books'
import { buildingsOf, nowhere } from './buildings'
import { unusedCardId, recordCardEvent } from './cards'
import { residentOf, residentsOf, type Resident } from './residents'
import { userGroupsOf } from './user-groups'

/**
 * Converts text as well as numbers, so '2' becomes 2. A value outside the three codes, such as 3,
 * becomes undefined.
 */
const sex: Field<number> = value => ([0, 1, 2].includes(Number(value)) ? Number(value) : undefined)
/**
 * Needs a digit before the point and allows at most three decimals, without a sign: '12.345'
 * matches, '.5', '-1' and '1.2345' don't.
 */
const money = matching(/^\d+(\.\d{1,3})?$/)

/**
 * Callers use the result without checking it, so they rely on `refuse` not returning.
 */
const groupOf = (project: Project, id: string) =>
  userGroupsOf(project).find(group => group.id === id) ?? refuse('staffGroup_not_exists')

/**
 * A resident may live nowhere, but only if the floor and the room are empty too. Otherwise each id
 * is looked up inside the parent found before it, so a room that belongs to another floor is
 * rejected, even if it exists.
 */
function placeOf(project: Project, building_id: string, floor_id: string, room_id: string) {
  if (building_id === nowhere && !floor_id && !room_id) return undefined
  const building = buildingsOf(project).find(({ id }) => id === building_id)
  const floor = building?.floors.find(({ id }) => id === floor_id)
  const room = floor?.rooms.find(({ id }) => id === room_id)
  // A room is only found if its building and its floor were found, which is why the two assertions
  // hold.
  return room ? { building: building!, floor: floor!, room } : refuse('error_args', 'there is no such room')
}

/**
 * An empty phone may be shared by many residents, any other only belongs to one. The resident
 * being edited isn't left out of the search, so an edit may only call this if the phone has
 * changed.
 */
function checkPhone(project: Project, phone: string) {
  if (phone && residentsOf(project).some(resident => resident.phone === phone)) refuse('error_phone_exists')
}

/**
 * The optional fields get their defaults where the resident is created. An id left out there has
 * the same effect as the `nowhere` building with an empty floor and room.
 */
const staff = {
  name: matching(/^\S+$/),
  phone: optional(orEmpty(phone)),
  sex: optional(sex),
  group_id: text,
  description: optional(text),
  building_id: optional(text),
  floor_id: optional(text),
  room_id: optional(text),
}

answer<typeof AddUserByArtificial>()(
  'adduserbyartificial',
  {
    staff: record(staff),
    cloud_card_id: matching(/^[A-Za-z0-9]*$/),
    money: orEmpty(money),
    deposit: money,
    // A photo as a data URL, or an empty text.
    head_img: optional(matching(/^$|^data:image\/(jpeg;base64,\/9j\/|png;base64,iVBORw0KGgo)/)),
  },
  needs(102, call => {
    // The phone, the place and the group are checked before the first `writeEntry`, so a refusal
    // there leaves neither an entry nor a resident behind. Keep new checks above those calls.
    const { fields, project, operator } = call
    const { name, phone = '', sex = 0, description = '', group_id } = fields.staff
    const { building_id = nowhere, floor_id = '', room_id = '' } = fields.staff
    checkPhone(project, phone)
    // An empty id skips the check and stays empty. The resident then has no card:
    // `cloud_card_source` is 0, and no card event is recorded.
    const cloud_card_id = fields.cloud_card_id && unusedCardId(project, fields.cloud_card_id)
    const all = residentsOf(project)
    // The initial residents are numbered from 1 without gaps, so after 200 of them the next one is
    // 201. This holds as long as nobody is taken out of the list. The id is derived from the
    // number and would repeat with it.
    const number = all.length + 1
    // The balance and the deposit start at 0 here, as the paid amounts go to `writeEntry` below.
    // Channel 3 matters later: 'staffmodif' only lets the phone of such residents change.
    const resident: Resident = {
      id: guid('resident', project.projectappid, String(number)),
      number,
      name,
      phone,
      status: 0,
      active_status: 1,
      balance: 0,
      place: placeOf(project, building_id, floor_id, room_id),
      group_id: groupOf(project, group_id).id,
      sex,
      code: '',
      class_department: '',
      frozen_balance: 0,
      cash_coupon_balance: 0,
      card_deposit: 0,
      cloud_card_id,
      cloud_card_source: cloud_card_id ? 2 : 0,
      card_status: 0,
      registration_channels: 3,
      create_at: daysAgo(0),
      create_by_name: operator.name,
      last_login_time: '',
      last_use_time: '',
      description,
      extends: null,
      alipay_account: '',
      alipay_account_real_name: '',
      pay_account: '',
      refundcash_whitelist: 0,
      zcard_agreement_whitelist: 0,
      withhold_info: null,
    }
    const byHand = { resident, channel: 1 }
    // The patterns of the fields only let through digits with a point, or an empty `money`, so
    // neither number can be NaN. Empty text becomes 0, and an amount of 0 writes no entry.
    const [money, deposit] = [Number(fields.money), Number(fields.deposit)]
    if (money) writeEntry(call, { kind: 'topUp', money, status: 0, ...byHand })
    if (deposit) writeEntry(call, { kind: 'deposit', money: deposit, ...byHand })
    // Changes the list itself, since the other features find the new resident through
    // `residentsOf`. It goes to the front, so the list isn't ordered by number.
    all.unshift(resident)
    if (cloud_card_id) recordCardEvent(call, { kind: 'issue', cloud_card_id, resident, deposit })
  }),
)

/** The accounts for refunds. They are sent either as JSON text or as a list. */
const payees: Field<string> = value =>
  typeof value === 'string' ? value : value ? JSON.stringify(value) : ''

/**
 * Copies the values under the names that a change record uses. A record must not hold the resident
 * itself, because `update` changes that object and both sides of the record would then look the
 * same.
 */
const snapshot = ({ name, phone, sex, class_department }: Resident) => ({
  name,
  MobilePhone: phone,
  Sex: sex,
  class_department,
})

/** Newest first. Initially, it contains some residents whose phone number was added after their registration. */
const changesOf = perProject('resident changes', (_, project) =>
  residentsOf(project)
    .filter(({ number }) => number % 5 === 0)
    .map(resident => ({
      id: guid('resident change', resident.id),
      staff_id: resident.id,
      change_time: daysAgo(resident.number % 28),
      username: '陈晓岚',
      before_change_record: { ...snapshot(resident), MobilePhone: '', Sex: 0 },
      after_change_record: snapshot(resident),
    })),
)

answer<typeof ModifyStaff>()(
  'staffmodif',
  {
    system_user_id: text,
    id: text,
    name: matching(/^(?!null$).{1,20}$/),
    sex,
    phone: text,
    building_id: text,
    floor_id: text,
    room_id: text,
    group_id: text,
    // Missing if the record is edited with `UpdateUserInfo`, which sends fewer fields.
    group_name: optional(text),
    status: integer,
    alipay_account: text,
    alipay_account_real_name: text,
    description: text,
    pay_account: payees,
    zcard_agreement_whitelist: optional(integer),
  },
  needs(3, ({ fields, project, operator }) => {
    // What is taken out here must not end up in the resident: the ids of the place are turned into
    // `place` below, and the operator's id and the group's name only serve as checks.
    const { system_user_id, id, group_name, building_id, floor_id, room_id, ...newFields } = fields
    const resident = residentOf(project, id)
    // If the request has no `zcard_agreement_whitelist`, the present value is kept, so that
    // `update` doesn't receive undefined for it.
    const changes = {
      ...newFields,
      zcard_agreement_whitelist: newFields.zcard_agreement_whitelist ?? resident.zcard_agreement_whitelist,
    }
    if (system_user_id !== userId(operator.phone, project))
      refuse('error_args', 'system_user_id is not the operator')
    // An unchanged phone skips these checks. Otherwise `checkPhone` would find the resident's own
    // number, and nobody who registered through another channel could be edited at all.
    if (changes.phone !== resident.phone) {
      if (resident.registration_channels !== 3) refuse('error_args', 'the phone belongs to an app account')
      // Empty text passes too, which removes the phone.
      if (!/^(1[3-9]\d{9})?$/.test(changes.phone)) refuse('error_args', 'phone is no mobile number')
      checkPhone(project, changes.phone)
    }
    // A status other than 0 and 1 may stay, but can't be newly set: a resident with status 2 can
    // be saved with 2, one with status 0 can't.
    if (![0, 1, resident.status].includes(changes.status)) refuse('error_staff_status')
    // Follows the same rule as the status. Some initial residents have a 2 here and can still be
    // edited.
    if (![0, 1, resident.zcard_agreement_whitelist].includes(changes.zcard_agreement_whitelist))
      refuse('error_args', 'only the system sets this zcard_agreement_whitelist')
    const group = groupOf(project, changes.group_id)
    if (group_name !== undefined && group.name !== group_name)
      refuse('error_args', 'group_name is that of another group')
    // The last check. Nothing has been changed up to here, so a refused request leaves the
    // resident as it was.
    const place = placeOf(project, building_id, floor_id, room_id)

    // Fetched before the update: if this call is the one that builds the list, its initial records
    // must still be made from the resident's old values.
    const all = changesOf(project)
    const before_change_record = snapshot(resident)
    update(resident, { ...changes, place })
    // The length of the list makes the id differ between several changes of one resident. It works
    // because records are only added, never removed.
    all.unshift({
      id: guid('resident change', id, String(all.length)),
      staff_id: id,
      change_time: daysAgo(0),
      username: operator.name,
      before_change_record,
      after_change_record: snapshot(resident),
    })
  }),
)

answer<typeof GetStaffChangeRecord>()(
  'staffchangerecord',
  { staff_id: text },
  needs(1, ({ fields, project }) => {
    // With no changes, the answer is the text '[]' instead of an empty list.
    const found = changesOf(project).filter(({ staff_id }) => staff_id === fields.staff_id)
    return found.length ? found.map(({ id, change_time, username }) => ({ id, change_time, username })) : '[]'
  }),
)

answer<typeof GetStaffChangeRecordDetails>()(
  'staffchangerecorddetails',
  { id: text },
  needs(1, ({ fields, project }) => {
    // Takes the id of a change, as listed by 'staffchangerecord', not that of a resident. Both ids
    // are left out of the answer.
    const found = changesOf(project).find(({ id }) => id === fields.id)
    if (!found) return refuse('info_not_exist')
    const { id: _, staff_id: __, ...change } = found
    return change
  }),
)
