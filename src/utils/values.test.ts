import { expect, test } from 'vitest'
import { readNumbers } from './values'

test.each([
  ['a count', { count: '319' }, { count: 319 }],
  ['money', [{ money: '-12.50', count: '0' }], [{ money: -12.5, count: 0 }]],
  ['tiny money, as some servers write it', { money: '1E-05' }, { money: 0.00001 }],
  ['what stands deep in it', { rows: [{ day: [{ count: '6' }] }] }, { rows: [{ day: [{ count: 6 }] }] }],
  ['no other field', { phone: '13800000000', room: '0201' }, { phone: '13800000000', room: '0201' }],
  ['nothing that is missing', { count: '', money: null }, { count: '', money: null }],
  ['no words', { count: '热水', money: '1,250' }, { count: '热水', money: '1,250' }],
  ['no list in a text', '[]', '[]'],
  ['no success without data', true, true],
])('reads %s', (_, reply: unknown, read) => {
  readNumbers(reply, { count: Number, money: Number })
  expect(reply).toEqual(read)
})
