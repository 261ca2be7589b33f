// The sample registrations with the payment service: companies, their projects and accounts.
import type { MerchantEntryInfo, ProjectEntryInfo } from '../../src/api/payment'
import { phones, type Operator, type Project } from '../data'
import { pictureDataUrl } from '../pictures'
import { daysAgo, guid, range } from '../seed'

export interface ProjectEntry extends Required<ProjectEntryInfo> {
  audit_status: number
  audit_desc: string
  create_time: string
}

export interface Merchant {
  merchant_id: string
  merchant_name: string
  audit_status: number
  audit_desc: string
  /** All other fields of the registration. */
  papers: Omit<MerchantEntryInfo, 'merchant_id' | 'merchant_name'>
  projects: ProjectEntry[]
  accounts: { account_type: string; account_name: string; associated_projects: number }[]
}

/** A company that was invited. It has no `papers` until it registers. */
export interface InvitedMerchant extends Omit<Merchant, 'papers'> {
  papers?: Merchant['papers']
}

/** The invitation codes, which companies get from the payment provider. */
export const inviteCodes = {
  /** For a company that hasn't registered yet. */
  open: 'RZ2027',
  /** For a company of the manager that has registered, and is waiting for the audit. */
  used: 'RZ2026',
}

const remarks: { [status: number]: string } = {
  4: '营业执照照片反光，看不清注册号。请在光线均匀处重新拍摄，四个角都要拍到，不要使用闪光灯',
  5: '证件号与法人姓名不一致',
}

const projectsOf = (merchant_id: string): ProjectEntry[] =>
  range(0, 5).map(audit_status => ({
    entry_id: guid('project entry', merchant_id, `${audit_status}`),
    merchant_id,
    project_id: audit_status === 3 ? '20240101' : '',
    project_name: [
      '江南理工学院',
      '西湖校区二期',
      '滨江大学城东区学生公寓热水与洗衣综合服务项目（一期、二期及国际交流中心）',
      '滨江大学城',
      '海棠苑宿舍',
      '青石工业园',
    ][audit_status],
    admin_name: audit_status ? '孙经理' : null,
    admin_phone: '13800000001',
    service_phone: audit_status ? '4008001234' : '',
    address: '浙江省杭州市西湖区学院路 18 号',
    gps_position: '120.128,30.259',
    staff_count: 1200 + audit_status * 300,
    online_time: '2027-02-20T08:30:00',
    recharge_enable: audit_status % 2,
    withdraw_timespan: '[{"start":"06-20","end":"07-10"}]',
    consume_scene: 6,
    business_range: audit_status ? '洗浴,饮水' : '',
    // Older records contain a single picture instead of a list.
    permit_papers:
      audit_status % 2
        ? pictureDataUrl('使用函')
        : JSON.stringify([pictureDataUrl('第一页'), pictureDataUrl('第二页')]),
    audit_status,
    audit_desc: remarks[audit_status] ?? '',
    create_time: daysAgo(40 - audit_status),
  }))

/** The sample companies, one in each state of the audit. The approved one has projects and accounts. */
const samples = (): Merchant[] =>
  [
    '清源校园服务有限公司',
    '暖心生活科技',
    '杭州滨江大学城后勤服务集团有限责任公司热水与洗衣综合服务第一分公司（筹）',
    '滨江水务有限公司',
    '海棠便民服务部',
    '王建国',
  ].map((merchant_name, audit_status) => {
    const merchant_id = guid('merchant', merchant_name)
    const isPerson = merchant_name === '王建国'
    const isApproved = audit_status === 3
    return {
      merchant_id,
      merchant_name,
      audit_status,
      audit_desc: remarks[audit_status] ?? '',
      papers: {
        merchant_type: isPerson ? 2 : 1,
        identity_number: isPerson ? '330102198001011234' : '91330100MA2TEST0X1',
        business_license_papers: isPerson ? null : pictureDataUrl('营业执照'),
        legal_person_papers_front: pictureDataUrl('人像面'),
        legal_person_papers_back: pictureDataUrl('国徽面'),
        legal_person_name: isPerson ? merchant_name : '欧阳雨桐',
        contact_name: '孙经理',
        contact_phone: '13900001111',
      },
      projects: isApproved ? projectsOf(merchant_id) : [],
      accounts: isApproved
        ? [
            { account_type: '微信', account_name: merchant_name, associated_projects: 2 },
            { account_type: '支付宝', account_name: '', associated_projects: 0 },
          ]
        : [],
    }
  })

const merchantsByOperator = new WeakMap<Project[], Map<string, Merchant[]>>()

/** The companies that an operator has registered. They don't depend on the chosen project. */
export function merchantsOf({ phone }: Operator, projects: Project[]) {
  const all = merchantsByOperator.get(projects) ?? merchantsByOperator.set(projects, new Map()).get(projects)!
  return all.get(phone) ?? all.set(phone, phone === phones.manager ? samples() : []).get(phone)!
}

/** Returns the company that is invited by a code, with its registration if it has submitted one. */
export function invitedBy(
  code: string,
  operator: Operator,
  merchants: Merchant[],
): InvitedMerchant | undefined {
  if (code === inviteCodes.used)
    return merchants.find(({ merchant_name }) => merchant_name === '暖心生活科技')
  if (code !== inviteCodes.open) return undefined
  const merchant_id = guid('invited', operator.phone)
  const registeredMerchant = merchants.find(merchant => merchant.merchant_id === merchant_id)
  const newMerchant = {
    merchant_id,
    merchant_name: '启明校园生活服务有限公司',
    audit_status: 0,
    audit_desc: '',
  }
  return registeredMerchant ?? { ...newMerchant, projects: [], accounts: [] }
}
