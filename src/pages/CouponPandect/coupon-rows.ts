// The rows of the form for coupons, and the checks of their values. Some messages differ for new and stored coupons.
import { ifChanged } from '@/api/merge-with-stored'
import type { Check } from '@/platform/feedback'
import { readAmount } from '@/utils/money'
import { isCounted, isOffered, isRandom, type CouponForm } from './coupon-form'
import { BUY, BY_HAND, MAX_COUNT, REGISTRATION } from './coupons'

/**
 * A check that passes when `holds` is true. Without a third entry, `firstError` returns an empty
 * text as the correction, so the field is emptied.
 */
type Rule = [holds: boolean, message: string, corrected?: string]
/**
 * A row without `isVisible` is shown for every coupon, and one without `rules` is passed over by
 * `firstError`.
 */
interface Row {
  name: keyof CouponForm
  label: string
  isVisible?: (form: CouponForm) => boolean
  /** The unit. Only fields for numbers have one. */
  unit?: '元' | '张' | '天'
  /**
   * The checks of a number, when the operator leaves its field and before saving. If one fails, the field is set to
   * `corrected`, or emptied.
   */
  rules?: (input: { value: number; text: string; condition?: number; isNew: boolean }) => Rule[]
}
/**
 * The rows that have a unit. `firstError` casts the name of a failed row to this type, so the
 * compiler won't notice if a row with `rules` is missing here.
 */
export type NumberName =
  | 'money'
  | 'price'
  | 'total_count'
  | 'validated_days'
  | 'limit_count'
  | 'min_price'
  | 'max_price'
  | 'total_price_limit'

/**
 * NaN fails as well, because each comparison with it is false. No correction is given, so a value
 * such as -1 is removed from the field.
 */
const notBelow0 = (label: string, value: number): Rule => [value >= 0, `${label}必须大于等于0`]
/**
 * Looks for a point in the text and not at the value: the text "3.0" is refused although it equals
 * 3, and an empty text passes.
 */
const isWhole = (text: string | number) => !String(text).includes('.')
/**
 * The correction depends on the coupon: "12.7" stays in the field of a new one, but becomes "12"
 * for a stored one. Callers that leave out `isNew` get the first behaviour.
 */
const wholeNumberRule = (label: string, text: string, isNew = true): Rule => [
  isWhole(text),
  `${label}不能是小数`,
  isNew ? text : text.split('.')[0],
]

/**
 * The order matters twice: `visibleRows` keeps it, and `firstError` reports the first failure it
 * meets, so moving a row or a rule can change which message the operator sees.
 */
const rows: Row[] = [
  { name: 'condition', label: '获取条件' },
  { name: 'name', label: '名称' },
  {
    name: 'money',
    label: '面额',
    unit: '元',
    // A random coupon has a lower and an upper limit instead of one value, so this row and the
    // rows for those limits exclude each other.
    isVisible: form => !isRandom(form),
    rules: ({ value, isNew }) => [
      [value > 0, isNew ? '面额必须大于0且小于1000000!' : '面额必须大于0'],
      [value <= 999999, '面额必须小于999999'],
    ],
  },
  {
    name: 'price',
    label: '售价',
    unit: '元',
    isVisible: isOffered,
    // The first rule is negated so that NaN passes it and is caught by a later one. A price of 0
    // fails the second rule for `BUY`, but is accepted for the other conditions. With `BUY`, a
    // negative price also stops at the second rule, so its message asks for at least 0.01.
    rules: ({ value, condition, isNew }) => [
      [!(value > 999999), isNew ? '售价必须小于999999' : '售价必须必须小于999999'],
      [condition !== BUY || value >= 0.01, '售价必须大于或等于0.01'],
      [value >= 0, isNew ? '售价必须大于等于0且小于1000000' : '售价不能小于0'],
    ],
  },
  {
    name: 'total_count',
    label: '数量',
    unit: '张',
    isVisible: isCounted,
    // The sign is checked before the fraction, so -0.5 empties the field, while 12.7 in a stored
    // coupon is cut to 12.
    rules: ({ value, text, isNew }) => [
      notBelow0('数量', value),
      [value <= 99999999, '数量不能大于99999999'],
      wholeNumberRule('数量', text, isNew),
    ],
  },
  { name: 'use_limit', label: '使用范围' },
  { name: 'period', label: '使用期限' },
  {
    name: 'validated_days',
    label: '有效天数',
    unit: '天',
    // `isNew` isn't passed on, so a fraction stays in the field for stored coupons too, unlike in
    // the rows for the two other counts.
    rules: ({ value, text }) => [notBelow0('有效天数', value), wholeNumberRule('有效天数', text)],
  },
  { name: 'use_order', label: '使用顺序', isVisible: form => !isRandom(form) },
  { name: 'staff_group', label: '用户分组' },
  { name: 'min_price', label: '随机面额下限', unit: '元', isVisible: isRandom },
  { name: 'max_price', label: '随机面额上限', unit: '元', isVisible: isRandom },
  { name: 'total_price_limit', label: '累计面额上限', unit: '元', isVisible: isRandom },
  { name: 'gift_goods_id', label: '赠品', isVisible: isOffered },
  { name: 'is_limited', label: '限购状态', isVisible: isOffered },
  {
    name: 'limit_count',
    label: '限购数量',
    unit: '张',
    // Without a purchase limit the row is hidden, so `firstError` ignores a number that is still
    // in the form.
    isVisible: form => isOffered(form) && form.is_limited,
    // The last rule returns the text itself as the correction, so a number above `MAX_COUNT` stays
    // in the field for the operator to edit instead of being emptied.
    rules: ({ value, text, isNew }) => [
      notBelow0('限购数量', value),
      wholeNumberRule('限购数量', text, isNew),
      [value <= MAX_COUNT, '请输入正确的限购数量', text],
    ],
  },
  { name: 'description', label: '备注' },
]

export const visibleRows = (form: CouponForm) => rows.filter(({ isVisible }) => !isVisible || isVisible(form))

/** Finds the first invalid number, or checks only one field. Skips empty fields, which `checks` deals with. */
export function firstError(form: CouponForm, isNew: boolean, fieldName?: Row['name']) {
  // Going through the visible rows means that a hidden field can't block the form, even if it is
  // the one asked for by `fieldName`.
  for (const { name, rules } of visibleRows(form)) {
    // Form values can be texts, numbers or other types. The text is kept beside the amount because
    // the rules for whole numbers need to see the point.
    const text = String(form[name])
    if (!rules || !text || (fieldName && name !== fieldName)) continue
    const input = { value: readAmount(text), text, condition: form.condition, isNew }
    const failedRule = ifChanged(form, name, ...rules(input)).find(([holds]) => !holds)
    // The result is undefined if no rule fails. `??` replaces only a missing correction, so a text
    // given by the rule is returned unchanged.
    if (failedRule)
      return { name: name as NumberName, message: failedRule[1], corrected: failedRule[2] ?? '' }
  }
}

/** The checks that come before the one of the operator's permission for the selected services. */
export const firstChecks = (form: CouponForm, isNew: boolean): Check[] => [
  [isWhole(form.total_count), '数量只能是大于0的整数'],
  [form.use_limit.length, isNew ? '请选择至少一种使用范围' : '请选择使用范围!'],
]

/**
 * Fields not listed here count as required, so a new optional field must be added. `isRequired`
 * doesn't look at whether the row is visible.
 */
const optionalFields: Row['name'][] = ['period', 'use_order', 'gift_goods_id', 'is_limited', 'description']
/** Whether a field is required. For some conditions, a new coupon needs no price or number. */
export function isRequired(name: Row['name'], { condition }: CouponForm, isNew: boolean) {
  // A stored coupon skips this line and the next, so its price and number are required whatever
  // its condition is.
  if (isNew && name === 'price') return condition !== BY_HAND
  // While no condition is selected, `includes` finds nothing and the number counts as required.
  // The `!` only satisfies the compiler.
  if (isNew && name === 'total_count') return ![BUY, REGISTRATION, BY_HAND].includes(condition!)
  return !optionalFields.includes(name)
}

/**
 * The condition is compared with undefined because `BUY` is 0, which would count as missing in a
 * plain truth test. The price and the number ask `isRequired`, so a new coupon given by hand
 * passes with both empty. The checks of a random value come last, and only for coupons that have
 * one.
 */
export const checks = (form: CouponForm, isNew: boolean): Check[] => [
  [form.condition !== undefined, '请选择获取条件'],
  [form.name, '请输入优惠券名称'],
  ...ifChanged(
    form,
    'name',
    [isNew || !/\s/.test(form.name), '请输入优惠券名称'],
    [form.name.length <= 100, '优惠券名称最大字符长度为100'],
  ),
  [form.money !== '', '请输入面额'],
  [form.price !== '' || !isRequired('price', form, isNew), '请输入售价'],
  [form.total_count !== '' || !isRequired('total_count', form, isNew), '请输入数量'],
  [form.validated_days !== '', '请输入有效天数'],
  [!(Number(form.validated_days) > MAX_COUNT), '请输入正确的有效天数'],
  [form.staff_group.length, '请选择用户分组'],
  [form.limit_count !== '' || !form.is_limited, '请输入限购数量'],
  ...(isRandom(form) ? randomChecks(form) : []),
]

/**
 * Each amount is checked alone before the amounts are compared. With 5, 3 and 100, the three
 * ranges pass and the fourth check fails, because the lower limit is above the upper one.
 */
function randomChecks(form: CouponForm): Check[] {
  const [minPrice, maxPrice, totalLimit] = [form.min_price, form.max_price, form.total_price_limit].map(
    text => readAmount(String(text)),
  )
  // NaN fails both comparisons, so an amount that isn't a number is refused here.
  const isValid = (amount: number) => amount > 0 && amount <= 1000000
  // Tests the number after it was read, so trailing zeros don't count: 12.50 becomes "12.5" and
  // passes, while 12.345 fails.
  const hasCents = (amount: number) => /^\d+(\.\d\d?)?$/.test(String(amount))
  return [
    [isValid(minPrice), '请检查随机面额下限,必须大于0且小于1000000'],
    [isValid(maxPrice), '请检查随机面额上限,必须大于0且小于1000000'],
    [isValid(totalLimit), '请检查累计面额上限,必须大于0且小于1000000'],
    [minPrice <= maxPrice, '随机面额下限不能大于随机面额上限'],
    [maxPrice <= totalLimit, '随机面额上限不能大于累计面额上限'],
    [hasCents(totalLimit), '累计面额上限最多只能有2位小数'],
    [hasCents(maxPrice), '随机面额上限最多只能有2位小数'],
    [hasCents(minPrice), '随机面额下限最多只能有2位小数'],
  ]
}
