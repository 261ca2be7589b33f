// What devices are, how they are and how they reach the servers.
import { byName, options, type Option, type Table } from './options'

const deviceTypes = {
  0: '水控机',
  1: '零售机',
  2: '开水机',
  3: '洗衣机',
  4: '管线机',
  5: '吹风机',
  6: '转账机',
  7: '充值机',
  8: '洗鞋机',
  9: '烘干机',
  62: '解绑机',
  81: '机组监控',
  82: '管网监控',
  83: '控制器',
  90: '人脸设备',
  [-1]: '全部',
} as const

export const EnumDeviceType: Table = deviceTypes

/** For code that means one type: `EnumDeviceTypeIndex.洗衣机`. */
export const EnumDeviceTypeIndex = byName(deviceTypes)

const usual = [0, 1, 2, 3, 4, 5, 8, 9]
export const DEVTYPE_DATA = options(EnumDeviceType, { all: -1, codes: usual })
export const DEVTYPE_DATA_ALL = options(EnumDeviceType, { all: -1, codes: [...usual, 62, 7, 81, 90] })
/** What a device can be added, imported or booked as. */
export const DEVTYPE_DATA_ADD = options(EnumDeviceType, {
  codes: [0, 1, 2, 3, 4, 5, 7, 8, 9, 62, 81, 82, 83, 90],
})
/** What it can be changed into: the same, the usual ones first. */
export const deviceTypeList = options(EnumDeviceType, {
  codes: [0, 2, 3, 4, 5, 8, 9, 1, 62, 7, 81, 90, 82, 83],
})
/** What device groups are made of. */
export const EnumDeviceTypes = options(EnumDeviceType, { codes: [0, 2, 1, 4, 5, 3, 8, 9] })
/** What can be tested. */
export const EnumDeviceTypeTest = options(EnumDeviceType, { codes: [0, 2, 3, 4, 5, 8, 9] })

/** What a device of each type is there for. */
export const EnumDeviceUseType: Table = {
  0: '淋浴器',
  1: '零售设备',
  2: '开水器',
  3: '洗衣设备',
  4: '管线机',
  5: '吹风设备',
  7: '充值机',
  8: '洗鞋设备',
  9: '烘干设备',
  52: '插座设备',
  62: '云卡解绑机',
  81: '机组监控',
  82: '管网监控',
  83: '设备控制器',
  90: '人脸设备',
}

export const EnumDeviceStatus: Table = {
  0: '正常',
  1: '监视',
  2: '已卸载',
  3: '异常',
  4: '已更换',
  5: '已删除',
  6: '维护',
}

export const EnumNetworkTypeMarker: Table = {
  0: '未定义',
  1: '无线433联网',
  2: '移动网络2G',
  3: '脱机',
  4: '蓝牙',
  5: '按键无线433联网',
  6: '移动网络4G',
  7: '移动网络NBIOT',
  8: '脱机二维码',
  16: '无线和NBIOT',
  32: '蓝牙和NBIOT',
  48: '蓝牙和GPRS',
  64: '蓝牙和4G',
  80: '蓝牙和433',
}

/** The network that a device with several prefers. */
export const EnumPrimaryNetwork: Table = { ...EnumNetworkTypeMarker, 0: '自动' }

export const NETTYPE_DATA = options(EnumNetworkTypeMarker, { codes: [1, 6, 2, 4, 48, 64, 80, 7, 16, 32] })
/** The networks that orders come over. */
export const NETTYPE_DATA_CONSUME = options(EnumNetworkTypeMarker, { all: -1, codes: [1, 2, 3, 4, 6, 7] })

/** What lists of devices can be narrowed to: what residents use them for, or else their type. */
export const deviceKinds: Option<{ consume_type: number } | { device_type: number }>[] = [
  { name: '全部', value: { consume_type: -1 } },
  { name: '淋浴', value: { consume_type: 1 } },
  { name: '洗衣', value: { consume_type: 2 } },
  { name: '饮水', value: { consume_type: 0 } },
  { name: '吹风', value: { consume_type: 5 } },
  { name: '洗鞋', value: { consume_type: 6 } },
  { name: '烘干', value: { consume_type: 7 } },
  { name: '零售', value: { device_type: 1 } },
  { name: '解绑', value: { device_type: 62 } },
  { name: '机组监控', value: { device_type: 81 } },
  { name: '充值机', value: { device_type: 7 } },
  { name: '管网监控', value: { device_type: 82 } },
  { name: '控制器', value: { device_type: 83 } },
]

/** Water controllers, boiling-water machines and pipeline machines measure what flows through them. */
export const metersWater = (type = -1) => [0, 2, 4].includes(type)
/** Boiling-water machines, pipeline machines and hair dryers may serve several people, at ports of their own. */
export const hasPorts = (type = -1) => [2, 4, 5].includes(type)
/** Washers, shoe washers and dryers are bound to a controller. */
export const hasController = (type = -1) => [3, 8, 9].includes(type)
/** Some boiling-water machines purify their water, and measure what that takes. */
export const isPurifier = ({ device_type, device_mode }: { device_type: number; device_mode: number }) =>
  device_type === 2 && [43, 49].includes(device_mode)

type Pulses = { port_count?: number; unit_value: string } & {
  [port in `unit_value_${1 | 2 | 3 | 4}`]?: number
}

/** Pulses per litre of each port. Where the ports were never counted, only the first one's are known. */
export function pulsesOf(device: Pulses) {
  const { port_count, unit_value, unit_value_1, unit_value_2, unit_value_3, unit_value_4 } = device
  if (!port_count) return [`${unit_value}`.split(',')[0]]
  return [unit_value_1, unit_value_2, unit_value_3, unit_value_4].slice(0, port_count)
}

/** The same in words: "端口1：380 , 端口2：未校准". */
export const pulseText = (device: Pulses) =>
  pulsesOf(device)
    .map((value, at) => `端口${at + 1}：${Number(value) ? value : '未校准'}`)
    .join(' , ')
