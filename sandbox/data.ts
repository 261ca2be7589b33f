// The operators who can sign in, and their projects.
import { guid, range } from './seed'

export const smsCode = '123456'

export const phones = {
  /** Has all permissions. Any other valid number signs in as one more manager. */
  manager: '13800000001',
  /** May only see devices and consumption records. */
  inspector: '13800000002',
  /** Belongs to the manufacturer's maintenance group, and manages the platform and the payment service. */
  maintainer: '13800000003',
  /** Has no project yet. */
  newcomer: '13800000004',
  /** Sees money and residents, but no devices. */
  accountant: '13800000005',
  /** Sees devices, repairs and alarms. */
  technician: '13800000006',
}

export interface Operator {
  phone: string
  name: string
  group: string
  permissions: number[]
  /** Starts with the home page for administrators. */
  adminHome?: boolean
  /** Manages the platform and the payment service. */
  managesPlatform?: boolean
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
    managesPlatform: true,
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

// An operator has three ids: one on the platform, one for calling a project's server, and one in the project's list of
// operators.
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
  /** For tests: at first, no device is in use. Otherwise, it would depend on the time of day which ones are. */
  isIdle?: true
}

/** The key that signs requests to a project's server. */
export const projectKey = ({ session_secret, server_app_id, appsecret }: Project) =>
  session_secret && server_app_id ? session_secret : appsecret

const projectNames = [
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

/** A new project that has neither buildings nor rates yet. */
export const isEmpty = (project: Project) => project.projectname.includes('筹建')

/** A campus with some 3,000 residents. The other projects are smaller. */
export const isLarge = (project: Project) => project.projectname.startsWith('滨江')

/** A project where nothing is broken and nobody complains. */
export const isQuiet = (project: Project) => project.projectname === '云溪书院'

// Has no `server_app_id`, so that its requests are signed with the other key.
const unregisteredProject = '南山职业技术学院'

export const createProjects = (): Project[] =>
  projectNames.map((projectname, i) => {
    const secret = (kind: string) => guid(kind, projectname).replaceAll('-', '')
    return {
      project_id: 101 + i,
      projectappid: `${20240101 + i * 37}`,
      projectname,
      session_secret: secret('session'),
      server_app_id: projectname === unregisteredProject ? '' : secret('server').slice(0, 16),
      appsecret: secret('app'),
    }
  })
