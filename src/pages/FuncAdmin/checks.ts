// The checks before the settings are saved. The operator is told about the first one that fails.
import { ifChanged } from '@/api/merge-with-stored'
import type { Check } from '@/platform/feedback'
import type { Form } from './settings'

/**
 * The fields that lastChecks can name for clearing. Another clearable field has to be added here
 * first.
 */
type NumberName = 'appointment_timeout' | 'device_status_refresh_interval'
/**
 * Limited to settings whose form value is a string, because notTooLong reads their length.
 */
type TextName =
  'alipay_trade_model_subject' | 'recharge_unenable_desc' | 'disable_cashwithdraw_desc' | 'service_provider'

/**
 * Works on the text, so "15.5" has a fraction, and so does "15." with nothing after the dot. An
 * empty value passes here and is left to the later checks.
 */
const hasFraction = (value: number | string) => String(value).includes('.')
// These only check settings that were changed. Otherwise, an invalid stored value would prevent all other changes.
const notTooLong = (form: Form, field: TextName, max: number, message: string) =>
  ifChanged(form, field, [form[field].length <= max, message])
/**
 * Both limits are included. An empty text counts as 0, so it fails a minimum of 2 but passes
 * -Infinity. Text that isn't a number fails even with -Infinity, because comparisons with NaN are
 * false.
 */
const inRange = (form: Form, field: keyof Form, min: number, max: number, message: string) =>
  ifChanged(form, field, [Number(form[field]) >= min && Number(form[field]) <= max, message])

/**
 * One of these switches is enough. The result decides whether device_status_view must be on, and
 * whether forBookings also checks unchanged values.
 */
const isBookingEnabled = (form: Form) =>
  form.bath_appointment ||
  form.appointment_queue_enable ||
  form.app_consume_appointment_enable ||
  form.appointment_enable
/** For a setting that affects bookings. If bookings are enabled, it must be valid even if it wasn't changed. */
const forBookings = (form: Form, field: keyof Form, check: Check) =>
  isBookingEnabled(form) ? [check] : ifChanged(form, field, check)

/** The checks before the confirmation dialog opens. */
export function checks(form: Form, isManufacturer: boolean): Check[] {
  // One method is enough. This is only required on platform 0, because the three switches aren't
  // shown on the others, where an operator couldn't act on the message.
  const hasInstantPayment =
    form.alipay_instant_payment_type || form.wechat_instant_payment_type || form.abc_instant_payment_type
  // Used for the manufacturer only, since other operators don't see these two settings and
  // couldn't correct them.
  const hasWithholding = form.alipay_withhold_enable || form.wechat_withhold_enable
  // An empty list counts as complete. A period with only one of its two dates doesn't.
  const periodsComplete = form.agreementcash_timespan.every(({ start, end }) => start && end)
  // The order matters, because the first failure is the one reported. For example, withholding
  // without instant payment and with mode 0 breaks two rules, and the manufacturer is told about
  // instant payment first. A condition may be a text, which holds unless it is empty.
  return [
    [form.recharge_enable || form.recharge_unenable_desc, '请输入关闭充值说明'],
    ...notTooLong(form, 'alipay_trade_model_subject', 50, '充值描述最大字符长度不能超过50'),
    ...notTooLong(form, 'recharge_unenable_desc', 50, '关闭充值说明最大字符长度不能超过50'),
    ...notTooLong(form, 'disable_cashwithdraw_desc', 50, '关闭提现描述最大字符长度不能超过50'),
    [!form.agreementcashtime_enable || periodsComplete, '统一提现时间格式错误'],
    [form.device_status_view || !isBookingEnabled(form), '保存失败！预约功能开启时必须开启设备状态查看!'],
    [
      !isManufacturer || !form.branch_card_withhold_enable || form.alipay_withhold_enable,
      '保存失败！开启允许免密扣款必须开启免密支付！',
    ],
    [
      form.platform !== 0 || !form.instant_payment_enable || hasInstantPayment,
      '保存失败！请选择即时支付的支付方式！',
    ],
    [
      !isManufacturer || !hasWithholding || form.instant_payment_enable,
      '保存失败！开启免密支付必须先开启即时支付！',
    ],
    [!form.alipay_withhold_enable || form.consume_mode === 5, '保存失败！开启免密支付必须先开启后付费！'],
    [form.staff_attribute_defined.every(({ name }) => name.trim()), '保存失败！请完善其他信息后进行保存！'],
    [
      Number(form.appointment_timeout) >= Number(form.consume_pay_expire_minutes),
      '预约超时时间不可低于支付超时时间',
    ],
  ]
}

/** The checks after the operator has confirmed. If a check names a field, the field is cleared when it fails. */
export function lastChecks(form: Form, isManufacturer: boolean): [...Check, clearedField?: NumberName][] {
  // The values are unpacked for the direct conditions. The helpers still need the form itself,
  // because ifChanged has to find out whether the field was edited.
  const { service_provider, appointment_timeout, appointment_timeout_count } = form
  const { device_status_refresh_interval, consume_pay_expire_minutes } = form
  const { minimum_appointment_balance, minimum_consume_balance } = form
  // Checks for empty values come before those for ranges, so an empty timeout asks for input
  // instead of reporting the range of 1 to 90. Checks written directly in the list also apply to
  // unchanged values, while the spread ones may add nothing. The upper limits written as a negated
  // comparison let text that isn't a number pass, as NaN is never greater. For the count, "abc" is
  // then caught by the integer check if forBookings includes it.
  return [
    ...ifChanged(form, 'service_provider', [
      !isManufacturer || /^\S+$/.test(service_provider),
      '请输入运营商名称',
    ]),
    ...notTooLong(form, 'service_provider', 20, '运营商名称最大字符长度为20'),
    [!hasFraction(appointment_timeout), '超时时间不能是小数', 'appointment_timeout'],
    [
      !hasFraction(device_status_refresh_interval),
      '状态刷新间隔不能是小数',
      'device_status_refresh_interval',
    ],
    [
      !(Number(device_status_refresh_interval) >= 1e9),
      '状态刷新间隔只能小于1000000000',
      'device_status_refresh_interval',
    ],
    [appointment_timeout !== '', '请输入超时时间'],
    [appointment_timeout_count !== '', '请输入预约失约次数'],
    [!(Number(appointment_timeout_count) > 2147483647), '失约次数不能大于2147483647'],
    [minimum_appointment_balance !== '', '请输入最低预约余额'],
    ...inRange(form, 'minimum_appointment_balance', -Infinity, 720, '最低预约余额最多为720'),
    [consume_pay_expire_minutes !== '', '请输入支付超时时间'],
    [minimum_consume_balance !== '', '请输入最低使用余额'],
    ...inRange(form, 'minimum_consume_balance', -Infinity, 720, '最低使用余额最多为720'),
    ...ifChanged(form, 'device_status_refresh_interval', [
      !isManufacturer || Number(device_status_refresh_interval) >= 1,
      '设备状态刷新间隔最少为1秒',
    ]),
    ...forBookings(form, 'appointment_timeout_count', [
      Number.isInteger(Number(appointment_timeout_count)) && Number(appointment_timeout_count) >= 1,
      '失约次数必须是大于0的整数',
    ]),
    ...forBookings(form, 'appointment_timeout', [
      Number(appointment_timeout) >= 1 && Number(appointment_timeout) <= 90,
      '超时时间范围为1-90分钟',
    ]),
    ...inRange(form, 'consume_pay_expire_minutes', 2, 720, '支付超时时间范围为2-720分钟'),
  ]
}
