// Who can sign in, and the projects that they run.
import { guid, range } from './seed'

export const smsCode = '123456'

export const phones = {
  /** Holds every permission. Any other valid number signs in as one of this kind. */
  manager: '13800000001',
  /** May look at devices and consumption records, no more. */
  inspector: '13800000002',
  /** The maker's own maintenance group; manages the platform and the payment service. */
  maintainer: '13800000003',
  /** Has no project yet. */
  newcomer: '13800000004',
  /** Sees money and residents, but no device. */
  accountant: '13800000005',
  /** Sees devices, repairs and alarms. */
  technician: '13800000006',
}

export interface Operator {
  phone: string
  name: string
  group: string
  permissions: number[]
  /** Starts with the administrator's home page. */
  adminHome?: boolean
  /** Manages the platform and the payment service. */
  maintains?: boolean
}

const everyPermission = [...range(1, 151), ...range(159, 164), ...range(170, 176), ...range(193, 205)]

const manager = { group: '超级管理员', permissions: everyPermission, adminHome: true }

export const operators: Operator[] = [
  { phone: phones.manager, name: '陈晓岚', ...manager },
  { phone: phones.inspector, name: '周大勇', group: '运维人员', permissions: [20, 30] },
  {
    phone: phones.maintainer,
    name: '林工',
    group: 'Calvex维护',
    permissions: everyPermission,
    maintains: true,
  },
  { phone: phones.newcomer, name: '新入驻', group: '', permissions: [] },
  {
    phone: phones.accountant,
    name: '刘会计',
    group: '财务',
    permissions: [1, 5, 6, 30, 31, 33, 34, 36, 64, 74, 149, 151, 174, ...range(193, 200), 205],
  },
  {
    phone: phones.technician,
    name: '欧阳雨桐',
    group: '运维人员',
    permissions: [20, 27, 30, 55, 103],
  },
]

export const operatorOf = (phone: string): Operator =>
  operators.find(operator => operator.phone === phone) ?? {
    phone,
    name: `经理${phone.slice(-4)}`,
    ...manager,
  }

// One person has an id on the platform, a second as a caller of a project's server, a third in the project's own list.
export const adminId = ({ phone }: Operator) => guid('platform', phone)
export const openId = ({ phone }: Operator, project: Project) => guid('caller', phone, project.projectappid)
export const userId = (phone: string, project: Project) => guid('operator', phone, project.projectappid)

export interface Project {
  project_id: number
  projectappid: string
  projectname: string
  session_secret: string
  server_app_id: string
  appsecret: string
}

/** Signs the requests to a project's server. */
export const projectKey = ({ session_secret, server_app_id, appsecret }: Project) =>
  session_secret && server_app_id ? session_secret : appsecret

const names = [
  '滨江大学城东区学生公寓热水与洗衣综合服务项目（一期、二期及国际交流中心）',
  'A&deviceId=5#楼 100%热水',
  '南山职业技术学院',
  '北辰师范大学',
  '东湖校区浴室',
  '海棠苑宿舍',
  '金沙医学院',
  '梅园学生公寓',
  '青石工业园',
  '望江中学',
  '云溪书院',
  '新校区（筹建中）',
]

/** Nothing is installed there yet: no buildings, no rates. */
export const isEmpty = (project: Project) => project.projectname.includes('筹建')

/** A campus of some 3,000 residents; the others are smaller. */
export const isLarge = (project: Project) => project.projectname.startsWith('滨江')

/** Nothing is broken there, and nobody complains. */
export const isQuiet = (project: Project) => project.projectname === '云溪书院'

// This one has no server_app_id, so that its other key signs.
const unregistered = '南山职业技术学院'

export const createProjects = (): Project[] =>
  names.map((projectname, i) => {
    const secret = (kind: string) => guid(kind, projectname).replaceAll('-', '')
    return {
      project_id: 101 + i,
      projectappid: `${20240101 + i * 37}`,
      projectname,
      session_secret: secret('session'),
      server_app_id: projectname === unregistered ? '' : secret('server').slice(0, 16),
      appsecret: secret('app'),
    }
  })
