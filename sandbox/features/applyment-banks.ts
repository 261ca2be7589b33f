// The lists for filling in an application: banks, their branches, provinces and cities.
import { areaList } from '@vant/area-data'
import type { requestBanks, requestBranches, requestCities, requestProvinces } from '../../src/api/applyment'
import { answer } from '../answer'
import { integer, matching, oneOf, text } from '../fields'
import { dice, range } from '../seed'

// The large banks have an `account_bank` of their own. All others share "其他银行".
const largeBanks = [
  '工商银行',
  '农业银行',
  '建设银行',
  '中国银行',
  '交通银行',
  '招商银行',
  '邮政储蓄银行',
  '民生银行',
  '中信银行',
  '浦发银行',
  '兴业银行',
  '光大银行',
  '平安银行',
  '华夏银行',
  '广发银行',
]
const towns = '滨江 南山 北辰 东湖 海棠 金沙 梅园 青石 望江 云溪 清源 松林 长桥 玉泉 双河'.split(' ')
const localBanks = ['农村商业银行', '村镇银行', '农村信用合作联社'].flatMap(kind =>
  towns.map(town => town + kind),
)

const banks = [
  ...largeBanks.map(name => ({ account_bank: name, bank_alias: name, need_bank_branch: 'false' })),
  ...localBanks.map(name => ({ account_bank: '其他银行', bank_alias: name, need_bank_branch: 'true' })),
  {
    account_bank: '其他银行',
    bank_alias: '滨江经济技术开发区第一农村资金互助与小额信贷合作银行股份有限公司',
    need_bank_branch: 'true',
  },
].map((bank, at) => ({
  ...bank,
  id: at + 1,
  account_bank_code: `${1000 + at}`,
  bank_alias_code: `${1000_006_000 + at}`,
}))

/** The banks for personal accounts (1) or company accounts (2). Credit unions only offer personal accounts. */
const banksFor = (service: '1' | '2') =>
  banks
    .filter(({ bank_alias }) => service === '1' || !bank_alias.includes('信用'))
    .map(bank => ({ ...bank, service_type: Number(service) }))

/** The digits with which the numbers of a bank's branches begin. */
const numberOf = ({ id }: { id: number }) => `${300 + id}`

/** Whether the bank offers this type of account and, if it requires a branch, whether this is one of its branches. */
export function isValidBank(type: string, alias: string, branch = '') {
  const bank = banksFor(type === '74' ? '2' : '1').find(({ bank_alias }) => bank_alias === alias)
  return !!bank && (bank.need_bank_branch === 'false' || branch.startsWith(numberOf(bank)))
}

answer<typeof requestBanks>()(
  'getPersonalBanking',
  { name: matching(/\S/), service_type: oneOf('1', '2'), page_index: integer, page_size: oneOf('20') },
  ({ fields }) => {
    const { name, service_type, page_index } = fields
    const found = banksFor(service_type).filter(
      ({ account_bank, bank_alias }) => account_bank.includes(name) || bank_alias.includes(name),
    )
    return { data: found.slice((page_index - 1) * 20, page_index * 20), total_count: found.length }
  },
)

// The server uses the official codes, but shortens them to 2 digits for provinces and 4 for cities.
const provinces = Object.entries(areaList.province_list)
const cities = Object.entries(areaList.city_list)

answer<typeof requestProvinces>()('getProvince', {}, () => ({
  data: provinces.map(([code, name]) => ({ province_name: name, province_code: code.slice(0, 2) })),
}))

answer<typeof requestCities>()('getCity', { city: text }, ({ fields }) => ({
  data: cities
    .filter(([code]) => code.startsWith(fields.city))
    .map(([code, name]) => ({ city_name: name, city_code: code.slice(0, 4) })),
}))

/** In Hangzhou, each bank has more branches than the app loads at once. In Zhoushan, none has any. */
const branchCount = (city: string, bank: string) =>
  city === '杭州市' ? 430 : city === '舟山市' ? 0 : 3 + dice(bank + city)(12)

answer<typeof requestBranches>()(
  'getBankAlias',
  { bank_alias_code: text, city_code: text, offset: integer, limit: oneOf('200') },
  ({ fields }) => {
    const bank = banks.find(({ bank_alias_code }) => bank_alias_code === fields.bank_alias_code)
    const city = cities.find(([code]) => code.slice(0, 4) === fields.city_code)?.[1]
    const count = bank && city ? branchCount(city, bank.bank_alias) : 0
    const rows = range(1, count).map(at => ({
      bank_branch_id: `${numberOf(bank!)}${fields.city_code}${String(at).padStart(5, '0')}`,
      bank_branch_name: `${bank!.bank_alias}${city}${towns[at % towns.length]}第${at}支行`,
    }))
    return { data: rows.slice(fields.offset, fields.offset + 200), total_count: count }
  },
)
