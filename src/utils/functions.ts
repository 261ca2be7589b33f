// All functions that operators can open with a tile. A function is identified by its title, e.g. in the stored choice
// of an operator.
import type { Component } from 'vue'
import AccessPointNetwork from '~icons/mdi/access-point-network'
import AccountGroup from '~icons/mdi/account-group'
import AccountHardHat from '~icons/mdi/account-hard-hat'
import AccountMultiple from '~icons/mdi/account-multiple'
import AccountSearch from '~icons/mdi/account-search'
import AlarmLight from '~icons/mdi/alarm-light'
import Alert from '~icons/mdi/alert'
import BadgeAccount from '~icons/mdi/badge-account'
import Bank from '~icons/mdi/bank'
import BarcodeScan from '~icons/mdi/barcode-scan'
import Bullhorn from '~icons/mdi/bullhorn'
import Calculator from '~icons/mdi/calculator'
import CalendarClock from '~icons/mdi/calendar-clock'
import CalendarRemove from '~icons/mdi/calendar-remove'
import CalendarToday from '~icons/mdi/calendar-today'
import CallSplit from '~icons/mdi/call-split'
import CardMultiple from '~icons/mdi/card-multiple'
import Cash100 from '~icons/mdi/cash-100'
import CashMinus from '~icons/mdi/cash-minus'
import CashMultiple from '~icons/mdi/cash-multiple'
import CashPlus from '~icons/mdi/cash-plus'
import CashRefund from '~icons/mdi/cash-refund'
import CashSync from '~icons/mdi/cash-sync'
import CellphoneCog from '~icons/mdi/cellphone-cog'
import ChartAreaspline from '~icons/mdi/chart-areaspline'
import ChartBar from '~icons/mdi/chart-bar'
import ChartLine from '~icons/mdi/chart-line'
import ClipboardCheck from '~icons/mdi/clipboard-check'
import ClipboardList from '~icons/mdi/clipboard-list'
import ClockCheck from '~icons/mdi/clock-check'
import CloudUpload from '~icons/mdi/cloud-upload'
import CreditCardCheck from '~icons/mdi/credit-card-check'
import CreditCardClock from '~icons/mdi/credit-card-clock'
import CreditCardLock from '~icons/mdi/credit-card-lock'
import CreditCardMinus from '~icons/mdi/credit-card-minus'
import CreditCardOff from '~icons/mdi/credit-card-off'
import CreditCardPlus from '~icons/mdi/credit-card-plus'
import CreditCardRefund from '~icons/mdi/credit-card-refund'
import CreditCardSync from '~icons/mdi/credit-card-sync'
import Devices from '~icons/mdi/devices'
import Domain from '~icons/mdi/domain'
import DoorOpen from '~icons/mdi/door-open'
import FileAlert from '~icons/mdi/file-alert'
import FileChart from '~icons/mdi/file-chart'
import FileUndo from '~icons/mdi/file-undo'
import Finance from '~icons/mdi/finance'
import FolderDownload from '~icons/mdi/folder-download'
import Gauge from '~icons/mdi/gauge'
import Gift from '~icons/mdi/gift'
import HammerWrench from '~icons/mdi/hammer-wrench'
import HandCoin from '~icons/mdi/hand-coin'
import Headset from '~icons/mdi/headset'
import History from '~icons/mdi/history'
import HomeSwitch from '~icons/mdi/home-switch'
import LinkVariant from '~icons/mdi/link-variant'
import LinkVariantOff from '~icons/mdi/link-variant-off'
import MessageAlert from '~icons/mdi/message-alert'
import MonitorEye from '~icons/mdi/monitor-eye'
import Notebook from '~icons/mdi/notebook'
import Pipe from '~icons/mdi/pipe'
import ReceiptText from '~icons/mdi/receipt-text'
import Restore from '~icons/mdi/restore'
import RouterWireless from '~icons/mdi/router-wireless'
import ShieldAccount from '~icons/mdi/shield-account'
import ShieldKey from '~icons/mdi/shield-key'
import Sim from '~icons/mdi/sim'
import Snowflake from '~icons/mdi/snowflake'
import Speedometer from '~icons/mdi/speedometer'
import Stethoscope from '~icons/mdi/stethoscope'
import Storefront from '~icons/mdi/storefront'
import Thermometer from '~icons/mdi/thermometer-water'
import TicketAccount from '~icons/mdi/ticket-account'
import TicketConfirmation from '~icons/mdi/ticket-confirmation'
import TicketPercent from '~icons/mdi/ticket-percent'
import Tools from '~icons/mdi/tools'
import ViewCarousel from '~icons/mdi/view-carousel'
import WalletPlus from '~icons/mdi/wallet-plus'
import Warehouse from '~icons/mdi/warehouse'
import WashingMachine from '~icons/mdi/washing-machine'
import WaterBoiler from '~icons/mdi/water-boiler'
import Wrench from '~icons/mdi/wrench'
import type { Table } from './options'

/** The fields of a function that are stored when an operator chooses it for the home page. */
export interface FunctionEntry {
  /**
   * Serves as the key of `byTitle`, so it has to be unique over `gridFunctions` and
   * `removedFunctions` together. `searchWords` uses the same text as its keys. When a title
   * changes, choices stored under the old one are no longer found, unless an entry with the old
   * title is kept in `removedFunctions`. 线下充值 there, for example, opens the same page as 充值.
   */
  title: string
  /**
   * Set by `inCategory`, and therefore present on all of `gridFunctions`. The entries in
   * `removedFunctions` don't pass through it and have none, so code that groups or labels
   * functions by category has to cope with undefined.
   */
  category?: string
  /** The permission for using the function. 0: none, -1: only for the maintenance group. */
  permissions: number
  /** If set, only the maintenance group sees the function, whichever permissions others have. */
  jurisdiction?: 'sure'
  /**
   * The state of an unfinished function. "kai": in development, "cei": being tested, "guihua": planned. "interior": a
   * function for internal use.
   */
  development?: 'kai' | 'cei' | 'guihua' | 'interior'
}

/** A tile. Its icon and colour are only needed if the title isn't that of one of the app's functions. */
export interface Tile extends Pick<FunctionEntry, 'title' | 'category' | 'development'> {
  /**
   * `toShortcut` leaves the icon out, as a component can't be written to storage as JSON. For one
   * of the app's functions, it can be looked up again with `findFunction(title)?.icon`. A tile
   * with any other title gets undefined from that lookup, and so has to bring its own.
   */
  icon?: Component
  /**
   * Unlike the icon, a colour can't come from `findFunction`, because `AppFunction` has no such
   * field.
   */
  color?: string
  /** The operator lacks the permission. A tap tells them so. */
  dimmed?: boolean
}

/**
 * The full definition of a function: the storable fields plus those that have to come from the
 * running app. As `toShortcut` drops `icon`, `route` and `pm`, a stored choice doesn't hold an
 * outdated page. Looking up its title with `findFunction` gives the current route, so a page can
 * move without touching stored data as long as the title stays the same.
 */
export interface AppFunction extends FunctionEntry {
  /**
   * Required here, though optional in `Tile`, so that a lookup by title always yields an icon if
   * it yields a function. Icons don't identify functions: the five card records from 发卡记录 to 退卡记录
   * all share `CreditCardClock`.
   */
  icon: Component
  /** The page that the function opens. Empty if it doesn't exist yet. */
  route: string
  /** Only platform managers can open the function. */
  pm?: boolean
}

/**
 * The options from here to `forInternalUse` are meant for the last parameter of `entry`. `as
 * const` is needed: without it, 'sure' would widen to `string`, which doesn't fit the type of
 * `jurisdiction`, and the calls wouldn't compile. The number in `permissions` stays in the entry
 * beside it: 客服管理 keeps 59, but is still restricted to the maintenance group.
 */
const forMaintenance = { jurisdiction: 'sure' } as const
/**
 * Spreads `forMaintenance`, so an unfinished function is hidden from other operators without a
 * second option. For 新设备管理, the result has permissions 20, jurisdiction 'sure' and development
 * 'kai'. Removing the argument from that entry lifts both marks at once, and then permission 20
 * decides. An entry with -1, such as 服务管理, also needs a real permission number before others can
 * use it.
 */
const inDevelopment = { ...forMaintenance, development: 'kai' } as const
/**
 * The three entries with this option, 旧水温分析, 旧流速分析 and 旧资金流水, each stand beside one without 旧 that
 * has the same permission number but opens another page. The prefix matters: with equal titles,
 * only one of the two could be found by title.
 */
const inTesting = { ...forMaintenance, development: 'cei' } as const
/**
 * Says nothing about whether there is a page. 故障分析 is planned and has a route, while 管网监控 is
 * planned and has an empty one. 切换其他首页, on the other hand, has no route and isn't marked as
 * planned. Code that opens a function therefore has to check `route` itself and not `development`.
 */
const planned = { ...forMaintenance, development: 'guihua' } as const
/**
 * Only PM管理 uses this. The other functions in 内部管理 take plain `forMaintenance` and so have no
 * `development` value, which means that the category and this mark can't stand in for each other.
 */
const forInternalUse = { ...forMaintenance, development: 'interior' } as const

/**
 * Builds one function without a category. `options` is spread last, so a field given there would
 * win over the positional arguments. Because `route` comes before `options`, a function without a
 * page but with options has to pass '' explicitly, as 资料下载 does. With neither, as for 切换其他首页, the
 * route defaults to ''. This constant and the options above have to stay above `gridFunctions`,
 * which calls them while the module loads.
 */
const entry = (
  title: string,
  permissions: number,
  icon: Component,
  route = '',
  options: Partial<AppFunction> = {},
): AppFunction => ({
  title,
  permissions,
  icon,
  route,
  ...options,
})

/**
 * Returns copies with the category added, and leaves the given entries unchanged. The same
 * category can be passed in several calls: 财务管理 occurs in three separate blocks of
 * `gridFunctions`, 运营管理 and 系统设置 in two each. Functions of one category are thus not always
 * neighbours in the flat list, and grouping has to compare `category` over the whole list.
 */
const inCategory = (category: string, entries: AppFunction[]) => entries.map(each => ({ ...each, category }))

/** The functions on the tab "功能", in this order. A category is placed where the operator's first function in it is. */
export const gridFunctions: AppFunction[] = [
  ...inCategory('基本管理', [
    entry('用户分组', 7, AccountGroup, '/pages/UserGrouping/UserGrouping'),
    entry('用户列表', 1, AccountMultiple, '/pages/UserAdmin/UserAdmin'),
    entry('公告管理', 55, Bullhorn, '/pages/NoticeAdmin/NoticeAdmin'),
    entry('轮播图管理', 55, ViewCarousel, '/pages/RotationManagement/RotationManagement'),
    entry('客服管理', 59, Headset, '/pages/CustomerService/CustomerService', forMaintenance),
    entry('资料下载', -1, FolderDownload, '', planned),
    entry('损坏中心', 49, Wrench, '/pages/DamageCenter/DamageCenter'),
    entry('失约记录', 30, CalendarRemove, '/pages/NoShowRecord/NoShowRecord'),
    entry('项目信息', 0, Domain, '/pages/ProjectQRCode/ProjectQRCode'),
  ]),
  ...inCategory('现场管理', [
    entry('设备报修', 27, Tools, '/pages/RepairComplaint/RepairComplaint?isSwitchOrderType=true'),
    entry('订单投诉', 27, MessageAlert, '/pages/RepairComplaint/RepairComplaint?isSwitchOrderType=false'),
    entry('设备管理', 20, WashingMachine, '/pages/DeviceAdmin/DeviceAdmin'),
    entry('新设备管理', 20, Devices, '/pages/DeviceManage/DeviceManage', inDevelopment),
    entry('设备导入', 22, BarcodeScan, '/pages/ImportDevice/ImportDevice'),
    entry('服务管理', -1, ClockCheck, '/pages/ServiceManage/ServiceManage', inDevelopment),
    entry('预约管理', -1, CalendarClock, '/pages/BookingManagement/BookingManagement', inDevelopment),
    entry('设备测试', 132, ClipboardCheck, '/pages/DeviceTest/DeviceTest'),
    entry('计量校准', 23, Gauge, '/pages/DeviceTest/DeviceCalibration/DeviceCalibration'),
    entry('故障分析', -1, Stethoscope, '/pages/FaultAnalyze/FaultAnalyze', planned),
    entry('记账管理', -1, Notebook, '/pages/TallyBook/TallyBook', planned),
    entry('网关信息', 26, RouterWireless, '/pages/GatewayInfo/GatewayInfo'),
    entry('热水机组监控', 150, WaterBoiler, '/pages/UnitMonitoring/UnitMonitoring'),
    entry('管网监控', -1, Pipe, '', planned),
    entry('设备维护', 20, HammerWrench, '/pages/DeviceMaintain/DeviceMaintain'),
    entry('设备监控', 103, MonitorEye, '/pages/DeviceMonitoring/DeviceMonitoring'),
    entry('故障订单', 103, FileAlert, '/pages/ConsumeUnusualOrder/ConsumeUnusualOrder'),
    entry('设备仓库', 103, Warehouse, '/pages/DeviceHouse/DeviceHouse', inDevelopment),
  ]),
  ...inCategory('运营管理', [
    entry('数据分析', 64, ChartLine, '/pages/StatisticalAnalysis/StatisticalAnalysis?indexTab=0'),
    entry(
      '旧水温分析',
      64,
      Thermometer,
      '/pages/StatisticalAnalysis/StatisticalAnalysis?indexTab=2',
      inTesting,
    ),
    entry(
      '旧流速分析',
      64,
      Speedometer,
      '/pages/StatisticalAnalysis/StatisticalAnalysis?indexTab=3',
      inTesting,
    ),
    entry('水温分析', 64, Thermometer, '/pages/WebView/WebView?title=水温分析&page=dataAnalysisTemperature'),
    entry('流速分析', 64, Speedometer, '/pages/WebView/WebView?title=流速分析&page=dataAnalysisWater'),
    entry('成本分析', -1, Finance, '', planned),
    entry('优惠券发放', 108, TicketConfirmation, '/pages/CouponPandect/CouponGrant/CouponGrant'),
    entry('用户优惠券', 70, TicketAccount, '/pages/CouponPandect/CouponAdmin/CouponAdmin'),
  ]),
  ...inCategory('财务管理', [
    entry('财务报表', 36, FileChart, '/pages/FinancialStatement/FinancialStatement?itemIndex=0'),
    entry('消费总览', 30, ReceiptText, '/pages/ConsumPandect/ConsumPandect'),
    entry('充值统计', 197, ChartAreaspline, '/pages/TopUp/TopUp'),
    entry('充值订单', 34, WalletPlus, '/pages/TopUp/TopUpOrder/TopUpOrder'),
    entry('账户信息', 151, Bank, '/pages/AccountInfo/AccountInfo', inDevelopment),
  ]),
  ...inCategory('系统设置', [entry('功能管理', 47, CellphoneCog, '/pages/FuncAdmin/FuncAdmin')]),
  ...inCategory('运营管理', [
    entry('预警提示', 103, AlarmLight, '/pages/AlarmSystem/AlarmSystem'),
    entry('设备预警', -1, Alert, '', planned),
    entry('赠品管理', 66, Gift, '/pages/CouponPandect/ComplimentAdmin/ComplimentAdmin'),
    entry('优惠券管理', 70, TicketPercent, '/pages/CouponPandect/CouponPandect'),
    entry('行为分析', -1, AccountSearch, '', planned),
    entry('解冻/冻结', -1, Snowflake, '', planned),
    entry('设备用量', 111, ChartBar, '/pages/DeviceAdmin/DeviceDosage/DeviceDosage'),
    entry('空房间', 16, DoorOpen, '/pages/EmptyRoom/EmptyRoom'),
    entry('返利系统', -1, HandCoin, '/pages/RebateSystem/RebateSystem', planned),
  ]),
  ...inCategory('财务管理', [
    entry('退款管理', 5, CashRefund, '/pages/DepositAdmin/DepositAdmin'),
    entry('人工退押', 120, CashMinus, '/pages/ArtificialReturnDeposit/ArtificialReturnDeposit'),
    entry('退押记录', 121, History, '/pages/RefundDepositRecords/RefundDepositRecords'),
    entry('退单明细', 33, FileUndo, '/pages/RefundRecord/RefundRecord'),
    entry('旧资金流水', 149, CashSync, '/pages/CapitalFlow/CapitalFlow', inTesting),
    entry('资金流水', 149, CashSync, '/pages/WebView/WebView?title=资金流水&page=capitalFlow'),
    entry('分账管理', -1, CallSplit, '/pages/SubAccountDetail/SubAccountDetail', planned),
  ]),
  ...inCategory('系统设置', [
    entry('计费规则', 12, Calculator, '/pages/BillingRule/BillingRule'),
    entry('权限分配', 41, ShieldKey, '/pages/AuthorityAdmin/AuthorityManage'),
    entry('角色管理', 37, BadgeAccount, '/pages/RoleAdmin/RoleAdmin'),
    entry('操作员管理', 42, AccountHardHat, '/pages/RoleAdmin/OperatorAdmin/OperatorAdmin'),
  ]),
  ...inCategory('云卡管理', [
    entry('发卡', 102, CreditCardPlus, '/pages/CloudCardSystem/SendCard/SendCard'),
    entry('充值', 97, CashPlus, '/pages/ArtificialTopUp/ArtificialTopUp'),
    entry('挂失', 105, CreditCardOff, '/pages/CloudCardSystem/CardOperation/CardOperation?type=挂失'),
    entry('解挂', 106, CreditCardCheck, '/pages/CloudCardSystem/CardOperation/CardOperation?type=解挂'),
    entry('退卡', 107, CreditCardRefund, '/pages/CloudCardSystem/CardOperation/CardOperation?type=退卡'),
    entry('补卡', 53, CreditCardSync, '/pages/CloudCardSystem/CardOperation/CardOperation?type=补卡'),
    entry('云卡列表', 1, CardMultiple, '/pages/CloudCardSystem/CloudCardSystem'),
    entry('绑定记录', 134, LinkVariant, '/pages/CloudCardSystem/BindUnbind/BindUnbind?indexTab=1'),
    entry('解绑记录', 134, LinkVariantOff, '/pages/CloudCardSystem/BindUnbind/BindUnbind?indexTab=2'),
    entry('发卡记录', 52, CreditCardClock, '/pages/CloudCardSystem/CardRecords/CardRecords?indexTab=0'),
    entry('挂失记录', 50, CreditCardClock, '/pages/CloudCardSystem/CardRecords/CardRecords?indexTab=2'),
    entry('解挂记录', 50, CreditCardClock, '/pages/CloudCardSystem/CardRecords/CardRecords?indexTab=3'),
    entry('补卡记录', 54, CreditCardClock, '/pages/CloudCardSystem/CardRecords/CardRecords?indexTab=1'),
    entry('退卡记录', 51, CreditCardClock, '/pages/CloudCardSystem/CardRecords/CardRecords?indexTab=4'),
    entry('解绑', 99, CreditCardMinus, '/pages/CloudCardSystem/Unbinding/Unbinding'),
    entry('管理员绑卡', 98, CreditCardLock, '/pages/CloudCardSystem/BindCard/BindCard'),
  ]),
  ...inCategory('内部管理', [
    entry('PM管理', -1, ShieldAccount, '/pages/PmAdmin/PmAdmin', forInternalUse),
    entry('功能下发', -1, CloudUpload, '/pages/FuncIssue/FuncIssue', forMaintenance),
    entry('费率设置', -1, CashMultiple, '/pages/RateSetting/RateSetting', forMaintenance),
    entry('设备网络切换', -1, AccessPointNetwork, '/pages/DeviceNetChange/DeviceNetChange', forMaintenance),
    entry('设备恢复', -1, Restore, '/pages/DeviceRestore/DeviceRestore', forMaintenance),
  ]),
  ...inCategory('财务管理', [
    entry('设备续费', 170, Sim, '/pages/FlowCardRenew/FlowCardRenew'),
    entry('充值额管理', 48, Cash100, '/pages/RechargeLimit/RechargeLimit'),
  ]),
  ...inCategory('定制功能', [entry('商户进件', -1, Storefront, '/pages/MerchantShipments/index')]),
]

/** Other words for functions, for operators who search but don't know the titles. */
export const searchWords: Table<string> = {
  用户列表: '学生 住户 余额 宿舍 换房',
  公告管理: '通知 停水',
  设备报修: '维修 修理 坏了 工单',
  订单投诉: '工单',
  设备维护: '停用',
  设备管理: '洗衣机 烘干机 饮水机 吹风机 淋浴',
  设备导入: '安装',
  设备监控: '报警 告警',
  预警提示: '报警 告警',
  设备用量: '用水',
  故障订单: '补偿',
  优惠券发放: '补偿 发券 赠送',
  赠品管理: '赠送',
  空房间: '宿舍',
  财务报表: '收入 营业额 对账 账单',
  资金流水: '收入 支出 微信 支付宝 对账 账单',
  消费总览: '消费订单 退款 退费 扣款 账单 用水',
  充值订单: '扣款',
  计费规则: '价格 单价 费率 收费 涨价',
  退款管理: '提现 退费',
  退单明细: '退款 退费',
  人工退押: '押金',
  退押记录: '押金',
  操作员管理: '管理员 员工 同事 离职',
  发卡: '开卡 办卡',
  充值: '现金 扣款',
  挂失: '丢卡',
  补卡: '换卡 丢卡',
  退卡: '押金',
  设备续费: '流量卡 数据卡 SIM卡 物联网卡 到期',
  PM管理: '网关',
}

/**
 * Functions that can't be chosen any more. They still have to work, because older versions of the app may have stored
 * them as an operator's choice.
 */
const removedFunctions = [
  entry('网关系统', 0, RouterWireless, '/pages/GatewayAdmin/GatewayAdmin', { pm: true }),
  entry('工单管理', 0, ClipboardList, '/pages/WorkOrderSystem/WorkOrderSystem'),
  entry('日营业额', 36, CalendarToday, '/pages/FinancialStatement/childCpn/CycleTurnover'),
  entry('切换其他首页', 0, HomeSwitch),
  entry('云卡系统', 1, CardMultiple, '/pages/CloudCardSystem/CloudCardSystem'),
  entry('线下充值', 97, CashPlus, '/pages/ArtificialTopUp/ArtificialTopUp'),
  entry('提现管理', 6, CashRefund, '/pages/DepositAdmin/DepositAdmin'),
]

/**
 * Built once, when the module loads, so it has to come after both lists, and later changes to the
 * arrays wouldn't reach it. If a title occurs twice, the last entry wins. As the removed functions
 * come second, one that reused the title of a current function would replace it in lookups, while
 * the tab would still show the current one.
 */
const byTitle = new Map([...gridFunctions, ...removedFunctions].map(each => [each.title, each]))

/**
 * Needs the exact title: '退款管理' is found, '退款' gives undefined, and `searchWords` isn't consulted.
 * It also finds removed functions: '提现管理' returns an entry with permission 6 and no category.
 * Permissions, `jurisdiction` and `pm` aren't checked here, so that is up to the caller. For
 * current functions, the result is the same object as in `gridFunctions`, so changing it would
 * change the list too.
 */
export const findFunction = (title: string) => byTitle.get(title)

/** Returns the fields to store when an operator chooses a function. */
export const toShortcut = ({
  title,
  category,
  permissions,
  jurisdiction,
  development,
}: FunctionEntry): FunctionEntry => ({ title, category, permissions, jurisdiction, development })
