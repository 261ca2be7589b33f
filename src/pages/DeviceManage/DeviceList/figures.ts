// The consumption figures of devices and buildings. Their labels depend on the device type.
import type { BuildingConsumeFigures } from '@/api/building'
import { isPurifier, type ByType, type TypeWithService } from '@/utils/devices'
import { yuan } from '@/utils/money'
import type { Building, Device } from './devices'

/**
 * Maps a label to the field with its value. The order of the entries is the order on the page.
 */
type Captions = Record<string, keyof BuildingConsumeFigures>

const usageCaptions: Captions = {
  '总订单数量(笔)': 'total_consume_count',
  '总消费金额(元)': 'total_consume_money',
  '次单价(元)': 'avg_consume_money',
}
/**
 * The same three fields as in `usageCaptions`, but with the amount before the count and with
 * shorter labels.
 */
const paymentCaptions: Captions = {
  '消费金额(元)': 'total_consume_money',
  '消费订单(笔)': 'total_consume_count',
  '次单价(元)': 'avg_consume_money',
}
const buildingCaptions: Captions = {
  '总金额(元)': 'total_consume_money',
  '总订单数(笔)': 'total_consume_count',
  '在校用户(人)': 'school_staff_count',
  '消费用户(人)': 'active_staff_count',
  '次单价(元)': 'avg_consume_money',
}

/** By device type: the figures of a device, and those that a building has in addition to `buildingCaptions`. */
const captionsByType: ByType<{ device: Captions; building?: Captions }, TypeWithService> = {
  0: {
    device: { ...usageCaptions, '总用水量(L)': 'total_water_volume' },
    building: { '用水量(L)': 'total_water_volume' },
  },
  1: { device: usageCaptions },
  2: {
    device: paymentCaptions,
    building: { '用水量(L)': 'total_water_volume', '用电量(度)': 'total_consume_energy' },
  },
  3: { device: paymentCaptions },
  4: {
    device: { ...usageCaptions, '总用水量(L)': 'total_water_volume' },
    building: { '消费用量(L)': 'total_water_volume' },
  },
  5: {
    device: { ...usageCaptions, '总用电量(度)': 'total_consume_energy' },
    building: { '用电量(度)': 'total_consume_energy' },
  },
  8: { device: usageCaptions },
  9: { device: usageCaptions },
}

/**
 * Added to the figures of a purifier, whatever its type already shows.
 */
const energy: Captions = { '用电量(度)': 'total_consume_energy' }

/**
 * Makes one figure per caption. Fields without a caption are ignored, and a missing or null field
 * counts as 0, so rows whose consumption couldn't be loaded still show all labels.
 */
const toFigures = (captions: Captions, figures: Partial<BuildingConsumeFigures>) =>
  Object.entries(captions).map(([label, name]) => {
    // 7200000 joules become the text '2.00', since a kilowatt hour is 3.6 million joules. All
    // other fields, counts and volumes included, go through `yuan` and end up as numbers.
    const value = figures[name] ?? 0
    // The server sends joules, but the page shows kilowatt hours.
    return {
      label,
      value: name === 'total_consume_energy' ? (value / 3.6e6).toFixed(2) : Number(yuan(value)),
    }
  })

/**
 * Spreading undefined or false adds nothing, so a type without captions gives an empty list unless
 * the device is a purifier.
 */
export const deviceFigures = (device: Device) =>
  toFigures(
    { ...captionsByType[device.device_type]?.device, ...(isPurifier(device) && energy) },
    device.consume_data,
  )

/**
 * The type comes from the caller, because a building can't tell which one the list is about. The
 * additional figures follow the common ones. Types without a `building` entry, such as 1 or 3, get
 * only the five common figures.
 */
export const buildingFigures = ({ consume_data }: Building, device_type: number) =>
  toFigures({ ...buildingCaptions, ...captionsByType[device_type]?.building }, consume_data)

/**
 * A state without a count shows 0, and so do all six if the building has no `device_count`.
 */
export const buildingStates = ({ device_count }: Building) =>
  Object.entries({
    在线: device_count?.normal_count,
    离线: device_count?.unnormal_count,
    消费中: device_count?.consume_count,
    维护: device_count?.maintain_count,
    报修: device_count?.repair_count,
    预警: device_count?.early_warning_count,
  }).map(([label, value]) => ({ label, value: value ?? 0 }))
