// The types, states and networks of devices.
import { byName, options, type Option, type Table } from './options'

/** The services that residents pay for, by the servers' keys. */
export type Service = 'bath' | 'drinking' | 'laundry' | 'shoe' | 'dryer' | 'blower' | 'retail'
export type Family = '洗浴设备' | '饮水设备' | '烘洗设备' | '控电设备' | '其它设备'

interface Row {
  name: string | null
  /** What the device is used for. Pickers only offer types that have both a name and a use. */
  use: string | null
  /** The group of types in the overview of devices. The types in 烘洗设备 also have a controller, and raise alarms. */
  family: Family | null
  /** The service that residents pay for on this device. It is also the type of their orders. */
  service?: Service
  /** The device can have several ports, for several residents at a time. */
  ports?: true
}

/**
 * All device types, by the servers' codes. To add a type, add a row here: the lists below are derived from it. Other
 * data, such as icons and prices, is in tables of the type `ByType`. They don't compile until the new type is added
 * there.
 */
const deviceTypes = {
  0: { name: '水控机', use: '淋浴器', family: '洗浴设备', service: 'bath' },
  1: { name: '零售机', use: '零售设备', family: '其它设备', service: 'retail' },
  2: { name: '开水机', use: '开水器', family: '饮水设备', service: 'drinking', ports: true },
  3: { name: '洗衣机', use: '洗衣设备', family: '烘洗设备', service: 'laundry' },
  4: { name: '管线机', use: '管线机', family: '饮水设备', service: 'drinking', ports: true },
  5: { name: '吹风机', use: '吹风设备', family: '控电设备', service: 'blower', ports: true },
  6: { name: '转账机', use: null, family: null },
  7: { name: '充值机', use: '充值机', family: '其它设备' },
  8: { name: '洗鞋机', use: '洗鞋设备', family: '烘洗设备', service: 'shoe' },
  9: { name: '烘干机', use: '烘干设备', family: '烘洗设备', service: 'dryer' },
  52: { name: null, use: '插座设备', family: '控电设备' },
  62: { name: '解绑机', use: '云卡解绑机', family: '其它设备' },
  81: { name: '机组监控', use: '机组监控', family: '洗浴设备' },
  82: { name: '管网监控', use: '管网监控', family: '洗浴设备' },
  83: { name: '控制器', use: '设备控制器', family: '其它设备' },
  90: { name: '人脸设备', use: '人脸设备', family: '其它设备' },
} as const satisfies Record<number, Row>

type Types = typeof deviceTypes
export type DeviceType = keyof Types
/** The device types that residents pay for, or only those for one service. */
export type TypeWithService<S extends Service = Service> = {
  [T in DeviceType]: Types[T] extends { service: S } ? T : never
}[DeviceType]
/** A table with an entry for each device type. It doesn't compile if one is missing. */
export type ByType<V, T extends DeviceType = DeviceType> = Record<T, V> & Record<number, V | undefined>

const rows = Object.entries<Row>(deviceTypes).map(([code, row]) => ({ code: Number(code), ...row }))
const column = (field: 'name' | 'use'): Table =>
  Object.fromEntries(rows.flatMap(({ code, [field]: text }) => (text ? [[code, text] as const] : [])))

export const EnumDeviceType: Table = { ...column('name'), [-1]: '全部' }
export const EnumDeviceUseType = column('use')

/** The codes by name, for code that is about a certain type: `EnumDeviceTypeIndex.洗衣机`. */
export const EnumDeviceTypeIndex = byName(
  EnumDeviceType as { [T in DeviceType]: Types[T]['name'] & string } & { [-1]: '全部' },
)

// ---- Types that have something in common

const typesWith = (isMatch: (row: Row) => unknown) => rows.filter(isMatch).map(({ code }) => code)

export const offeredTypes = typesWith(({ name, use }) => name && use)
export const typesWithService = typesWith(({ service }) => service)
export const typesForServices = (...services: Service[]) =>
  typesWith(({ service }) => service && services.includes(service))
export const typesInFamily = (name: string) => typesWith(({ family }) => family === name)
/** Washing machines, shoe washers and dryers. */
export const laundryTypes = typesInFamily('烘洗设备')

const isOneOf =
  (types: number[]) =>
  (type = -1) =>
    types.includes(type)

/** Whether a device measures water, as water controllers, boiling-water machines and pipeline machines do. */
export const metersWater = isOneOf(typesForServices('bath', 'drinking'))
/** Whether a device is bound to a controller, as laundry machines are. */
export const hasController = isOneOf(laundryTypes)
/** The numbers of the controllers to which a device is bound. */
export const controllersOf = ({ src_device_ids }: { src_device_ids?: string }): string[] =>
  `${src_device_ids}`.match(/[1-9]\d*/g) ?? []
/** Whether a device can have several ports, as boiling-water machines, pipeline machines and hair dryers can. */
export const hasPorts = isOneOf(typesWith(({ ports }) => ports))

// ---- Lists to choose from

export const excludeTypes = (types: number[], ...others: number[]) =>
  types.filter(type => !others.includes(type))
/** Puts the types in `first` at the beginning, and all others, including new ones, after them. */
export const sortTypes = (types: number[], first: number[] = []) => [
  ...first,
  ...excludeTypes(types, ...first),
]
export const typeOptions = (types: number[], first?: number[]) =>
  options(EnumDeviceType, { codes: sortTypes(types, first) })

export const allTypesOption: Option<number> = { name: '全部', value: -1 }

/** For filtering lists: the types that residents pay for. */
export const DEVTYPE_DATA = [allTypesOption, ...typeOptions(typesWithService)]
/** For filtering lists: nearly all types. */
export const DEVTYPE_DATA_ALL = [
  allTypesOption,
  ...typeOptions(excludeTypes(offeredTypes, 82, 83), [...typesWithService, 62]),
]
/** The types that can be chosen for a new device, or for a booking. */
export const DEVTYPE_DATA_ADD = typeOptions(offeredTypes)
/** The same types for editing a device. The most common ones come first. */
export const DEVTYPE_DATA_EDIT = typeOptions(offeredTypes, [0, 2, 3, 4, 5, 8, 9, 1, 62, 7, 81, 90])
/** The types for which there can be device groups. */
export const DEVTYPE_DATA_GROUP = typeOptions(typesWithService, [0, 2, 1, 4, 5, 3])

/** The units of consumption in tests and prices. 次: a whole programme. null: the type can't be tested. */
export const deviceUnits: ByType<'升' | '度' | '次' | '分钟' | null, TypeWithService> = {
  0: '升',
  1: null,
  2: '升',
  3: '次',
  4: '升',
  5: '度',
  7: null,
  8: '次',
  9: '分钟',
  62: null,
}
export const DEVTYPE_DATA_TEST = typeOptions(typesWithService.filter(type => deviceUnits[type]))

/** For filtering lists of devices: either by service or by type. */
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
  ...typeOptions(excludeTypes(offeredTypes, ...typesWithService, 62, 90), [81, 7]).map(({ name, value }) => ({
    name,
    value: { device_type: value },
  })),
]

// ---- States, networks and pulses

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

/** The preferred network of a device that has several. */
export const EnumPrimaryNetwork: Table = { ...EnumNetworkTypeMarker, 0: '自动' }

export const NETTYPE_DATA = options(EnumNetworkTypeMarker, { codes: [1, 6, 2, 4, 48, 64, 80, 7, 16, 32] })
/** The networks over which orders reach the devices. */
export const NETTYPE_DATA_CONSUME = options(EnumNetworkTypeMarker, { all: -1, codes: [1, 2, 3, 4, 6, 7] })

/** Whether a device is a boiling-water machine that also purifies its water. It measures its own consumption. */
export const isPurifier = ({ device_type, device_mode }: { device_type: number; device_mode: number }) =>
  device_type === 2 && [43, 49].includes(device_mode)

type Pulses = { port_count?: number; unit_value: string } & {
  [port in `unit_value_${1 | 2 | 3 | 4}`]?: number
}

/** Returns the pulses per litre of each port. If the number of ports is unknown, only those of the first one. */
export function pulsesOf(device: Pulses) {
  const { port_count, unit_value, unit_value_1, unit_value_2, unit_value_3, unit_value_4 } = device
  if (!port_count) return [`${unit_value}`.split(',')[0]]
  return [unit_value_1, unit_value_2, unit_value_3, unit_value_4].slice(0, port_count)
}

/** The same as text: "端口1：380 , 端口2：未校准". */
export const pulseText = (device: Pulses) =>
  pulsesOf(device)
    .map((value, at) => `端口${at + 1}：${Number(value) ? value : '未校准'}`)
    .join(' , ')
