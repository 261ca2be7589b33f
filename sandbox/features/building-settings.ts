// The times of day at which the devices of a building can be used.
import type {
  AddBuildingSettings,
  DeleteBuildingSettings,
  GetBuildingSettingsDetails,
  GetBuildingSettingsList,
  SupplySlot,
  UpdateSaveAppointmentSupplyTime,
  UpdateSaveServiceTime,
} from '../../src/api/building-setting'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { integer, listOf, matching, optional, orNull, record, text, type Field } from '../fields'
import { paginate, refuse } from '../protocol'
import { guid, perProject } from '../seed'
import { buildingsOf } from './buildings'

/**
 * Keeps the usage times of each project as one array of settings, each for a building and a device
 * type. The handlers change that array, or the slot lists in it, in place, so later requests see
 * the result. Slots travel as JSON text: `slots` parses and checks them on the way in, and
 * `toResponse` writes them on the way out. Slots and added settings draw their ids from one shared
 * counter.
 */
const minute = matching(/^\d{4}-\d\d-\d\d \d\d:\d\d$/)
/**
 * The id is optional because a slot that is yet to be added has none.
 */
const slotList = listOf(record({ id: optional(text), start_time: minute, end_time: minute }))

/**
 * Reads a list of slots from JSON text that has no unnecessary spaces. Each slot must end after it starts, on the same
 * day.
 */
const slots: Field<SupplySlot[]> = value => {
  // `JSON.parse` throws on malformed text. The catch turns that into `undefined`, the same result
  // as for a list of the wrong shape.
  try {
    const list = slotList(JSON.parse(String(value)))
    // Both times have the same fixed width, so comparing them as text orders them by time:
    // `2026-03-02 06:00` is less than `2026-03-02 08:30`.
    const isOfOneDay = ({ start_time, end_time }: SupplySlot) =>
      start_time.slice(0, 10) === end_time.slice(0, 10) && start_time < end_time
    // Whitespace may only stand before two digits and a colon. The gap in `2026-03-02 06:00`
    // passes, but a space after a comma rejects the whole text. An empty list passes, which
    // `changeSlots` needs for deleting.
    return list?.every(isOfOneDay) && !/\s(?!\d\d:)/.test(String(value)) ? list : undefined
  } catch {
    return undefined
  }
}

let idCount = 0
/**
 * The id comes after the spread, so it replaces any id that was sent with the slot.
 */
const newSlot = (slot: SupplySlot): SupplySlot => ({ ...slot, id: guid('slot', String(++idCount)) })
const sampleSlot = (start: string, end: string) =>
  newSlot({ start_time: `2026-03-02 ${start}`, end_time: `2026-03-02 ${end}` })

/**
 * The types that a new setting may have. 8 and 9 occur in none of the initial settings.
 */
const types = [0, 2, 3, 4, 8, 5, 9]

/** The initial settings. Washing machines have no times, and there are no settings for shoe washers and dryers. */
export const buildingSettingsOf = perProject('building settings', (_, project) =>
  buildingsOf(project).flatMap(({ id: building_id, name }, at) =>
    [0, 2, 3, 4, 5].map(device_type => ({
      id: guid('building setting', project.projectappid, building_id, String(device_type)),
      building_id,
      building_name: at ? name : `${name}（博士后公寓及留学生交流中心，原第三招待所东区附属楼，含地下一层）`,
      device_type,
      service_time:
        device_type === 3
          ? []
          : [sampleSlot('06:00', '08:30'), sampleSlot('11:00', '13:30'), sampleSlot('17:00', '23:00')],
      appointment_supply_time: device_type === 0 ? [sampleSlot('09:00', '12:00')] : [],
    })),
  ),
)

/**
 * Returns the stored object itself, not a copy, so callers can change its slot lists.
 */
const settingOf = (project: Project, id: string) =>
  buildingSettingsOf(project).find(setting => setting.id === id) ?? refuse('error_args', `there is no ${id}`)

type Setting = ReturnType<typeof buildingSettingsOf>[number]
/**
 * `JSON.stringify` puts no spaces between the parts, so `slots` accepts this text when it is sent
 * back.
 */
const toResponse = ({ service_time, appointment_supply_time, ...setting }: Setting) => ({
  ...setting,
  service_time: JSON.stringify(service_time),
  // Missing if there are no times for bookings.
  appointment_supply_time: appointment_supply_time.length
    ? JSON.stringify(appointment_supply_time)
    : undefined,
})

answer<typeof GetBuildingSettingsList>()(
  'buildingsettingslist',
  { page_index: integer, page_size: integer },
  needs(18, ({ fields, project }) => paginate(buildingSettingsOf(project), fields, toResponse)),
)

answer<typeof GetBuildingSettingsDetails>()(
  'buildingsettingsdetails',
  { id: text },
  needs(18, ({ fields, project }) => toResponse(settingOf(project, fields.id))),
)

answer<typeof AddBuildingSettings>()(
  'addbuildingsettings',
  {
    building_settings: record({
      building_id: orNull(text),
      device_type: integer,
      service_time: slots,
      appointment_supply_time: optional(slots),
    }),
  },
  needs(18, ({ fields: { building_settings: newSetting }, project }) => {
    const { building_id, device_type, service_time, appointment_supply_time = [] } = newSetting
    const settings = buildingSettingsOf(project)
    const building = buildingsOf(project).find(({ id }) => id === building_id)
    // A building id of null or an empty text is allowed and means no particular building. Only an
    // id that is given but unknown is refused.
    if ((building_id && !building) || !types.includes(device_type)) refuse('error_args')
    // `slots` lets `[]` through, so a setting without times has to be refused here.
    if (!service_time.length) refuse('error_service_time')
    // Null is compared as an empty text, the form in which it is stored. Otherwise a second
    // setting for the same type without a building would go unnoticed.
    if (settings.some(each => each.building_id === (building_id ?? '') && each.device_type === device_type))
      refuse('building_settings_is_exists')
    settings.unshift({
      id: guid('building setting', String(++idCount)),
      building_id: building_id ?? '',
      building_name: building?.name ?? '全部',
      device_type,
      service_time: service_time.map(newSlot),
      appointment_supply_time: appointment_supply_time.map(newSlot),
    })
  }),
)

answer<typeof DeleteBuildingSettings>()(
  'deletebuildingsettings',
  { id: text },
  needs(18, ({ fields, project }) => {
    const settings = buildingSettingsOf(project)
    // `settingOf` refuses an unknown id before `splice` runs. An index of -1 would remove the last
    // setting.
    settings.splice(settings.indexOf(settingOf(project, fields.id)), 1)
  }),
)

/** Adds a slot, or replaces the one with this `supply_id`. Without a new slot, that one is deleted. */
function changeSlots(slots: SupplySlot[], [slot]: SupplySlot[], supply_id?: string) {
  // An empty `supply_id` counts as missing, too.
  if (!supply_id) {
    if (!slot || slot.id) refuse('error_args', 'a new slot has times, and no id')
    return void slots.push(newSlot(slot))
  }
  const at = slots.findIndex(({ id }) => id === supply_id)
  // The replacement must carry the id of the slot it replaces, so the id stays valid for later
  // changes.
  if (at < 0 || (slot && slot.id !== supply_id)) refuse('error_args', `there is no slot ${supply_id}`)
  // Keeps the position in the list. With slots a, b and c and the `supply_id` b, an empty list
  // leaves a and c.
  slots.splice(at, 1, ...(slot ? [slot] : []))
}

answer<typeof UpdateSaveServiceTime>()(
  'saveservicetime',
  { id: text, supply_id: optional(text), service_time: slots },
  needs(18, ({ fields: { id, supply_id, service_time }, project }) =>
    changeSlots(settingOf(project, id).service_time, service_time, supply_id),
  ),
)
answer<typeof UpdateSaveAppointmentSupplyTime>()(
  'saveappointmentsupplytime',
  { id: text, supply_id: optional(text), appointment_supply_time: slots },
  needs(18, ({ fields: { id, supply_id, appointment_supply_time }, project }) =>
    changeSlots(settingOf(project, id).appointment_supply_time, appointment_supply_time, supply_id),
  ),
)
