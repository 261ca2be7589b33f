import { expect, test } from 'vitest'
import { filterRegular, filterRegularEmogi, plainPhone, toDial } from './checks'

test.each([
  ['0123456789', true],
  ['', true],
  ['12.5', false],
  ['１２', false],
  ['12\n', false],
])('%j holds digits only: %s', (text, digits) => {
  expect(filterRegular(text)).toBe(digits)
})

test.each([
  ['好😀', true],
  ['🌀', true],
  ['🙏', true],
  ['null', true],
  ['nullable', false],
  ['一号楼 A-1', false],
])('%j is refused: %s', (text, refused) => {
  expect(filterRegularEmogi(text)).toBe(refused)
})

test.each([
  '138 0013 8000',
  '+86 138-0013-8000',
  '\u202a+8613800138000\u202c',
  '138–0013–8000',
  '13800138000',
])('%j is a number that can be called', text => expect(plainPhone(text)).toBe('13800138000'))

test.each([
  [' +86 138-0013-8000', '+8613800138000'],
  ['*#21#138+00', '2113800'],
])('of %j, %s is dialled', (text, number) => expect(toDial(text)).toBe(number))
