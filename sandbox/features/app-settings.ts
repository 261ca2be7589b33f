// The settings of the residents' app, for each of its three versions.
import type { AppConfig, GetFuncConfig, UpdateFuncConfig } from '../../src/api/app-setting'
import { answer, needs } from '../answer'
import { bit, integer, matching, number, oneOf, record, text, type Field } from '../fields'
import { refuse } from '../protocol'
import { perProject, update } from '../seed'

type Config = Record<string, string | number>
/** Each setting has a check for its value, and an initial value. */
type Settings = Record<string, [field: Field<string | number>, initialValue: string | number]>

const switches = (initialValue: 0 | 1, names: string): Settings =>
  Object.fromEntries(names.split(/\s+/).map(name => [name, [bit, initialValue]]))
const within =
  (min: number, max: number, field = integer): Field<number> =>
  value => {
    const parsedNumber = field(value)
    return parsedNumber !== undefined && parsedNumber >= min && parsedNumber <= max ? parsedNumber : undefined
  }
const max50Characters = matching(/^.{0,50}$/s)

const commonSettings: Settings = {
  ...switches(
    1,
    `bath_enable laundry_enable drinking_enable blower_enable lost_and_found_enable device_status_view
    bath_appointment laundry_appointment appointment_enable recharge_enable agreementcashtime_enable
    edituserinfo_enable record_address single_device_consume water_value_display_enable order_time_display_enable
    instant_payment_enable`,
  ),
  ...switches(
    0,
    `shoe_enable dryer_enable score_query_enable notebook_enable legwork_enable discover_content_enable
    collect_face_enable appointment_queue_enable app_consume_appointment_enable abcpay_enable force_supply_time
    consume_time_display_enable abc_instant_payment_type wcs6_card_transfer_enable force_set_pwd_enable`,
  ),
  platform: [oneOf(0, 1, 2), 0],
  service_provider: [matching(/^\S{0,20}$/), '滨江水务'],
  device_status_refresh_interval: [within(1, 999_999_999), 30],
  appointment_timeout: [within(1, 90), 15],
  appointment_timeout_count: [within(1, 2_147_483_647), 3],
  minimum_appointment_balance: [within(0, 720, number), 5],
  recharge_unenable_desc: [max50Characters, ''],
  alipay_trade_model_subject: [max50Characters, ''],
  disable_cashwithdraw_desc: [
    max50Characters,
    '余额只在学期末统一提现，请在开放时间内申请；毕业生请到一号楼值班室办理。',
  ],
  agreementcash_interface: [oneOf(0, 1), 1],
  agreementcash_timespan: [
    text,
    JSON.stringify([
      { start: '01-05', end: '01-31' },
      { start: '06-20', end: '07-10' },
    ]),
  ],
  staff_attribute_defined: [text, JSON.stringify([{ name: '辅导员姓名', require: true }])],
  network_selection: [oneOf(0, 1, 2, 3), 0],
  consume_pay_expire_minutes: [within(2, 720), 10],
  minimum_consume_balance: [within(0, 720, number), 1.5],
  consume_mode: [oneOf(0, 5), 0],
}
const appOnlySettings = switches(
  0,
  'appointment_queue_device_login_enable agreementcash_cancel_disabled force_bind_card_consume',
)
appOnlySettings.agreementcash_channel = [oneOf(0, 2), 0]
const weChatSettings: Settings = {
  ...switches(1, 'wechatpay_enable wechat_instant_payment_type'),
  wechat_withhold_enable: [bit, 0],
  wechat_merchant: [oneOf(0, 1, 3, 4, 5, 6), 4],
}
const alipaySettings: Settings = {
  ...switches(1, 'alipay_enable alipay_instant_payment_type'),
  ...switches(
    0,
    'alipay_withhold_enable branch_card_enable branch_card_withhold_enable force_use_branch_card',
  ),
  alipay_merchant: [oneOf(0, 3, 6), 0],
  branch_card_service_description: [text, ''],
}

/** The settings of each version of the app. A record that is saved must contain exactly these. */
const platforms = [
  { ...commonSettings, ...appOnlySettings, ...weChatSettings, ...alipaySettings },
  { ...commonSettings, ...weChatSettings },
  { ...commonSettings, ...alipaySettings },
]

export const configsOf = perProject<AppConfig[]>('app settings', () => {
  const initialConfig = {
    ...Object.fromEntries(
      Object.entries(platforms[0]).map(([name, [, initialValue]]) => [name, initialValue]),
    ),
    // Listed explicitly, because the type `AppConfig` requires these two.
    platform: 0,
    alipay_trade_model_subject: '滨江大学城东区学生公寓热水、洗衣与饮水综合服务账户充值（不含押金）',
  }
  const branchCard = {
    consume_mode: 5,
    alipay_withhold_enable: 1,
    branch_card_enable: 1,
    branch_card_withhold_enable: 1,
    branch_card_service_description:
      '签约支卡通后，洗浴、洗衣和饮水的费用在每次使用结束时自动从支付宝扣除，无需提前充值；随时可以在支付宝中解约。',
  }
  return [
    initialConfig,
    { ...initialConfig, platform: 1, laundry_enable: 0, service_provider: '滨江水务小程序' },
    { ...initialConfig, platform: 2, ...branchCard },
  ]
})

answer<typeof GetFuncConfig>()(
  'getFuncConfig',
  { platform: integer },
  needs(47, ({ fields, project }) => configsOf(project)[fields.platform] ?? refuse('error_args')),
)

const appconfig: Field<Config> = value => {
  const settings = platforms[(value as Config).platform as number]
  if (!settings) return undefined
  const fields = Object.fromEntries(Object.entries(settings).map(([name, [field]]) => [name, field]))
  return record(fields)(value)
}

/** Rejects settings that are invalid or contradict each other. */
function check(config: Config) {
  const periods: { start: string; end: string }[] = JSON.parse(String(config.agreementcash_timespan))
  const isValid = ({ start, end }: (typeof periods)[number]) => /^\d\d-\d\d$/.test(start) && start <= end
  if (config.agreementcashtime_enable && (periods.length > 6 || !periods.every(isValid)))
    refuse('error_agreement_cash_time')
  const items: { name: string }[] = JSON.parse(String(config.staff_attribute_defined))
  if (!items.every(({ name }) => name.trim())) refuse('error_args', 'an item has no name')
  if (!config.recharge_enable && !config.recharge_unenable_desc)
    refuse('error_args', 'recharge_unenable_desc is empty')
  if (config.appointment_timeout < config.consume_pay_expire_minutes)
    refuse('error_args', 'appointment_timeout is lower than consume_pay_expire_minutes')
  const bookingSettings = ['bath_appointment', 'appointment_queue_enable', 'app_consume_appointment_enable']
  if (!config.device_status_view && [...bookingSettings, 'appointment_enable'].some(name => config[name]))
    refuse('error_args', 'device_status_view is off')
}

answer<typeof UpdateFuncConfig>()(
  'updateFuncConfig',
  { appconfig },
  needs(47, ({ fields, project }) => {
    check(fields.appconfig)
    update(configsOf(project)[Number(fields.appconfig.platform)], fields.appconfig)
  }),
)
