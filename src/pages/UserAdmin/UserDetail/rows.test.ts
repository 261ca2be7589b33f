/*
 * Checks the rows of a resident's page by what they show, not by their position. `rowsOf` joins
 * the rows of the top card and of the sections into one flat list, with the payment section
 * switched on. One test collects the red values, and the table changes single fields of a resident
 * without problems and looks up one row by its label.
 */
import { expect, test } from 'vitest'
import type { StaffRecord } from '@/api/resident'
import type { InfoRow } from '@/components/record'
import { headRows, residentSections } from './rows'

const residentRecord = {
  id: '7',
  name: '张天佑',
  sex: 1,
  phone: '16131415927',
  status: 0,
  balance: 12.5,
  cloud_card_id: '00000000C00000070000',
  cloud_card_source: 1,
  registration_channels: 1,
} as StaffRecord

const card = { bind() {}, unbind() {} }
/**
 * `flat` opens the sections by one level. The filter then drops the `false` and empty entries that
 * stand for rows left out by a condition.
 */
const rowsOf = (resident: StaffRecord) =>
  [headRows(resident), ...residentSections(resident, card, true)].flat().filter(row => !!row) as InfoRow[]

test('only problems of a resident are shown in red', () => {
  const redValues = (resident: StaffRecord) =>
    rowsOf(resident)
      .filter(({ color }) => color === 'var(--red)')
      .map(({ value }) => value)
  expect(redValues(residentRecord)).toEqual([])
  const problems = {
    phone: '',
    balance: 0,
    frozen_balance: 5,
    status: 1,
    cloud_card_id: '',
    cloud_card_source: 0,
  }
  // The values are in the order of the rows, not of `problems`: phone, balance, status, frozen
  // amount, card.
  expect(redValues({ ...residentRecord, ...problems })).toEqual(['', '￥0.00', '冻结', '￥5.00', '未绑定'])
})

const bank = (platform: string) => ({
  pay_account: JSON.stringify([{ platform, account: '6228', name: '张' }]),
})
/**
 * Signed for the card but without an agreement number, so the two agreements can be told apart:
 * the first counts as signed, the second doesn't.
 */
const agreement = { zcard_status: 1, zcard_agreement_time: '2026-03-01 08:00:00', agreement_no: '' }

test.each<[Partial<StaffRecord>, label: string, text: string]>([
  [{ sex: 7 }, '姓名：', '张天佑 (未知)'],
  [{ last_login_time: '', last_use_time: '2026-03-01 08:00:00' }, '上次活跃', '2026-03-01 08:00:00'],
  [{ extends: [{ name: '学号', value: '2024' }] }, '学号', '2024'],
  [bank('abc'), '农行账号', '6228'],
  [bank('other'), '农行账号', 'nothing'],
  [{ pay_account: '{' }, '农行账号', 'nothing'],
  [{}, '云卡状态', 'APP绑定 [解绑]'],
  [{ cloud_card_source: 0 }, '云卡状态', '未绑定 [去绑卡]'],
  [{ cloud_card_source: 0, registration_channels: 3 }, '云卡状态', '未绑定'],
  [{ cloud_card_source: 1, registration_channels: 3 }, '云卡状态', 'APP绑定'],
  [{ withhold_info: null }, '支卡通签约状态', 'nothing'],
  [{ withhold_info: { branch_card: agreement } }, '支卡通签约时间', agreement.zcard_agreement_time],
  [{ withhold_info: { branch_card: agreement } }, '支卡通免密签约状态', '未签约'],
  [{ withhold_info: { branch_card: agreement, alipay: {} } }, '支卡通签约状态', '未签约'],
  [{ zcard_agreement_whitelist: 2 }, '是否支卡通白名单', '支卡通白名单'],
])('for a resident with %j, the row "%s" shows %s', (patch, label, text) => {
  const row = rowsOf({ ...residentRecord, ...patch }).find(row => row.label === label)
  // "nothing" stands both for a row that is absent and for one whose value is undefined.
  expect(row?.link ? `${row.value} [${row.link}]` : (row?.value ?? 'nothing')).toBe(text)
})
