/*
 * Checks that a stored project registration comes back unchanged when it passes through the form.
 * `toForm` turns the stored entry into form data and `toEntry` turns that back, with the same
 * stored entry as its base. The cases vary some stored fields and list where the sent entry may
 * differ.
 */
import { expect, test } from 'vitest'
import type { ProjectEntryInfo } from '@/api/payment'
import { toEntry, toForm } from './project-entry'

/**
 * `entry_id`, `consume_scene` and `create_time` aren't in the form, so they survive only because
 * `toEntry` spreads the stored entry. The scene is 6 because the default of 0 would hide a loss.
 */
const stored: ProjectEntryInfo & Record<string, unknown> = {
  entry_id: 7,
  project_id: '20240101',
  project_name: '海棠苑宿舍',
  admin_name: '孙经理',
  admin_phone: '13800000001',
  service_phone: '4008001234',
  address: '学院路18号',
  gps_position: '120.128,30.259',
  staff_count: 1200,
  online_time: '2027-02-20T08:30:00',
  recharge_enable: 0,
  withdraw_timespan: '[{"start":"06-20","end":"07-10"}]',
  consume_scene: 6,
  business_range: '饮水,洗浴',
  permit_papers: '["data:image/png;base64,AA","data:image/png;base64,BB"]',
  create_time: '2026-12-01 08:00:00',
}

/** Returns what is sent if an entry is saved without changes. */
const sendUnchanged = (entry: ProjectEntryInfo) => {
  const { papers, ...fields } = toForm(entry)
  // `toEntry` takes the photos as separate JSON text. The `in` check narrows the type of a picture
  // to one with a `url`.
  return toEntry(fields, JSON.stringify(papers.map(paper => 'url' in paper && paper.url)), entry)
}

const defaultPeriod = '[{"start":"01-01","end":"01-01"}]'
// Without a third element, the stored fields must be sent exactly as they were.
test.each<[why: string, storedFields: object, sentFields?: object]>([
  ['all its fields', {}],
  ["periods that aren't a list", { withdraw_timespan: '寒暑假' }],
  ["a service that the form doesn't offer", { business_range: '充电,洗浴' }],
  ['its services, but without empty ones', { business_range: ',洗浴,' }, { business_range: '洗浴' }],
  ['the default period if it had none', { withdraw_timespan: null }, { withdraw_timespan: defaultPeriod }],
  [
    'a list of pictures instead of a single one',
    { permit_papers: 'data:,A' },
    { permit_papers: '["data:,A"]' },
  ],
  ['no position if half of it was missing', { gps_position: '120.1,' }, { gps_position: '' }],
  ['a number instead of a text', { staff_count: '1200' }, { staff_count: 1200 }],
])("an entry that wasn't edited is saved with %s", (_, storedFields, sentFields = {}) => {
  const entry = { ...stored, ...storedFields }
  expect(sendUnchanged(entry)).toEqual({ ...entry, ...sentFields })
})
