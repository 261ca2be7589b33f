// The accounts that receive a project's money, and those from which it pays.
import type { GetSystemAccountInfo } from '../../src/api/account'
import { answer, needs } from '../answer'
import { isEmpty, isLarge, type Project } from '../data'
import { range } from '../seed'
import { merchantOf } from './payment'

const [alipay, wechat, card] = [1, 2, 3]

function accountsOf(project: Project) {
  const name = merchantOf(project)
  const receivingAccounts = [
    { type: alipay, name, account: `pay${project.project_id}@example.com` },
    { type: wechat, name, account: `16${project.projectappid}` },
    { type: card, name, account: '6228 **** **** 0017' },
  ]
  // Only for the large project: a separate account for each construction phase, with a very long name.
  const phaseAccounts = range(1, 5).map(at => ({
    type: card,
    name: `${name}（滨江大学城东区学生公寓${at}期热水与洗衣综合服务项目专用账户）`,
    account: `62284800${project.projectappid}00${at}`,
  }))
  return [
    {
      title: '收款账户',
      accountList: isLarge(project) ? [...receivingAccounts, ...phaseAccounts] : receivingAccounts,
    },
    { title: '付款账户', accountList: [{ type: card, name, account: `62284801${project.projectappid}001` }] },
    { title: '分账账户', accountList: [{ type: alipay, name: '宿舍管理中心', account: 'dorm@example.com' }] },
  ]
}

answer<typeof GetSystemAccountInfo>()(
  'getsystemaccount',
  {},
  needs(151, ({ project }) => (isEmpty(project) ? '[]' : accountsOf(project))),
)
