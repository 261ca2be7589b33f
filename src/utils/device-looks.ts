// How devices look in lists: a word and an icon for their type, and labels for their state.
import type { Component } from 'vue'
import BasketFill from '~icons/mdi/basket-fill'
import CashPlus from '~icons/mdi/cash-plus'
import Chip from '~icons/mdi/chip'
import CupWater from '~icons/mdi/cup-water'
import Devices from '~icons/mdi/devices'
import FaceRecognition from '~icons/mdi/face-recognition'
import HairDryer from '~icons/mdi/hair-dryer'
import HeatPump from '~icons/mdi/heat-pump'
import KettleSteam from '~icons/mdi/kettle-steam'
import LinkOff from '~icons/mdi/link-off'
import PipeValve from '~icons/mdi/pipe-valve'
import PowerSocket from '~icons/mdi/power-socket'
import ShoeSneaker from '~icons/mdi/shoe-sneaker'
import ShowerHead from '~icons/mdi/shower-head'
import Storefront from '~icons/mdi/storefront'
import TumbleDryer from '~icons/mdi/tumble-dryer'
import WashingMachine from '~icons/mdi/washing-machine'
import type { ByType } from './devices'

interface DeviceLook {
  word: string
  icon: Component
}

/**
 * Shared by type 6 and by types that have no entry in `looks`, so changing this object would
 * change all of them.
 */
const unknown: DeviceLook = { word: '未知', icon: Devices }
/**
 * Types can share a word and differ only in the icon, as 2 and 4 do, so the word doesn't identify
 * a type.
 */
const looks: ByType<DeviceLook> = {
  0: { word: '洗浴', icon: ShowerHead },
  1: { word: '零售', icon: Storefront },
  2: { word: '饮水', icon: KettleSteam },
  3: { word: '洗衣', icon: WashingMachine },
  4: { word: '饮水', icon: CupWater },
  5: { word: '吹风', icon: HairDryer },
  6: unknown,
  7: { word: '充值', icon: CashPlus },
  8: { word: '洗鞋', icon: ShoeSneaker },
  9: { word: '烘干', icon: TumbleDryer },
  52: { word: '未知', icon: PowerSocket },
  62: { word: '解绑', icon: LinkOff },
  81: { word: '机组监控', icon: HeatPump },
  82: { word: '管网监控', icon: PipeValve },
  83: { word: '控制器', icon: Chip },
  90: { word: '人脸设备', icon: FaceRecognition },
}

/** The models of washing machines that are loaded from the top. */
const topLoaders = [
  'KR-WP6-5',
  'KR-WPD6-5',
  'QV-WP6-5',
  'QV-WPD6-5',
  'HAIER-SXB80-51UB',
  'HAIER-SXB65-51UB',
  'HAIER-SXB60-0869UB',
]

/**
 * Tries the model first, then the type. The model only matters for type 3: with any other type, a
 * model from `topLoaders` is ignored. Apart from the top loaders, callers get the objects of the
 * table themselves, not copies, so they must not modify them.
 */
export function deviceLook(type: number, model = ''): DeviceLook {
  // The model must match an entry exactly, including upper case. Otherwise, or if it is left out,
  // a washing machine gets the ordinary icon from `looks`.
  if (type === 3 && topLoaders.includes(model)) return { word: '洗衣', icon: BasketFill }
  // A type without an entry, such as 99, gives `undefined` here and so becomes `unknown`.
  return looks[type] ?? unknown
}

type DeviceStates = Record<
  'status' | 'consume_status' | 'alert_status' | 'repair_status' | 'is_consume_sign' | 'alipay_entry_status',
  number
>

/** Returns the labels for a device's state. Only operators who manage payments see those of the payment service. */
export function deviceTags(device: DeviceStates, isPayManage: boolean) {
  // An offline (3) or maintained (6) device can still have a `consume_status`. Without this
  // condition, it would be labelled as idle or running as well.
  const isWorking = device.status !== 3 && device.status !== 6
  // The order here is the order of the labels, and several can apply at once: a device with
  // `status` 3, `repair_status` 1 and `consume_status` 1 gets "报修" and "离线", but not "空闲". If
  // nothing applies, the list is empty.
  return [
    { text: '报修', color: '#c7421d', bgColor: '#fff3e9', isShown: device.repair_status === 1 },
    { text: '预警', color: 'var(--red)', bgColor: '#ffecec', isShown: device.alert_status === 1 },
    { text: '空闲', color: '#2c71c5', bgColor: '#f2f8ff', isShown: isWorking && device.consume_status === 1 },
    {
      text: '运行',
      color: 'var(--teal)',
      bgColor: '#e9fffd',
      isShown: isWorking && device.consume_status === 2,
    },
    { text: '离线', color: '#5f66a6', bgColor: '#f2f3ff', isShown: device.status === 3 },
    { text: '维护', color: '#6f6f6f', bgColor: '#f6f6fa', isShown: device.status === 6 },
    {
      text: '加签',
      color: 'var(--blue)',
      bgColor: '#eff3ff',
      isShown: isPayManage && device.is_consume_sign === 1,
    },
    {
      text: '进件',
      color: 'var(--blue)',
      bgColor: '#eff3ff',
      isShown: isPayManage && device.alipay_entry_status === 1,
    },
  ].filter(({ isShown }) => isShown)
}
