// What residents pay for. Coupons and gifts are for some of these services, and whoever looks after them needs a
// permission for each.
import type { Option } from './options'
import type { Needs } from './permissions'
import { toList } from './values'

/** Each service's three permissions follow one another. */
const codes = (add: number) => ({ add, edit: add + 1, delete: add + 2 })

/** `name` is the servers' key. */
const deviceTypeColor = [
  { text: '洗浴', name: 'bath', color: '#3460e7', bgColor: '#E8EEFF', coupon: codes(71), gift: codes(67) },
  { text: '洗衣', name: 'laundry', color: '#027e8a', bgColor: '#E5FDFF', coupon: codes(79), gift: codes(76) },
  {
    text: '饮水',
    name: 'drinking',
    color: '#d32c00',
    bgColor: '#FFEFEB',
    coupon: codes(86),
    gift: codes(83),
  },
  { text: '吹风', name: 'blower', color: '#9b34eb', bgColor: '#F8EEFF', coupon: codes(93), gift: codes(90) },
  { text: '洗鞋', name: 'shoe', color: '#0068dd', bgColor: '#E4F1FF', coupon: codes(138), gift: codes(135) },
  { text: '烘衣', name: 'dryer', color: '#5e6ba0', bgColor: '#EEF1FF', coupon: codes(145), gift: codes(142) },
  {
    text: '零售',
    name: 'retail',
    color: '#986b05',
    bgColor: '#ffffc2',
    coupon: codes(159),
    gift: codes(162),
  },
]

/** To choose from, by the servers' keys. */
export const scopes: Option<string>[] = deviceTypeColor.map(({ text, name }) => ({ name: text, value: name }))

/** Servers write them with commas between, or as a list. Those that we don't know are left out. */
export const scopesOf = (use_limit: unknown) =>
  (typeof use_limit === 'string' && !use_limit.startsWith('[')
    ? use_limit.split(',')
    : toList(use_limit)
  ).flatMap(key => deviceTypeColor.filter(({ name }) => name === key))

/** What the operator must hold to do this with a coupon or gift for these services. Without any, nobody may. */
export const scopeCodes = (
  use_limit: string,
  kind: 'coupon' | 'gift',
  action: 'add' | 'edit' | 'delete',
): number[] => [...new Set(scopesOf(use_limit).map(scope => scope[kind][action]))]

/** What must be held to begin with it: while it is for no services yet, at least one of all. */
export function codesToBegin(use_limit: string, kind: 'coupon' | 'gift', action: 'add' | 'edit'): Needs {
  const codes = scopeCodes(use_limit, kind, action)
  return codes.length ? codes : { oneOf: deviceTypeColor.map(scope => scope[kind][action]) }
}
