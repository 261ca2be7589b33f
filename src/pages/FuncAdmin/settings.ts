// The table of all settings of the residents' app, in the order of the page. It defines how they are read, shown and
// sent, so a new setting is a new row here.
import type { AppConfig } from '@/api/app-setting'
import type { FormPart } from '@/api/merge-with-stored'
import { options } from '@/utils/options'
import { choice, items, number, periods, text, toggle, type Setting, type Values } from './kinds'

/**
 * These codes are the values of form.platform, and the lists in `platforms` and `visiblePlatforms`
 * refer to them.
 */
const [APP, WECHAT, ALIPAY] = [0, 1, 2]
export const platforms = options({ [APP]: 'APP', [WECHAT]: '微信小程序', [ALIPAY]: '支付宝小程序' })

/** The setting is visible, but can't be changed. */
const readOnly = { isLocked: () => true }

/**
 * `platforms` decides whether a setting is sent, and `visiblePlatforms` only whether it is shown.
 * wechatpay_enable, for example, is sent for APP and WECHAT but shown for APP. Hidden or locked
 * settings are still sent with the value in the form. Fields given after the label replace the
 * defaults of the kind, including its `write`. The key of a row is its name in both the stored
 * record and the form.
 */
export const settings = {
  platform: { kind: 'hidden', label: '', read: Number, write: Number } as Setting<number>,

  service_provider: text('运营商名称设置', {
    title: '名称设置',
    onlyManufacturer: true,
    placeholder: '请输入运营商名称',
  }),

  bath_enable: toggle('洗浴开关', { title: '功能页面设置' }),
  laundry_enable: toggle('洗衣开关'),
  drinking_enable: toggle('饮水开关'),
  blower_enable: toggle('吹风开关'),
  shoe_enable: toggle('洗鞋开关'),
  dryer_enable: toggle('烘干开关'),
  lost_and_found_enable: toggle('失物招领'),
  score_query_enable: toggle('成绩查询'),
  notebook_enable: toggle('笔记本'),
  legwork_enable: toggle('校园跑腿'),
  discover_content_enable: toggle('发现开关'),
  collect_face_enable: toggle('人脸采集'),

  device_status_view: toggle('设备状态查看', { title: '预约设置', red: true }),
  device_status_refresh_interval: number('状态刷新间隔', '秒', {
    onlyManufacturer: true,
    isWhole: true,
    // Locking only affects editing. toAppConfig doesn't look at it, so the interval is sent even
    // while the status view is off.
    isLocked: form => !form.device_status_view,
  }),
  bath_appointment: toggle('洗浴预约'),
  laundry_appointment: toggle('洗衣预约', { kind: 'hidden' }),
  appointment_queue_enable: toggle('排队预约'),
  appointment_queue_device_login_enable: toggle('排队设备登录', { platforms: [APP] }),
  app_consume_appointment_enable: toggle('远程开启预约单'),
  appointment_enable: toggle('预约开关'),
  appointment_timeout: number('超时时间', '分钟', { isWhole: true }),
  appointment_timeout_count: number('失约次数', '次', { isWhole: true, minimum: 1 }),
  minimum_appointment_balance: number('最低预约余额', '元', { minimum: 0, placeholder: '请输入金额' }),

  recharge_enable: toggle('充值开关', { ...readOnly, title: '充值设置', red: true }),
  recharge_unenable_desc: text('关闭充值说明', { ...readOnly, placeholder: '请输入' }),
  alipay_trade_model_subject: text('充值描述', { ...readOnly, placeholder: '账户充值' }),
  wechatpay_enable: toggle('微信支付', { ...readOnly, platforms: [APP, WECHAT], visiblePlatforms: [APP] }),
  wechat_merchant: choice(
    '微信支付商户',
    { 0: '普通商户', 1: '南京银行', 3: '通联支付', 4: '服务商JSAPI', 5: '微信支付分', 6: '安心付' },
    { ...readOnly, platforms: [APP, WECHAT], replacedCodes: { 2: 3 } },
  ),
  alipay_enable: toggle('支付宝支付', { ...readOnly, platforms: [APP, ALIPAY], visiblePlatforms: [APP] }),
  alipay_merchant: choice(
    '支付宝支付商户',
    { 0: '普通商户', 3: '通联支付', 6: '安心付' },
    { ...readOnly, platforms: [APP, ALIPAY], replacedCodes: { 1: 3, 2: 6 } },
  ),
  abcpay_enable: toggle('农行支付', { ...readOnly, visiblePlatforms: [APP] }),

  agreementcashtime_enable: toggle('统一提现', {
    apart: true,
    red: true,
    note: '* 关闭后用户任意时段均可提现',
  }),
  disable_cashwithdraw_desc: text('关闭提现描述', {
    placeholder: '请输入描述',
    // Can be edited under the same condition that makes the withdrawal periods visible.
    isLocked: form => !form.agreementcashtime_enable,
  }),
  agreementcash_interface: choice(
    '提现方式',
    { 0: '转账接口', 1: '退款接口' },
    { ...readOnly, visiblePlatforms: [APP] },
  ),
  agreementcash_channel: choice(
    '提现渠道',
    { 0: '支付宝', 2: '农行' },
    { ...readOnly, platforms: [APP], replacedCodes: { 1: 2 } },
  ),
  agreementcash_cancel_disabled: toggle('禁止用户取消提现', { platforms: [APP] }),
  agreementcash_timespan: periods('提现时间', { isVisible: form => !!form.agreementcashtime_enable }),

  edituserinfo_enable: toggle('完善个人信息', {
    title: '个人信息',
    // Outside APP a change would have no effect, because `write` ignores the switch there.
    isLocked: form => form.platform !== APP,
    // A stored 0 stays 0 for APP, but is sent as 1 for the other two. asSaved therefore shows the
    // switch as on for them.
    write: (on, platform) => (platform === APP ? Number(on) : 1),
  }),
  record_address: toggle('填写个人地址'),
  staff_attribute_defined: items('其他信息'),

  network_selection: choice(
    '网络方式',
    { 0: '自动选择', 1: '433无线网络优先', 2: 'NBIOT网络优先', 3: '蓝牙优先' },
    { title: '网络设置' },
  ),

  force_supply_time: toggle('非服务时段禁用', { title: '消费设置' }),
  single_device_consume: toggle('限制单设备消费'),
  force_bind_card_consume: toggle('云卡强制绑卡', { platforms: [APP] }),
  water_value_display_enable: toggle('消费水量显示'),
  order_time_display_enable: toggle('订单时长显示'),
  consume_time_display_enable: toggle('消费时长显示'),
  consume_pay_expire_minutes: number('支付超时时间', '分', readOnly),
  minimum_consume_balance: number('最低使用余额', '元', { minimum: 0 }),

  instant_payment_enable: toggle('即时支付', {
    title: '支付设置',
    red: true,
    valuesWhenOff: { consume_mode: 0, wechat_withhold_enable: false },
  }),
  consume_mode: choice(
    '消费扣费模式',
    { 0: '预付费', 5: '后付费' },
    {
      replacedCodes: { 1: 5 },
      // Sends one of the two current modes. A stored 1 has already been read as 5. Another code,
      // such as 3, and an absent mode are sent as 0.
      write: mode => (mode === 5 ? 5 : 0),
      // Switching instant payment off gives this setting the value 0, and the lock prevents
      // choosing 5 until it is on again.
      isLocked: form => !form.instant_payment_enable,
      valuesWhenOff: {
        alipay_withhold_enable: false,
        wechat_withhold_enable: false,
        branch_card_withhold_enable: false,
      },
    },
  ),
  alipay_instant_payment_type: toggle('支付宝即时支付', {
    platforms: [APP, ALIPAY],
    visiblePlatforms: [APP],
  }),
  wechat_instant_payment_type: toggle('微信即时支付', { platforms: [APP, WECHAT], visiblePlatforms: [APP] }),
  abc_instant_payment_type: toggle('农行即时支付', { visiblePlatforms: [APP] }),
  alipay_withhold_enable: toggle('支付宝免密支付', {
    ...readOnly,
    platforms: [APP, ALIPAY],
    onlyManufacturer: true,
  }),
  wechat_withhold_enable: toggle('微信免密支付', {
    ...readOnly,
    platforms: [APP, WECHAT],
    onlyManufacturer: true,
    // Depends on the same two settings that switch it off through `valuesWhenOff`. With mode 0 it
    // is hidden, so settingParts includes it only through a main setting that is off.
    isVisible: form => !!form.instant_payment_enable && form.consume_mode !== 0,
  }),
  branch_card_enable: toggle('支卡通记账', { ...readOnly, platforms: [APP, ALIPAY], onlyManufacturer: true }),
  branch_card_withhold_enable: toggle('免密扣款', {
    ...readOnly,
    platforms: [APP, ALIPAY],
    onlyManufacturer: true,
  }),
  wcs6_card_transfer_enable: toggle('六系卡转存'),
  force_set_pwd_enable: toggle('强制使用密码'),
  force_use_branch_card: toggle('强制使用', {
    ...readOnly,
    platforms: [APP, ALIPAY],
    onlyManufacturer: true,
  }),
  branch_card_service_description: text('签约提示说明', {
    ...readOnly,
    apart: true,
    platforms: [APP, ALIPAY],
    onlyManufacturer: true,
    note: '（开启支卡通时APP显示的说明）',
    // An empty text would be a field that shows nothing and can't be filled in, as the setting is
    // read-only.
    isVisible: form => !!form.branch_card_service_description,
  }),
}

/**
 * Takes the value type from the kind of the row: boolean for a toggle, and number or string for a
 * number field.
 */
type ValueOf<S> = S extends Setting<infer V> ? V : never
/**
 * Derived from the table, so a new row adds its field to the form without another declaration.
 */
export type Form = { [name in keyof typeof settings]: ValueOf<(typeof settings)[name]> }

/**
 * Object.entries keeps the order of the table, which findVisibleSettings and settingParts pass on.
 * It loses the types of the names, so the cast restores them. The values are then of unknown type,
 * so a setting's `write` must be given the value of its own name.
 */
const rows = Object.entries(settings) as [keyof Form, Setting][]

/** Converts a stored record to a form with all settings. Those that are missing in the record are empty. */
export function toForm(record: object, platform: number) {
  // The platform comes last to replace the one in the record. A record that says 7 but was
  // requested for 0 becomes a form for 0, which then decides what is shown and sent.
  const stored: Values = { ...record, platform }
  // Goes through the table, not the record, so unknown fields of the record are dropped and absent
  // ones are read as undefined.
  return Object.fromEntries(rows.map(([name, { read }]) => [name, read(stored[name])])) as Form
}

/** Converts a form to the record for the server, which only contains the settings of this version of the app. */
export function toAppConfig(form: Form) {
  // A setting without `platforms` is sent for every version. Visibility isn't considered, so
  // hidden settings such as laundry_appointment are sent, too.
  const sentRows = rows.filter(([, { platforms }]) => !platforms || platforms.includes(form.platform))
  // The platform is passed along because the value sent for edituserinfo_enable depends on it.
  return Object.fromEntries(
    sentRows.map(([name, { write }]) => [name, write(form[name], form.platform)]),
  ) as AppConfig
}

/**
 * Returns the form as it will be after saving and loading it again. Some settings are always sent with a fixed value,
 * and others aren't sent at all.
 */
export const asSaved = (record: object, platform: number) =>
  toForm(toAppConfig(toForm(record, platform)), platform)

/** The settings that the page shows. */
export const findVisibleSettings = (form: Form, isManufacturer: boolean) =>
  rows.filter(
    ([, { kind, platforms, visiblePlatforms = platforms, onlyManufacturer, isVisible }]) =>
      kind !== 'hidden' &&
      (!visiblePlatforms || visiblePlatforms.includes(form.platform)) &&
      (!onlyManufacturer || isManufacturer) &&
      (!isVisible || isVisible(form)),
  )

/**
 * Returns the parts for `mergeWithStored`. Each consists of a visible setting and those that are switched off with it.
 * If one of these is hidden, it only belongs to the part while the visible one is off.
 */
export function settingParts(form: Form, isManufacturer: boolean): FormPart<Form>[] {
  const visibleNames = findVisibleSettings(form, isManufacturer).map(([name]) => name)
  // Follows `valuesWhenOff` from setting to setting: instant payment leads to the consumption
  // mode, and that to the three withholding switches. The settings must not refer back to each
  // other, or this would never end.
  function groupOf(name: keyof Form): (keyof Form)[] {
    // Only the names matter here. The new values themselves aren't used.
    const others = Object.keys((settings[name] as Setting).valuesWhenOff ?? {}) as (keyof Form)[]
    // A mode of 0 counts as off, like false. For an operator who isn't the manufacturer, mode 5
    // leaves out the three withholding switches, so saving doesn't touch settings that this
    // operator can't see. With mode 0 they are included, because they have to be saved as off
    // together with it.
    const dependents = others.filter(each => !form[name] || visibleNames.includes(each))
    return [name, ...dependents.flatMap(groupOf)]
  }
  // At first every visible setting has a group, even if it is also in the group of another. The
  // consumption mode has its own and is in that of instant payment.
  const groups = visibleNames.map(groupOf)
  // Index 0 is the setting's own group, and a higher index means that it depends on another one.
  // Such groups are dropped, so the consumption mode is saved with instant payment and not a
  // second time by itself.
  return groups
    .filter(([name]) => !groups.some(group => group.indexOf(name) > 0))
    .map(group => {
      // The label names the first setting and those that switch off others themselves, which gives
      // 即时支付、消费扣费模式. The withholding switches are saved with them but not named.
      const mainNames = group.filter((name, at) => !at || 'valuesWhenOff' in settings[name])
      // The label comes first, followed by the names of the fields. A setting without dependents
      // becomes a part with its label and one name.
      return [mainNames.map(name => settings[name].label).join('、'), ...group]
    })
}
