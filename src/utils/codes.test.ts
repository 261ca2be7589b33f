/*
 * Checks how the texts of scanned codes become device numbers, card ids and query parameters. The
 * rows include codes that look nearly right and must give an empty text, `undefined` or false.
 */
import { expect, test } from 'vitest'
import { isSameCard, queryValue, readCardId, readDeviceNumber } from './codes'
import { CARD_QR_HOST } from './settings'

// A number after the "#" is returned as a number, but `d` as text, and `toBe` tells 7 from '7'.
// "/device?d=7" parses to NaN and 0 is falsy, so both fall back to `d`.
test.each([
  ['https://x.example/#1023', 1023],
  ['https://x.example/?d=7#1023&p=2', 1023],
  ['https://x.example/#/device?d=7', '7'],
  ['https://x.example/?d=7#0', '7'],
  ['https://x.example/?id=9&d=A 07&x=1', 'A 07'],
  ['https://x.example/?id=9&d=&x=1', undefined],
  ['1023', undefined],
])('the device number in the code %j is %s', (text, deviceId) => {
  expect(readDeviceNumber(text).deviceId).toBe(deviceId)
})

// The value must end at "&", a line break or the end of the text, so "p=21" doesn't count as
// "p=2".
test.each([
  ['https://x.example/?d=7&p=2', true],
  ['https://x.example/?simei=1&d=7', true],
  ['https://x.example/?p=2\n#7', true],
  ['https://x.example/?d=7&p=21', false],
  ['https://x.example/?d=7&xp=2', false],
])('a device with the code %j needs an IMEI: %s', (text, isIMEI) => {
  expect(readDeviceNumber(text).isIMEI).toBe(isIMEI)
})

// With a space at the end, the last 20 characters include it, so the id is refused.
test.each([
  [`https://${CARD_QR_HOST}/c?v=1&i=A1B2C3D4`, '00000000A1B2C3D40000'],
  [`https://${CARD_QR_HOST}/c?i=12345678901234567890`, '12345678901234567890'],
  [`https://${CARD_QR_HOST}/c/12345678901234567890`, ''],
  ['{"cid":"A1B2C3D4","page":"https://x.example"}', '00000000A1B2C3D40000'],
  ['{"cid":null}', ''],
  [`{'cid':'12345678901234567890'}`, ''],
  ['card 12345678901234567890', '12345678901234567890'],
  ['1234567890123456789', ''],
  ['https://pay.example/12345678901234567890', ''],
  ['12345678901234567890 ', ''],
  ['{"cid":"A1B2-3D4"}', ''],
])('the card number in the code %j is "%s"', (text, id) => {
  expect(readCardId(text)).toBe(id)
})

test.each([
  ['A1B2C3D4', '00000000A1B2C3D40000', true],
  ['00000000a1b2c3d40000', 'A1B2C3D4', true],
  ['A1B2C3D4', 'A1B2C3D5', false],
  [null, 'A1B2C3D4', false],
])('%s and %s are the same card: %s', (one, other, isSame) => {
  expect(isSameCard(one!, other)).toBe(isSame)
})

// `unescape` reads "%u6D77" and "%E9", on which `decodeURIComponent` would throw, and leaves a "+"
// as it is.
test.each([
  ['https://x.example/?a=1&TICKET=T%2B1+%u6D77%E9&b', 'T+1+海é'],
  ['https://x.example/?myticket=1&ticket=?ticket=2', ''],
  ['https://x.example/ticket=1', undefined],
])('the ticket in the code %j is %j', (text, value) => {
  expect(queryValue(text, 'ticket')).toBe(value)
})
