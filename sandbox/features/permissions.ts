// The permissions of roles and operators.
import type {
  GetAuthList,
  GetOperatorAuth,
  GetRoleAuthList,
  SaveOperatorAuth,
  SaveRoleAuth,
} from '../../src/api/role'
import { answer, needs } from '../answer'
import { operators, type Operator, type Project } from '../data'
import { integer, listOf, text } from '../fields'
import { refuse } from '../protocol'
import { perProject } from '../seed'
import { allOperatorsOf, deletedOperatorsOf, operatorsOf } from './operators'
import { roleId, roleOf, rolesOf } from './roles'

/** Consecutive permission codes: the first code, and the names of all of them. */
type CodeRange = [first: number, names: string]

/**
 * Names are separated by spaces and numbered by position: the five names from 7 get 7 to 11, and
 * the next group starts at 12. Inserting a name in the middle of a range shifts the codes after
 * it, and a name can't contain a space.
 */
const groups: Record<string, CodeRange[]> = {
  用户管理: [
    [1, '用户信息查询 用户分组修改 用户状态修改 用户支付宝修改 用户提现查询 用户提现管理'],
    [102, '添加用户'],
  ],
  用户分组: [[7, '用户分组查询 用户分组添加 用户分组编辑 用户分组删除 默认分组管理']],
  计费规则: [[12, '计费规则查询 计费规则添加 计费规则编辑 计费规则删除']],
  楼栋管理: [[16, '楼栋查询 楼栋添加 楼栋编辑 楼栋删除']],
  设备管理: [
    [20, '设备查询 设备添加 设备导入 设备编辑 设备更换 设备删除 网关查询'],
    [46, '机器费率管理'],
    [60, '设备分组查询 设备分组添加 设备分组编辑 设备分组删除'],
    [65, '同步用户信息至网关'],
    [101, '设备导出'],
    [116, '洗浴设备 洗衣设备 饮水设备 吹风设备'],
    [132, '设备测试记录 设备测试报表'],
    [150, '机组监控'],
    [176, '查看设备操作日志'],
  ],
  报修与报警: [
    [27, '报修查询 报修编辑 报修删除'],
    [49, '损坏症状管理'],
    [103, '系统报警查询 系统报警删除'],
    [110, '系统报警关闭'],
  ],
  消费管理: [
    [30, '消费记录查询 消费退款 消费结算'],
    [35, '冻结记录查询'],
    [111, '设备用量查询 洗浴消费 洗衣消费 饮水消费 吹风消费'],
  ],
  财务管理: [
    [33, '退款明细查询 充值订单查询'],
    [36, '财务报表查询'],
    [48, '充值额管理'],
    [97, '人工充值'],
    [120, '退还押金 退押记录'],
    [149, '查询资金流水'],
    [151, '账号信息查询'],
  ],
  角色管理: [[37, '角色查询 角色添加 角色编辑 角色删除 角色权限管理']],
  操作员管理: [
    [42, '操作员查询 操作员添加 操作员编辑 操作员删除'],
    [100, '操作员最大充值额管理'],
  ],
  云卡管理: [
    [50, '挂失记录 退卡记录 发卡记录 云卡补卡 补卡记录'],
    [98, '云卡绑定 云卡解绑'],
    [105, '云卡挂失 云卡解挂 云卡退卡'],
    [134, '云卡绑定_解绑记录'],
  ],
  应用管理: [
    [47, 'APP功能管理'],
    [55, '公告查询 公告添加 公告编辑 公告删除 客服管理'],
  ],
  优惠券: [
    [66, '赠品查询'],
    [70, '现金券查询'],
    [74, '用户现金券查询'],
    [108, '现金券发放 现金券发放记录'],
    [174, '优惠券退款记录'],
  ],
  洗浴优惠: [
    [67, '洗浴赠品添加 洗浴赠品编辑 洗浴赠品删除'],
    [71, '洗浴现金券添加 洗浴现金券编辑 洗浴现金券删除'],
    [75, '洗浴赠品发放'],
  ],
  洗衣优惠: [
    [76, '洗衣赠品添加 洗衣赠品编辑 洗衣赠品删除 洗衣现金券添加 洗衣现金券编辑 洗衣现金券删除 洗衣赠品发放'],
  ],
  饮水优惠: [
    [83, '饮水赠品添加 饮水赠品编辑 饮水赠品删除 饮水现金券添加 饮水现金券编辑 饮水现金券删除 饮水赠品发放'],
  ],
  吹风优惠: [
    [90, '吹风赠品添加 吹风赠品编辑 吹风赠品删除 吹风现金券添加 吹风现金券编辑 吹风现金券删除 吹风赠品发放'],
  ],
  洗鞋优惠: [
    [135, '洗鞋赠品添加 洗鞋赠品编辑 洗鞋赠品删除 洗鞋优惠券添加 洗鞋优惠券编辑 洗鞋优惠券删除 洗鞋赠品发放'],
  ],
  烘衣优惠: [
    [142, '烘衣赠品添加 烘衣赠品编辑 烘衣赠品删除 烘衣优惠券添加 烘衣优惠券编辑 烘衣优惠券删除 烘衣赠品发放'],
  ],
  零售优惠: [[159, '零售优惠券添加 零售优惠券编辑 零售优惠券删除 零售赠品添加 零售赠品编辑 零售赠品删除']],
  返利管理: [
    [122, '消费返利规则查询 消费返利规则添加 消费返利规则编辑 消费返利规则删除 消费返利记录查询'],
    [127, '充值返利规则查询 充值返利规则添加 充值返利规则编辑 充值返利规则删除 充值返利记录查询'],
  ],
  续费管理: [[170, '续费订单查询 续费订单金额查询 续费订单编辑 续费订单支付']],
  数据分析: [
    [64, '数据分析'],
    [175, '下载中心'],
    [193, '消费报表统计 消费报表下载 充值报表下载 用户报表下载 充值报表统计 用户数量统计 用户余额统计'],
    [200, '消费分析 水温分析 流速分析 报修分析 用户分析 充值分析'],
  ],
}

/**
 * Groups get ids by their position, so 用户管理 is 1001 and 用户分组 is 1002; moving a group changes its
 * id. The permission codes end at 205, which keeps the two kinds of ids apart.
 */
export const permissionTree = Object.entries(groups).map(([description, ranges], index) => ({
  id: 1001 + index,
  description,
  children: ranges.flatMap(([first, names]) =>
    names.split(' ').map((description, index) => ({ id: first + index, description })),
  ),
}))
/**
 * Includes the ids of the groups, so a saved selection may contain them as well.
 */
const allIds = permissionTree.flatMap(({ id, children }) => [id, ...children.map(child => child.id)])

/** A role has the permissions that all its operators share. Their other permissions are their own. */
const permissionsOfRole = (role: string) => {
  const all = operators.filter(({ group }) => group === role).map(({ permissions }) => permissions)
  // Starts with the codes of the first operator and keeps those that the others have too: [1, 2,
  // 3] and [2, 3, 4] give [2, 3]. A role without operators gets an empty list.
  return (all[0] ?? []).filter(code => all.every(codes => codes.includes(code)))
}

/** The permissions by the ids of roles and operators. Those of operators don't include the ones of their role. */
export const permissionsOf = perProject('permissions', (_, project) => {
  // Operators refer to their role by name, while the map uses its id, so both are needed here.
  const roleEntries = rolesOf(project).map(({ id, name }) => [id, permissionsOfRole(name)] as const)
  const operatorEntries = operatorsOf(project).map(({ id, phone }) => {
    const { group = '', permissions = [] } = operators.find(operator => operator.phone === phone) ?? {}
    // If the role has [2, 3] and the operator [1, 2, 3], just [1] is stored for the operator.
    return [id, permissions.filter(code => !permissionsOfRole(group).includes(code))] as const
  })
  // Roles and operators share one map, so their ids must not coincide. The endpoints that save
  // permissions write to this map, and `memberOf` reads from it.
  return new Map([...roleEntries, ...operatorEntries])
})

/** Returns the operator with their current name and permissions in the project. */
export function memberOf(operator: Operator, project: Project): Operator {
  // Comes first, so that a deleted operator is refused before any permissions are put together.
  if (deletedOperatorsOf(project).has(operator.phone)) refuse('error_systemuser_not_exists')
  const { id, group_id, true_name } = allOperatorsOf({ operator, project }).find(
    ({ phone }) => phone === operator.phone,
  )!
  const permissions = permissionsOf(project)
  // The initial permissions are replaced by those of the map, which makes saved changes take
  // effect. `adminHome` is lost when the operator is moved out of the role 超级管理员.
  return {
    ...operator,
    name: true_name,
    adminHome: operator.adminHome && group_id === roleId('超级管理员'),
    permissions: [...(permissions.get(group_id) ?? []), ...(permissions.get(id) ?? [])],
  }
}

const operatorIn = (project: Project, operatorId: string) =>
  operatorsOf(project).find(({ id }) => id === operatorId) ?? refuse('error_systemuser_not_exists')

/**
 * An unknown id makes `find` return undefined, which marks the value as invalid.
 */
const permissionIds = listOf<number>(value => allIds.find(id => id === integer(value)))

// 41 is the code of 角色权限管理, the fifth name in the range that starts at 37. The other endpoints
// here need it too.
answer<typeof GetAuthList>()(
  'getAuthList',
  {},
  needs(41, () => permissionTree),
)

// The answer is the list as JSON text, not an array.
answer<typeof GetRoleAuthList>()(
  'getRoleAuthList',
  { id: text },
  needs(41, ({ fields, project }) =>
    JSON.stringify(permissionsOf(project).get(roleOf(project, fields.id).id) ?? []),
  ),
)

answer<typeof GetOperatorAuth>()(
  'getOperatorAurh',
  { id: text },
  needs(41, ({ fields, project }) => {
    const { id, group_id } = operatorIn(project, fields.id)
    // Type 2 marks permissions that come from the role, type 1 those of the operator.
    const rows = (owner: string, type: number) =>
      (permissionsOf(project).get(owner) ?? []).map(permission_id => ({ permission_id, type }))
    const all = [...rows(group_id, 2), ...rows(id, 1)]
    // An empty result is sent as the text '[]', while a filled one is an array.
    return all.length ? all : '[]'
  }),
)

answer<typeof SaveRoleAuth>()(
  'saveRoleAuth',
  { id: text, permissionsId: permissionIds },
  needs(41, ({ fields, project }) => {
    // Replaces the whole list, so permissions that weren't sent are taken from the role. The
    // operators' own entries stay as they are.
    permissionsOf(project).set(roleOf(project, fields.id).id, fields.permissionsId)
  }),
)

answer<typeof SaveOperatorAuth>()(
  'saveOperatorAuth',
  { id: text, permissionsId: permissionIds },
  needs(41, ({ fields, project }) => {
    const { id, group_id } = operatorIn(project, fields.id)
    const rolePermissions = permissionsOf(project).get(group_id) ?? []
    // Keeps the rule of `permissionsOf` that an operator's entry leaves out what the role already
    // grants: with [2, 3] in the role, saving [2, 3, 7] stores [7].
    permissionsOf(project).set(
      id,
      fields.permissionsId.filter(permission => !rolePermissions.includes(permission)),
    )
  }),
)
