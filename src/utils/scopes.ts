// The services for which coupons and gifts can be used. To manage a coupon or a gift, an operator needs a permission
// for each of its services.
import type { Option } from './options'
import type { Needs } from './permissions'
import { toList } from './values'

/** The three permissions for a service have consecutive codes. */
const codes = (add: number) => ({ add, edit: add + 1, delete: add + 2 })

/** All services. `name` is the key that servers use. */
const services = [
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

/** The services as options. Their values are the servers' keys. */
export const scopes: Option<string>[] = services.map(({ text, name }) => ({ name: text, value: name }))

/** Returns the services of a coupon or a gift. Servers send a text with commas, or a list. Leaves out unknown ones. */
export const scopesOf = (use_limit: unknown) =>
  (typeof use_limit === 'string' && !use_limit.startsWith('[')
    ? use_limit.split(',')
    : toList(use_limit)
  ).flatMap(key => services.filter(({ name }) => name === key))

/**
 * The permissions for an action on a coupon or a gift with these services. The operator needs all of them. If the list
 * is empty, nobody is allowed to do it.
 */
export const scopeCodes = (
  use_limit: string,
  kind: 'coupon' | 'gift',
  action: 'add' | 'edit' | 'delete',
): number[] => [...new Set(scopesOf(use_limit).map(scope => scope[kind][action]))]

/** The permissions for opening the form. If no services are chosen yet, the permission for one of them is enough. */
export function codesToOpenForm(use_limit: string, kind: 'coupon' | 'gift', action: 'add' | 'edit'): Needs {
  const codes = scopeCodes(use_limit, kind, action)
  return codes.length ? codes : { oneOf: services.map(scope => scope[kind][action]) }
}
