/*
 * Checks that readNumbers converts numeric texts in the chosen fields and leaves everything else
 * as it was, whatever the shape of the response.
 */
import { expect, test } from 'vitest'
import { readNumbers } from './values'

test.each([
  ['a count that is sent as text becomes a number', { count: '319' }, { count: 319 }],
  ['amounts in a list become numbers', [{ money: '-12.50', count: '0' }], [{ money: -12.5, count: 0 }]],
  ['a tiny amount in scientific notation becomes a number', { money: '1E-05' }, { money: 0.00001 }],
  [
    'a deeply nested count becomes a number',
    { rows: [{ day: [{ count: '6' }] }] },
    { rows: [{ day: [{ count: 6 }] }] },
  ],
  [
    'texts in other fields stay texts',
    { phone: '13800000000', room: '0201' },
    { phone: '13800000000', room: '0201' },
  ],
  ['missing values stay missing', { count: '', money: null }, { count: '', money: null }],
  [
    "texts that aren't numbers stay texts",
    { count: '热水', money: '1,250' },
    { count: '热水', money: '1,250' },
  ],
  ['a response that is a text stays as it is', '[]', '[]'],
  ['a response without data stays as it is', true, true],
])('%s', (_, reply: unknown, read) => {
  // readNumbers returns nothing and changes the reply in place, so the reply itself is compared.
  // Fields not named here, such as phone, must keep their leading zeros.
  readNumbers(reply, { count: Number, money: Number })
  expect(reply).toEqual(read)
})
