// The two kinds of rate profiles: for devices that are connected through gateways, and for device groups on the mobile
// network.
import type { Paging } from '@/api/call'
import { GetGprsDeviceRateList, GetWirelessDeviceRateList, type RateInfo, type RateProfile } from '@/api/rate'
import type { InfoRow } from '@/components/record'
import { toList } from '@/utils/values'

export const kinds = [
  {
    net_type: 1,
    name: '无线设备费率',
    binding: '网关',
    question: '确定一键下发所属网关吗？',
    call: GetWirelessDeviceRateList,
    boundNames: ({ gateways }: RateProfile) => (gateways ? gateways.split(',') : []),
  },
  {
    net_type: 2,
    name: 'GPRS设备费率',
    binding: '设备分组',
    question: '确定一键下发到GPRS设备吗？',
    call: GetGprsDeviceRateList,
    boundNames: ({ device_groups }: RateProfile) =>
      toList<{ group_name: string }>(device_groups).map(({ group_name }) => group_name),
  },
]
export type Kind = (typeof kinds)[number]

export const listRates = async ({ call }: Kind, query: { rate_name: string } & Partial<Paging>) =>
  toList<RateProfile>(await call({ ...query, load_gateways: 1, load_device_group: 1 }))

/**
 * Loads the current state of a profile. Servers can only search by name, so if the profile was renamed meanwhile, all
 * profiles are searched for its id.
 */
export async function findRate(kind: Kind, { id, rate_name = '' }: Partial<RateProfile>) {
  for (const name of [rate_name, '']) {
    const found = (await listRates(kind, { rate_name: name })).find(rate => String(rate.id) === String(id))
    if (found) return found
  }
  return undefined
}

/** Returns the ids of all profiles with this name. There can be several. */
export async function findNamed({ net_type, rate_name }: Pick<RateInfo, 'net_type' | 'rate_name'>) {
  const kind = kinds.find(each => each.net_type === net_type)!
  const found = await listRates(kind, { rate_name })
  return found.filter(rate => rate.rate_name === rate_name).map(({ id }) => id)
}

/** The query for the detail page of a profile. */
export const detailQuery = ({ binding }: Kind, { rate_name, id }: RateProfile) => ({
  info: JSON.stringify({ type: binding, rate_name, id }),
})

/** Shortens the name of a gateway. It has the form "number(place)", hence the closing bracket. */
const shorten = (name: string) =>
  name?.length > 20 && !name.includes('-') ? name.slice(0, 15) + '...)' : name

export function bindingRow({ binding, boundNames }: Kind, rate: RateProfile): InfoRow {
  const names = boundNames(rate)
  return names.length
    ? { label: '下属' + binding, value: names.map(shorten), kind: 'chips', wide: true }
    : { label: '下属' + binding, value: '暂无' + binding, wide: true }
}
