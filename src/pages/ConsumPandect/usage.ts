// How a device was used during an order: the consumption, the ports, the steps of a programme, and values for
// diagnosis.
import type { ConsumeRecord } from '@/api/order'
import { withUnit, type InfoRow, type InfoRows } from '@/components/record'
import { EnumDeviceTypeIndex, typesForServices } from '@/utils/devices'
import { modeName } from '@/utils/laundry'
import { EnumDeviceSettleType, EnumTempLevel, flowSpeedText } from '@/utils/orders'
import { durationText } from '@/utils/times'

/** Drinking water machines only run while somebody presses the button, so the duration of the order isn't shown. */
const dispensers = typesForServices('drinking')

/**
 * Whether the machine runs a programme in several steps. That applies to washing machines and dryers, which don't
 * measure their consumption.
 */
export const hasSteps = ({ consume_type }: ConsumeRecord) =>
  ['laundry', 'shoe', 'dryer'].includes(consume_type)
const isSale = ({ consume_type }: ConsumeRecord) => consume_type === 'retail'

// ---- Ports

type Port = 1 | 2 | 3 | 4
const ports: Port[] = [1, 2, 3, 4]
const portNames = { 1: '端口一', 2: '端口二', 3: '端口三', 4: '端口四' }

const portsOf = ({ device_port_count = 0 }: ConsumeRecord) => ports.slice(0, device_port_count)

/** Lists the value of each port: " (端口一:1.500升) (端口二:2.250升)". Empty if the device has only one. */
const portTexts = (order: ConsumeRecord, text: (port: Port) => string | number) =>
  order.device_port_count! > 1
    ? portsOf(order)
        .map(port => ` (${portNames[port]}:${text(port)})`)
        .join('')
    : ''

// ---- Figures

const toHundredths = (seconds: number) => Math.round(seconds * 100) / 100
const time = (seconds?: number | null) => durationText(toHundredths(seconds ?? 0))

/** Returns the consumption: litres, kilowatt-hours, a time, or the number of uses. */
export function consumedText(order: ConsumeRecord) {
  const { charge_option, unit_value, consume_type, device_type } = order
  const consume_value = order.consume_value ?? 0
  const total = (field: 'water_volume' | 'consume_value') =>
    ports.reduce((sum, port) => sum + (order[`${field}_${port}`] ?? 0), 0)
  const hasPorts = !!order.device_port_count
  const isHairDryer = device_type === EnumDeviceTypeIndex.吹风机
  const withPorts = (text: string | number, ofPort: (port: Port) => string | number) =>
    text + (isHairDryer ? '' : portTexts(order, ofPort))

  if (charge_option === 0) {
    const unit = consume_type === 'blower' ? '度' : '升'
    const volume = hasPorts ? total('water_volume') : consume_value / unit_value
    return withPorts(
      (hasPorts || unit_value ? volume.toFixed(3) : 0) + unit,
      port => (order[`water_volume_${port}`] ?? 0).toFixed(3) + unit,
    )
  }
  if (charge_option === 1)
    return withPorts(time(hasPorts ? total('consume_value') : consume_value), port =>
      time(order[`consume_value_${port}`]),
    )
  if (charge_option === 2)
    return withPorts(
      consume_value + (consume_value && isHairDryer ? '秒' : ''),
      port => order[`water_volume_${port}`] ?? 0,
    )
  return ''
}

/** The flow rate of the water, with a row for each port. For hair dryers, the energy per minute. */
function speedRows(order: ConsumeRecord): InfoRow[] {
  const isHairDryer = order.consume_type === 'blower'
  const speed = order.device_port_count ? String(order.water_velocity_1 ?? 0) : flowSpeedText(order)
  const withUnitName = (value: string | number) =>
    value === '无' ? value : value + (isHairDryer ? '度/分钟' : '升/分钟')
  if (isHairDryer) return [{ label: '用电速度：', value: withUnitName(speed) }]
  const [, ...others] = portsOf(order)
  return [
    { label: others.length ? '水量流速(端口一)：' : '水量流速：', value: withUnitName(speed) },
    ...others.map(port => ({
      label: `水量流速(${portNames[port]})：`,
      value: order.charge_option === 0 ? withUnitName(order[`water_velocity_${port}`] ?? 0) : '无',
    })),
  ]
}

/** How long the device was used. For washing machines, the programme is shown instead. */
function courseRows(order: ConsumeRecord): InfoRows {
  const { consume_type, consume_value, device_model = '', net_type = 0 } = order
  if (consume_type === 'dryer')
    return [
      { label: '烘衣时长：', value: withUnit(consume_value, '分钟') },
      { label: '温度等级：', value: EnumTempLevel[order.temp_level!] },
    ]
  if (hasSteps(order)) {
    const mode = modeName(device_model, consume_value, net_type)
    return [{ label: '消费模式：', value: mode }]
  }
  const isWater = ['bath', 'drinking'].includes(consume_type)
  const timing = time(order.consume_timing)
  const portTimes =
    consume_type === 'drinking' && portTexts(order, port => time(order[`consume_timing_${port}`]))
  return [
    !dispensers.includes(order.device_type) && {
      label: isWater || consume_type === 'blower' ? '订单时长：' : '消费时长：',
      value: time(order.keep_time),
    },
    { label: isWater ? '用水时长：' : '使用时长：', value: timing + (portTimes || '') },
    ...(order.charge_option === 1 ? [] : speedRows(order)),
  ]
}

/** The temperature of the water. For hair dryers, the port that was used. */
function portRow({ consume_type, port_name = 0, water_temp }: ConsumeRecord): InfoRow | false {
  if (consume_type === 'blower')
    return port_name > 0 && { label: '消费端口：', value: port_name === 1 ? '左端口' : '右端口' }
  return port_name >= 0 && !!water_temp && { label: '水温：', value: withUnit(water_temp, '℃') }
}

const joules = (energy: number) => `${(energy / 3_600_000).toFixed(4)}kW·h（度）----${energy}J（焦耳）`

export const usageRows = (order: ConsumeRecord): InfoRows => [
  // A sale has no duration.
  ...(isSale(order) ? [] : [...courseRows(order), portRow(order)]),
  { label: '结算类型：', value: EnumDeviceSettleType[order.device_settle_type!] },
  !isSale(order) && { label: '耗电：', value: joules(order.energy_consumption ?? 0) },
]

// ---- The steps of washing machines and dryers, latest first

/** Converts an entry of the log, such as "02 2026-03-01 21:30:00,洗涤中,剩余,32,分钟". */
function stepOf(entry: string, at: number): InfoRow {
  const [stamp, step, detail = '', amount = '', unit = ''] = entry.split(',')
  const lines = amount ? [step + detail, `${amount} ${unit}`] : [step, detail]
  return {
    label: stamp.slice(3),
    value: lines.filter(line => line.trim()).join('\n'),
    color: at ? undefined : 'var(--blue)',
  }
}

export function processRows({ process_log }: ConsumeRecord): InfoRow[] {
  const entries = String(process_log ?? '')
    .split(';')
    .filter(entry => entry.trim() && entry !== 'null')
  return entries.length ? entries.reverse().map(stepOf) : [{ value: '暂无进度上传' }]
}

/** The result in one row: the consumption, or the last step of a programme. */
export function outcomeRow(order: ConsumeRecord): InfoRow | false {
  if (hasSteps(order)) return { label: '当前进度:', value: processRows(order)[0].value }
  return !isSale(order) && { label: '消费量：', value: consumedText(order) }
}

// ---- Values of the valve and the power supply, for maintenance

const red = 'var(--red)'

const causes = {
  highCurrent: '电流过高，阀门可能有故障。可能的原因：\n1、电源电压过高或电源故障\n2、阀门故障',
  lowCurrent:
    '电流过低，可能导致不出水。可能的原因：\n1、电源电压过低或电源故障\n2、电源线电阻过大。\n3、阀门故障。',
  noCurrent:
    '疑似阀门断路，无法打开阀门。可能的原因：\n1、阀门接线不良\n2、阀门已烧毁，请更换阀门或返厂维修。',
  lowVoltage:
    '电压过低，可能导致不出水，可能的原因：\n1、电源或电源线故障，建议尝试调高电源电压或更换电阻更小的电源线\n2、电源线走线过长或线径过小。',
  highVoltage: '电压过高，持续高压可能烧坏阀门，可能的原因：\n1、电源电压过高或电源不匹配',
}

export function diagnosisRows(order: ConsumeRecord): InfoRows {
  const { max_current, max_voltage } = order
  // If a value is missing, don't warn that it is too low. Comparisons with NaN are false.
  const [min_current, min_voltage] = [order.min_current ?? NaN, order.min_voltage ?? NaN]
  const [maxCurrentLabel, minCurrentLabel] = ['最高电流：', '最低电流：']
  const [maxVoltageLabel, minVoltageLabel] = ['最大电压：', '最低电压：']
  const rows = (values: Record<string, string>) =>
    Object.entries(values).map(([label, value]): InfoRow => ({ label, value }))
  if (order.status === 'consuming')
    return rows({
      [maxCurrentLabel]: '0mA',
      [minCurrentLabel]: '0mA',
      [maxVoltageLabel]: '0V',
      [minVoltageLabel]: '0V',
    })

  const unsupportedRows = (...labels: string[]) =>
    isSale(order) ? [] : labels.map(label => ({ label, value: '设备不支持' }))
  const warning = (value: string): InfoRow => ({ value, color: red, icon: 'pending' })
  return [
    ...(max_current
      ? [
          {
            label: maxCurrentLabel,
            value: withUnit(max_current, 'mA'),
            color: max_current > 400 ? red : undefined,
          },
          {
            label: minCurrentLabel,
            value: withUnit(min_current, 'mA'),
            color: min_current < 249 ? red : undefined,
          },
          max_current > 400 && warning(causes.highCurrent),
          min_current > 30 && min_current < 249 && warning(causes.lowCurrent),
          min_current < 30 && warning(causes.noCurrent),
        ]
      : unsupportedRows(maxCurrentLabel, minCurrentLabel)),
    ...(max_voltage
      ? [
          {
            label: maxVoltageLabel,
            value: withUnit(max_voltage, 'V'),
            color: max_voltage > 14 ? red : undefined,
          },
          {
            label: minVoltageLabel,
            value: withUnit(min_voltage, 'V'),
            color: min_voltage < 10.5 ? red : undefined,
          },
          min_voltage < 10.5 && warning(causes.lowVoltage),
          max_voltage > 14 && warning(causes.highVoltage),
        ]
      : unsupportedRows(maxVoltageLabel, minVoltageLabel)),
  ]
}
