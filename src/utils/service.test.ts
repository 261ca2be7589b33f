/*
 * Checks the tags for urgency levels, and the texts with the days and hours of contacts.
 */
import { expect, test } from 'vitest'
import { serviceContacts, urgentStatus } from './service'

test('an unknown level is shown as urgent, and a missing level has no tag', () => {
  expect(urgentStatus(9)).toEqual(urgentStatus(4))
  // 0 is a level of its own and must not count as missing, unlike the empty string.
  expect(urgentStatus(0)?.text).toBe('未知')
  expect(urgentStatus('')).toBeNull()
})

// Days are sorted before a run is detected, so "5,1,2,3,4" is a range. A missing start becomes
// 00:00, a missing end 01:00.
test.each([
  ['5,1,2,3,4', '08:30:00', '17:00:00', '周一至周五-08:30 ~ 17:00'],
  ['7,1,2,3,4,5,6', '08:30:00', '17:00:00', '周一至周日-08:30 ~ 17:00'],
  ['6', '08:30:00', '', '周六-08:30 ~ 01:00'],
  ['1,3', null, '17:00:00', '(周一、周三)-00:00 ~ 17:00'],
  ['6', '8:00:00', '17:30:00', '周六-08:00 ~ 17:30'],
  ['', '08:30:00', '17:00:00', '08:30 ~ 17:00'],
  [null, '08:30:00', '17:00:00', '08:30 ~ 17:00'],
])(
  'a contact for the days "%s", from "%s" to "%s", is shown with "%s"',
  (weeks, start_time, end_time, dateTime) => {
    expect(serviceContacts([{ id: 1, weeks, start_time, end_time }])).toMatchObject([{ id: 1, dateTime }])
  },
)

test('an empty response has no contacts', () => {
  expect(serviceContacts('[]')).toEqual([])
})
