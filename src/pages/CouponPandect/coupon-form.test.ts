/*
 * Tests the rules of the coupon form: which message appears first for wrong input, how a number is
 * corrected, what another condition resets, and what is finally sent. Most cases change a few
 * fields of one form that is valid for a new coupon.
 */
import { expect, test } from 'vitest'
import { reset, toFields, toForm, toNewCoupon, type CouponForm } from './coupon-form'
import { checks, firstChecks, firstError } from './coupon-rows'

const [BOUGHT, REBATE, REGISTRATION, BY_HAND, THIRD_PARTY, RANDOM] = [0, 1, 2, 5, 7, 11]
const group = { id: 'g1', name: '研究生' }
/**
 * Valid only as a new coupon. As a stored one it fails twice, first for the space in the name and
 * then for the empty `total_count`, which the first table below relies on.
 */
const validForm: CouponForm = {
  ...toForm(),
  condition: BOUGHT,
  name: '洗浴 券',
  money: '12',
  price: '9.9',
  use_limit: ['laundry', 'bath'],
  staff_group: [group],
}
/**
 * The zeros match what `reset` leaves for a random coupon. The three amounts stay empty, so the
 * check of the lower one fails first.
 */
const randomCoupon = { condition: RANDOM, money: 0, price: 0, total_count: 0, is_limited: false }
const amounts = (min_price: string, max_price: string, total_price_limit: string) => ({
  ...randomCoupon,
  min_price,
  max_price,
  total_price_limit,
})

/** The message when the form is saved. */
function errorText(changes: Partial<CouponForm>, isNew: boolean) {
  const form = { ...validForm, ...changes }
  // The order matters: only the first failed check is reported, and `firstError` is asked only if
  // all of these hold.
  const failedCheck = [...firstChecks(form, isNew), ...checks(form, isNew)].find(([holds]) => !holds)
  return failedCheck?.[1] ?? firstError(form, isNew)?.message ?? 'no error'
}

test.each<[changes: Partial<CouponForm>, ofNew: string, ofStored: string]>([
  [{}, 'no error', '请输入优惠券名称'],
  [{ name: '洗浴券' }, 'no error', '请输入数量'],
  [{ name: '券'.repeat(101) }, '优惠券名称最大字符长度为100', '优惠券名称最大字符长度为100'],
  [{ use_limit: [], condition: undefined }, '请选择至少一种使用范围', '请选择使用范围!'],
  [{ condition: undefined, name: '' }, '请选择获取条件', '请选择获取条件'],
])('with %o, a new coupon shows %s, and a stored one %s', (changes, ofNew, ofStored) => {
  expect([errorText(changes, true), errorText(changes, false)]).toEqual([ofNew, ofStored])
})

// Several cases sit right at a limit: a money of 999999 passes and 1000000 doesn't. The lower,
// upper and total amounts may be equal, and 1.50 passes while 1.005 has one decimal too many.
test.each<[changes: Partial<CouponForm>, message: string]>([
  [{ condition: BY_HAND, price: '' }, 'no error'],
  [{ condition: BY_HAND, price: '0' }, 'no error'],
  [{ price: '0' }, '售价必须大于或等于0.01'],
  [{ price: '' }, '请输入售价'],
  [{ price: '1000000' }, '售价必须小于999999'],
  [{ condition: BY_HAND, price: '-1' }, '售价必须大于等于0且小于1000000'],
  [{ condition: THIRD_PARTY }, '请输入数量'],
  [{ condition: REGISTRATION, price: 0 }, 'no error'],
  [{ money: '0' }, '面额必须大于0且小于1000000!'],
  [{ money: '12元' }, '面额必须大于0且小于1000000!'],
  [{ money: '999999' }, 'no error'],
  [{ money: '1000000' }, '面额必须小于999999'],
  [{ total_count: '2.5' }, '数量只能是大于0的整数'],
  [{ total_count: '100000000' }, '数量不能大于99999999'],
  [{ validated_days: '1.5' }, '有效天数不能是小数'],
  [{ validated_days: '2147483648' }, '请输入正确的有效天数'],
  [{ staff_group: [] }, '请选择用户分组'],
  [{ limit_count: '' }, '请输入限购数量'],
  [{ limit_count: '', is_limited: false }, 'no error'],
  [{ limit_count: '2147483648' }, '请输入正确的限购数量'],
  [randomCoupon, '请检查随机面额下限,必须大于0且小于1000000'],
  [amounts('5', '3', '10'), '随机面额下限不能大于随机面额上限'],
  [amounts('5', '11', '10'), '随机面额上限不能大于累计面额上限'],
  [amounts('1000000', '1000000', '1000000'), 'no error'],
  [amounts('1', '1.50', '10'), 'no error'],
  [amounts('1', '1.005', '10'), '随机面额上限最多只能有2位小数'],
])('a new coupon with %j shows %s', (changes, message) => expect(errorText(changes, true)).toBe(message))

test('leaving a field corrects only its own number; the count of a stored coupon is rounded down', () => {
  // Two of these fields are wrong even for a new coupon, so the valid price shows that errors of
  // other fields don't leak into the result.
  const form = { ...validForm, money: '0', total_count: '12.7', limit_count: '-1' }
  const correctionOf = (name: 'money' | 'price' | 'total_count' | 'limit_count', isNew: boolean) =>
    firstError(form, isNew, name)?.corrected
  expect(correctionOf('money', true)).toBe('')
  expect(correctionOf('price', true)).toBeUndefined()
  expect([correctionOf('total_count', true), correctionOf('total_count', false)]).toEqual(['12.7', '12'])
})

test("another condition resets the fields that it doesn't have, and asks for the amount again", () => {
  // `reset` changes the form in place, so this copy keeps `validForm` intact for the other tests.
  // The steps below share it and depend on their order.
  const form = { ...validForm, total_count: '5', gift_goods_id: 3, gift_goods_name: '杯' }
  const choose = (condition: number) => {
    form.condition = condition
    reset(form)
  }
  choose(REBATE)
  expect(toNewCoupon(form)).toMatchObject({
    money: 12,
    price: 0,
    total_count: 0,
    gift_goods_id: 0,
    limit_count: 0,
  })
  choose(RANDOM)
  expect(toNewCoupon(form).money).toBe(0)
  // The random coupon left a money of 0, which `reset` turns into an empty text. `is_limited`
  // stays false, because `reset` switches it off but never on again.
  choose(BOUGHT)
  expect(errorText(form, true)).toBe('请输入面额')
  expect(form).toMatchObject({ price: '', total_count: '', is_limited: false })
})

test("a stored coupon that wasn't edited is saved unchanged", () => {
  const stored = {
    name: '注册礼',
    limit_count: 3,
    money: 5,
    price: 0,
    use_limit: 'bath,drinking',
    total_count: 200,
    start_at: '2026-09-01 00:00:00',
    expire_at: '2027-02-01 00:00:00',
    gift_goods_id: 0,
    condition: REGISTRATION,
    description: '',
    validated_days: 90,
    use_order: 1,
  }
  // The null group is dropped on the way in, so only the real one is sent back.
  expect(toFields(toForm({ ...stored, staff_group: [null, group] }))).toEqual({
    ...stored,
    staff_group: [group],
  })
  // Without a start, the end is the fixed far date. `start_at` isn't compared because it comes
  // from the clock.
  expect(toFields(validForm)).toMatchObject({ use_limit: 'laundry,bath', expire_at: '2099-01-01 00:00:00' })
})
