/*
 * Checks how fields and cards of a record appear to the operator. Two tables render the components
 * on the server and reduce the HTML to text, in which square brackets mark what can be tapped. So
 * one string covers both the wording and whether a tap does something. The last table needs no
 * rendering, since it calls the formatting functions directly.
 */
import { createSSRApp, type Component } from 'vue'
import { renderToString } from 'vue/server-renderer'
import { expect, test } from 'vitest'
import AlarmItem from './AlarmItem.vue'
import InfoValue from './InfoValue.vue'
import { fromTo, signedAmount, withNote, withUnit, type InfoRow, type RecordCard } from './record'

/** Returns the text of a component, with square brackets around everything that can be tapped. */
const textOf = async (component: Component, props: object) =>
  (await renderToString(createSSRApp(component, props as Record<string, unknown>)))
    .replace(/<button.*?>/g, '[')
    .replace(/<\/button>/g, ']')
    .replace(/<.*?>/gs, ' ')
    .replace(/\s+/g, ' ')
    .replace(/\[ | \]/g, bracket => bracket.trim())
    .trim()

// Zero is a value, but null, an empty text and "无" are missing, and then a phone or copy row can't
// be tapped. Unknown service keys are left out. The brackets in the last row belong to the text
// itself.
test.each<[InfoRow, string]>([
  [{ value: 0 }, '0'],
  [{ value: null }, '无'],
  [{ value: '13800000001', kind: 'phone' }, '[13800000001]'],
  [{ value: '无', kind: 'phone' }, '无'],
  [{ value: '', kind: 'copy' }, '无'],
  [{ kind: 'order' }, '无'],
  [{ value: '点击预览', tap() {} }, '[点击预览]'],
  [{ value: ['bath', 'unheard-of', 'shoe'], kind: 'services' }, '洗浴 洗鞋'],
  [{ value: ['学生', '教师'], kind: 'chips' }, '学生 教师'],
  [{ value: '[]', kind: 'chips' }, '无'],
  [{ value: '[公告] 停水', icon: 'time' }, '[公告] 停水'],
])('the row %j is shown as "%s"', async (row, text) => expect(await textOf(InfoValue, { row })).toBe(text))

// An empty title shows "无", while a card without a title shows nothing there. `false` and 0 among
// the rows and buttons are skipped.
test.each<[RecordCard & { onClick?: () => void }, string]>([
  [{ title: '3号楼/2层/201', urgentStatus: 3, onClick() {} }, '[3号楼/2层/201] 严重'],
  [{ title: '', status: { text: '处理中' } }, '无 处理中'],
  [{ rows: [{ label: '次数', value: -1 }, false, { value: '已结算' }] }, '次数 0 已结算'],
  [
    { rows: [{ label: '联系方式', value: '无', kind: 'phone' }], buttons: [{ text: '接受', tap() {} }, 0] },
    '联系方式 无 [接受]',
  ],
])('the card %j is shown as "%s"', async (card, text) => expect(await textOf(AlarmItem, card)).toBe(text))

// The texts are computed while the table is built. For -2.5, `withUnit` gives "¥-2.5", and
// `signedAmount` then moves the sign to the front.
test.each([
  ['an amount', '0.00元', withUnit(0, '元')],
  ['an amount with its own format', '0.005元', withUnit(0.005, '元', String)],
  ['a missing amount', '无', withUnit(null, '元')],
  ['an invalid number', '无', withUnit(NaN, '台')],
  ['an amount after its currency sign', '￥3.00', withUnit(3, '￥')],
  ['a missing amount after its currency sign', '无', withUnit(undefined, '￥')],
  ['a negative amount', '-¥2.5', signedAmount(-2.5)],
  ['a missing amount with a sign', '无', signedAmount(null)],
  ['a device with a name and a number', '淋浴101(10123001)', withNote('淋浴101', 10123001)],
  ['a device without a name', '10123001', withNote(null, 10123001)],
  ['a device without a number', '淋浴101', withNote('淋浴101', '')],
  [
    'a period without an end',
    '2026-\u206003-\u206001\u00a008:00 ~ 无',
    fromTo('2026-03-01 08:00', undefined),
  ],
  ['a period without a start and an end', '无', fromTo(null, '')],
])('%s is shown as "%s"', (_, expected, text) => expect(text).toBe(expected))
