/*
 * Checks typed and pasted texts against the results that the checks and cleaners must give.
 */
import { expect, test } from 'vitest'
import { cleanInput, isDigits, isPlainText, plainPhone, toDial } from './checks'

// `\d` doesn't match full-width digits, and without the `m` flag `$` doesn't match before a final
// line break.
test.each([
  ['0123456789', true],
  ['', true],
  ['12.5', false],
  ['１２', false],
  ['12\n', false],
])('%j contains only digits: %s', (text, digits) => {
  expect(isDigits(text)).toBe(digits)
})

// 🌀 and 🙏 are the two ends of the refused range, and "null" is refused only as the whole text.
test.each([
  ['好😀', false],
  ['🌀', false],
  ['🙏', false],
  ['null', false],
  ['nullable', true],
  ['一号楼 A-1', true],
])('%j is valid text: %s', (text, valid) => {
  expect(isPlainText(text)).toBe(valid)
})

test.each([
  '138 0013 8000',
  '+86 138-0013-8000',
  '\u202a+8613800138000\u202c',
  '138–0013–8000',
  '13800138000',
])('%j is read as a phone number', text => expect(plainPhone(text)).toBe('13800138000'))

// A character can be treated differently by kind: the full-width "Ａ" stays in a name, but becomes
// "A" in a code.
test.each([
  ['phone', '１３８ 0013 8000\u200b', '13800138000'],
  ['code', ' ０a1\u200b0 12３４\t', '0a101234'],
  ['number', '５０', '50'],
  ['number', '50。5', '50.5'],
  ['number', '￥ 50.00', '50.00'],
  ['number', '\u202a50 元\u202c', '50'],
  // These could mean different amounts.
  ['number', '1，5', '1,5'],
  ['number', '10 20', '10 20'],
  [undefined, ' Anna\u200b Ａ. 王\u2060', 'Anna Ａ. 王'],
] as const)('as %s, the input %j is read as %j', (kind, text, read) =>
  expect(cleanInput(text, kind)).toBe(read),
)

test.each([
  [' +86 138-0013-8000', '+8613800138000'],
  ['*#21#138+00', '2113800'],
])('to call %j, the phone dials %s', (text, number) => expect(toDial(text)).toBe(number))
