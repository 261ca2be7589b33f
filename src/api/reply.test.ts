/*
 * Feeds made-up HTTP replies to `readReply` and compares the value or the operator's message that
 * comes out; no network is involved. One table covers the usual envelope, a separate test the
 * payment service's. The last table passes data that is already decoded to `requireDone`, which
 * must throw where a reported success changed nothing.
 */
import { toBase64 } from 'js-base64'
import { expect, test } from 'vitest'
import { readReply, requireDone } from './reply'

const NO_ANSWER = '服务器开小差了!'
/**
 * Texts are encoded as they are. With `JSON.stringify`, "{三楼" would gain quotes and become valid
 * JSON, so its case would no longer reach the fallback for text that can't be parsed.
 */
const data = (value: unknown) => toBase64(typeof value === 'string' ? value : JSON.stringify(value), true)

test.each([
  // Name, body, HTTP status, and what the caller gets: the value, or an error with the message for the operator.
  ['a record is returned', { result: true, data: data({ name: '热水 "A"' }) }, 200, { name: '热水 "A"' }],
  ['a list of records is returned', { result: 1, data: data([{ id: 1 }]) }, 200, [{ id: 1 }]],
  ['a list of plain values is returned as text', { result: true, data: data([1, 2]) }, 200, '[1,2]'],
  [
    "a text that begins with a brace, but isn't JSON, is returned",
    { result: true, data: data('{三楼') },
    200,
    '{三楼',
  ],
  ['a success without data returns true', { result: true }, 200, true],
  ['a success counts even if the HTTP status is 500', { result: true, data: data('好') }, 500, '好'],
  ['without `result`, a single message is no error', { err_msg: 'error_x' }, 200, true],
  ['without `result`, the HTTP status 502 is an error', { err_msg: 'error_x' }, 502, new Error(NO_ANSWER)],
  ["data that isn't a text is an error", { result: true, data: { a: 1 } }, 200, new Error(NO_ANSWER)],
  [
    'a rejection shows the text for its error code',
    { result: false, err_msg: 'error_device_busy', msg: 'x' },
    200,
    new Error('设备繁忙,请更换设备或稍后再试'),
  ],
  ['without `result`, empty messages are no error', { err_msg: '', msg: '' }, 200, true],
  [
    'without `result`, two messages are a rejection',
    { err_msg: '余额异常', msg: 'x' },
    200,
    new Error('余额异常'),
  ],
  ['a rejection without a message shows a general one', { result: false }, 200, new Error(NO_ANSWER)],
  ['an error page counts as no response', '<html>502 Bad Gateway</html>', 502, new Error(NO_ANSWER)],
  [
    'the login page of a Wi-Fi network counts as no response',
    '<html>Welcome</html>',
    200,
    new Error(NO_ANSWER),
  ],
  [
    "a proxy's message counts as no response",
    { code: 503, message: 'upstream is busy' },
    200,
    new Error(NO_ANSWER),
  ],
  ['an empty record returns true', {}, 200, true],
  ['a list instead of a record counts as no response', '[]', 200, new Error(NO_ANSWER)],
  ['an empty body counts as no response', '', 200, new Error(NO_ANSWER)],
])('%s', (_, body, status, expected) => {
  // Bodies given as text go in unchanged, so that the HTML pages and the empty body really fail to
  // parse.
  const answer = readReply({ status, body: typeof body === 'string' ? body : JSON.stringify(body) })
  // A failure is turned into an `Error`, so one `toEqual` serves both outcomes: for errors, it
  // compares the messages.
  expect(answer.ok ? answer.value : new Error(answer.text)).toEqual(expected)
})

test('reads the response format of the payment service', () => {
  const read = (body: object) => readReply({ status: 200, body: JSON.stringify(body) }, true)
  expect(read({ Result: true, Tag: { id: 1 } })).toEqual({ ok: true, value: { id: 1 } })
  // An empty `Tag` is falsy and becomes `true`, like a success without data in the other envelope.
  expect(read({ Result: true, Tag: '' })).toEqual({ ok: true, value: true })
  // Matched only in part, because a failure also carries `code` and `body`.
  expect(read({ Result: false, Tip: 'code invalid' })).toMatchObject({ ok: false, text: '邀请码不正确' })
})

// What counts as failure depends on the endpoint: `{ DeviceId: 0 }` names no device, and for
// `devicereset` any text except "true" is an error message.
test.each([
  ['deviceMaintain', 'False'],
  ['rebootdevice', 'False'],
  ['editdevicestatus', '0'],
  ['unbindController', { DeviceId: 0 }],
  ['systemNotifyClose', 'False'],
  ['devicereset', '设备离线'],
] as const)('%s has failed if the server reports success, but sends %j as data', (key, answer) =>
  expect(() => requireDone(key, answer)).toThrow(),
)
