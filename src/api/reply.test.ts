import { toBase64 } from 'js-base64'
import { expect, test } from 'vitest'
import { readReply } from './reply'

const NO_ANSWER = '服务器开小差了!'
const data = (value: unknown) => toBase64(typeof value === 'string' ? value : JSON.stringify(value), true)

test.each([
  // Name, body, HTTP status, and what the caller gets: the value, or an error with the message for the operator.
  ['a record', { result: true, data: data({ name: '热水 "A"' }) }, 200, { name: '热水 "A"' }],
  ['a list of records', { result: 1, data: data([{ id: 1 }]) }, 200, [{ id: 1 }]],
  ['a list of plain values stays a text', { result: true, data: data([1, 2]) }, 200, '[1,2]'],
  ['a text with a brace', { result: true, data: data('{三楼') }, 200, '{三楼'],
  ['no data', { result: true }, 200, true],
  ['a success whatever the status', { result: true, data: data('好') }, 500, '好'],
  ['only err_msg, without result', { err_msg: 'error_x' }, 200, true],
  ['the same with a bad status', { err_msg: 'error_x' }, 502, new Error(NO_ANSWER)],
  ['data that is no text', { result: true, data: { a: 1 } }, 200, new Error(NO_ANSWER)],
  [
    'a refusal',
    { result: false, err_msg: 'error_device_busy', msg: 'x' },
    200,
    new Error('设备繁忙,请更换设备或稍后再试'),
  ],
  ['a refusal without result', { err_msg: '', msg: '' }, 200, true],
  ['both messages, without result', { err_msg: '余额异常', msg: 'x' }, 200, new Error('余额异常')],
  ['a refusal without words', { result: false }, 200, new Error(NO_ANSWER)],
  ['an error page', '<html>502 Bad Gateway</html>', 502, new Error(NO_ANSWER)],
  ['a log-in page of a Wi-Fi', '<html>Welcome</html>', 200, new Error(NO_ANSWER)],
  ['the words of a proxy', { code: 503, message: 'upstream is busy' }, 200, new Error(NO_ANSWER)],
  ['an empty record', {}, 200, true],
  ['a list as the body', '[]', 200, new Error(NO_ANSWER)],
  ['nothing', '', 200, new Error(NO_ANSWER)],
])('reads %s', (_, body, status, expected) => {
  const answer = readReply({ status, body: typeof body === 'string' ? body : JSON.stringify(body) })
  expect(answer.ok ? answer.value : new Error(answer.text)).toEqual(expected)
})

test('reads the response format of the payment service', () => {
  const read = (body: object) => readReply({ status: 200, body: JSON.stringify(body) }, true)
  expect(read({ Result: true, Tag: { id: 1 } })).toEqual({ ok: true, value: { id: 1 } })
  expect(read({ Result: true, Tag: '' })).toEqual({ ok: true, value: true })
  expect(read({ Result: false, Tip: 'code invalid' })).toMatchObject({ ok: false, text: '邀请码不正确' })
})
