// Every page that can be opened, by the path of its file, and where it differs from the others.
import type { Route } from './platform/pages'
import Home from './views/Home/Home.vue'
import Login from './views/Login/Login.vue'

const placeholder = () => import('./pages/CommonEmpty/CommonEmpty.vue')
/** Opened without a chart, it goes back at once. */
const fullScreen = () => import('./pages/StatisticalAnalysis/FullScreen/FullScreen.vue')

const page = (load: Route['page'], marks: Omit<Route, 'page' | 'soon'> = {}): Route => ({
  page: load,
  ...marks,
})
const soon = (title: string, marks: Omit<Route, 'page' | 'soon'> = {}): Route => ({
  page: placeholder,
  soon: title,
  ...marks,
})

export const routes: Record<string, Route> = {
  // The tabs
  'views/Home/Home': page(async () => ({ default: Home }), { tab: true }),
  'views/FuncAlity/FuncAlity': page(() => import('./views/FuncAlity/FuncAlity.vue'), {
    tab: true,
    light: true,
  }),
  'views/Zoology/Zoology': page(() => import('./views/Zoology/Zoology.vue'), { tab: true }),
  'views/Setting/Setting': page(() => import('./views/Setting/Setting.vue'), { tab: true }),

  // Sign-in
  'views/Login/Login': page(async () => ({ default: Login }), { light: true }),
  'views/Login/CutProject/CutProject': page(() => import('./views/Login/CutProject/CutProject.vue')),
  'views/Login/childCpn/UserAgreement': page(() => import('./views/Login/childCpn/UserAgreement.vue')),

  // App-wide pages
  'views/Home/ScanConfirm/ScanConfirm': page(() => import('./views/Home/ScanConfirm/ScanConfirm.vue'), {
    light: true,
  }),
  'pages/ScanCodeModel/ScanCodeModel': page(() => import('./pages/ScanCodeModel/ScanCodeModel.vue'), {
    light: true,
  }),
  'pages/WebView/WebView': page(() => import('./pages/WebView/WebView.vue'), { light: true }),
  'pages/ProjectQRCode/ProjectQRCode': page(() => import('./pages/ProjectQRCode/ProjectQRCode.vue')),
  'pages/AccountValidate/AccountValidate': soon('账号验证'),
  'pages/CommonEmpty/CommonEmpty': page(placeholder),

  // The operator's own pages
  'views/Setting/childCpn/AboutUs': page(() => import('./views/Setting/childCpn/AboutUs.vue')),
  'views/Setting/childCpn/Personal': page(() => import('./views/Setting/childCpn/Personal.vue')),
  'views/Setting/childCpn/Feedback': soon('意见反馈'),
  'views/Setting/childCpn/UpdateRecords': soon('更新记录'),

  // Functions
  'views/FuncAlity/allFuncAlity': soon('全部功能'),
  'pages/EditFunc/EditFunc': soon('功能编辑'),
  'pages/EditFunc/CommonFuncEdit': page(() => import('./pages/EditFunc/CommonFuncEdit.vue'), { light: true }),
  'pages/FuncAdmin/FuncAdmin': page(() => import('./pages/FuncAdmin/FuncAdmin.vue')),
  'pages/PmAdmin/PmAdmin': page(() => import('./pages/PmAdmin/PmAdmin.vue')),

  // Devices
  'pages/DeviceAdmin/DeviceAdmin': page(() => import('./pages/DeviceAdmin/DeviceAdmin.vue')),
  'pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail': page(
    () => import('./pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail.vue'),
    { light: true, noSwipe: true, chain: 'jump' },
  ),
  'pages/DeviceAdmin/DeviceInfoEdit/DeviceInfoEdit': page(
    () => import('./pages/DeviceAdmin/DeviceInfoEdit/DeviceInfoEdit.vue'),
  ),
  'pages/DeviceAdmin/DeviceGroup/DeviceGroup': page(
    () => import('./pages/DeviceAdmin/DeviceGroup/DeviceGroup.vue'),
  ),
  'pages/DeviceAdmin/DeviceGroup/DefaultGroup': soon('设备分组'),
  'pages/DeviceAdmin/EquipmentComplaint/EquipmentComplaint': page(
    () => import('./pages/DeviceAdmin/EquipmentComplaint/EquipmentComplaint.vue'),
  ),
  'pages/DeviceAdmin/DeviceDosage/DeviceDosage': page(
    () => import('./pages/DeviceAdmin/DeviceDosage/DeviceDosage.vue'),
    { light: true },
  ),
  'pages/DeviceAdmin/DeviceDosageDetail/DeviceDosageDetail': page(
    () => import('./pages/DeviceAdmin/DeviceDosageDetail/DeviceDosageDetail.vue'),
    { light: true },
  ),
  'pages/DeviceManage/DeviceManage': page(() => import('./pages/DeviceManage/DeviceManage.vue')),
  'pages/DeviceManage/DeviceList/DeviceList': page(
    () => import('./pages/DeviceManage/DeviceList/DeviceList.vue'),
  ),
  'pages/DeviceManage/BusinessAnalysis/BusinessAnalysis': soon('经营分析'),
  'pages/ImportDevice/ImportDevice': page(() => import('./pages/ImportDevice/ImportDevice.vue')),
  'pages/IssueQCode/IssueQCode': page(() => import('./pages/IssueQCode/IssueQCode.vue')),
  'pages/DeviceNetChange/DeviceNetChange': page(() => import('./pages/DeviceNetChange/DeviceNetChange.vue')),
  'pages/DeviceRestore/DeviceRestore': page(() => import('./pages/DeviceRestore/DeviceRestore.vue')),
  'pages/DeviceHouse/DeviceHouse': page(() => import('./pages/DeviceHouse/DeviceHouse.vue')),
  'pages/DeviceHouse/childCpn/help': page(() => import('./pages/DeviceHouse/childCpn/help.vue')),
  'pages/FaultAnalyze/FaultAnalyze': page(() => import('./pages/FaultAnalyze/FaultAnalyze.vue'), {
    light: true,
  }),
  'pages/EmptyRoom/EmptyRoom': page(() => import('./pages/EmptyRoom/EmptyRoom.vue')),

  // Residents
  'pages/UserAdmin/UserAdmin': page(() => import('./pages/UserAdmin/UserAdmin.vue')),
  'pages/UserAdmin/UserDetail/UserDetail': page(() => import('./pages/UserAdmin/UserDetail/UserDetail.vue'), {
    light: true,
    noSwipe: true,
    chain: 'jump',
  }),
  'pages/UserAdmin/AddUser/AddUser': page(() => import('./pages/UserAdmin/AddUser/AddUser.vue'), {
    light: true,
  }),
  'pages/UserAdmin/EditUserInfo/EditUserInfo': page(
    () => import('./pages/UserAdmin/EditUserInfo/EditUserInfo.vue'),
  ),
  'pages/UserAdmin/FaceCollect/FaceCollect': page(
    () => import('./pages/UserAdmin/FaceCollect/FaceCollect.vue'),
    { light: true },
  ),
  'pages/UserAdmin/UserEditRecord/UserEditRecord': page(
    () => import('./pages/UserAdmin/UserEditRecord/UserEditRecord.vue'),
  ),
  'pages/UserAdmin/UserEditRecordDetail/UserEditRecordDetail': page(
    () => import('./pages/UserAdmin/UserEditRecordDetail/UserEditRecordDetail.vue'),
  ),
  'pages/UserGrouping/UserGrouping': page(() => import('./pages/UserGrouping/UserGrouping.vue')),

  // Roles, operators and payee accounts
  'pages/RoleAdmin/RoleAdmin': page(() => import('./pages/RoleAdmin/RoleAdmin.vue')),
  'pages/RoleAdmin/RoleAdminAll/RoleAdminAll': page(
    () => import('./pages/RoleAdmin/RoleAdminAll/RoleAdminAll.vue'),
  ),
  'pages/RoleAdmin/RoleDetail/RoleDetail': page(() => import('./pages/RoleAdmin/RoleDetail/RoleDetail.vue')),
  'pages/RoleAdmin/RoleEditAccount/RoleEditAccount': page(
    () => import('./pages/RoleAdmin/RoleEditAccount/RoleEditAccount.vue'),
  ),
  'pages/RoleAdmin/OperatorAdmin/OperatorAdmin': page(
    () => import('./pages/RoleAdmin/OperatorAdmin/OperatorAdmin.vue'),
  ),
  'pages/RoleAdmin/OperatorAdminDetail/OperatorAdminDetail': page(
    () => import('./pages/RoleAdmin/OperatorAdminDetail/OperatorAdminDetail.vue'),
  ),
  'pages/AuthorityAdmin/AuthorityAdmin': page(() => import('./pages/AuthorityAdmin/AuthorityAdmin.vue')),
  'pages/AuthorityAdmin/AuthorityManage': page(() => import('./pages/AuthorityAdmin/AuthorityManage.vue')),
  'pages/AccountInfo/AccountInfo': page(() => import('./pages/AccountInfo/AccountInfo.vue')),
  'pages/AccountInfo/AccountDetail/AccountDetail': page(
    () => import('./pages/AccountInfo/AccountDetail/AccountDetail.vue'),
  ),
  'pages/AccountInfo/AccountAdd/AccountAdd': page(
    () => import('./pages/AccountInfo/AccountAdd/AccountAdd.vue'),
  ),

  // Cloud cards
  'pages/CloudCardSystem/CloudCardSystem': soon('云卡列表', { light: true }),
  'pages/CloudCardSystem/CardDetail/CardDetail': soon('卡片详情', { light: true }),
  'pages/CloudCardSystem/CardOperation/CardOperation': soon('卡片操作', { light: true }),
  'pages/CloudCardSystem/CardRecords/CardRecords': soon('卡片记录'),
  'pages/CloudCardSystem/SendCard/SendCard': soon('发卡'),
  'pages/CloudCardSystem/SendCard/ScanSendCard': soon('扫码', { noSwipe: true }),
  'pages/CloudCardSystem/BindCard/BindCard': soon('绑卡', { light: true }),
  'pages/CloudCardSystem/Unbinding/Unbinding': soon('解绑', { light: true }),
  'pages/CloudCardSystem/BindUnbind/BindUnbind': soon('绑定记录'),
  'pages/CloudCardSystem/TiedCardRecord/TiedCardRecord': soon('绑卡记录'),

  // Top-ups
  'pages/TopUp/TopUp': soon('充值统计', { light: true }),
  'pages/TopUp/TopUpOrder/TopUpOrder': soon('订单列表'),
  'pages/TopUp/TopupOrderItem/TopupOrderItem': soon('订单详情', { light: true }),
  'pages/ArtificialTopUp/ArtificialTopUp': soon('充值', { light: true }),
  'pages/ArtificialTopUp/ArtificialTopRecord/ArtificialTopRecord': soon('充值记录'),
  'pages/ArtificialTopUp/ArtificialTopUpDetail/ArtificialTopUpDetail': soon('充值详情', { light: true }),
  'pages/RechargeLimit/RechargeLimit': soon('充值额管理'),

  // Withdrawals and deposits
  'pages/DepositAdmin/DepositAdmin': soon('提现管理', { light: true }),
  'pages/DepositAdmin/DepositApplyList/DepositApplyList': soon('申请列表'),
  'pages/DepositAdmin/DepositDetail/DepositDetail': soon('提现详情', { light: true }),
  'pages/DepositAdmin/DepositWhiteList/DepositWhiteList': soon('提现白名单'),
  'pages/DepositAdmin/DepositWhiteDetail/DepositWhiteDetail': soon('白名单详情'),
  'pages/ArtificialReturnDeposit/ArtificialReturnDeposit': soon('人工退押'),
  'pages/RefundDepositRecords/RefundDepositRecords': soon('退押记录'),
  'pages/RefundDepositRecords/DepositManagement/DepositManagement': soon('押金管理'),

  // Consumption orders
  'pages/ConsumPandect/ConsumPandect': soon('消费总览'),
  'pages/ConsumPandect/ConsumPandectDetail/ConsumPandectDetail': soon('订单详情', {
    light: true,
    noSwipe: true,
    chain: 'jump',
  }),
  'pages/ConsumPandect/ConsumRecord/ConsumRecord': soon('近七天消费记录', { noSwipe: true, chain: 'jump' }),
  'pages/ConsumeUnusualOrder/ConsumeUnusualOrder': soon('烘洗故障订单'),
  'pages/ConsumeUnusualOrder/UnusualOrderDetail/UnusualOrderDetail': soon('订单详情', { chain: 'jump' }),
  'pages/RefundRecord/RefundRecord': soon('退单明细'),

  // Finance
  'pages/FinancialStatement/FinancialStatement': soon('财务报表', { light: true }),
  'pages/FinancialStatement/FinancialStatementDetail/FinancialStatementDetail': soon('报表详情', {
    light: true,
    noSwipe: true,
  }),
  'pages/FinancialStatement/childCpn/CycleTurnover': soon('周期营业额统计', { light: true }),
  'pages/SubAccountDetail/SubAccountDetail': soon('分账管理', { light: true }),
  'pages/CapitalFlow/CapitalFlow': soon('资金流水', { light: true }),
  'pages/CapitalFlow/CapitalFlow2': soon('资金流水', { light: true }),
  'pages/CapitalFlow/CapitalFlowDetails/CapitalFlowDetails': page(
    () => import('./pages/CapitalFlow/CapitalFlowDetails/CapitalFlowDetails.vue'),
    { light: true },
  ),
  'pages/CapitalFlow/CapitalOverview': soon('账户流水总览', { light: true }),
  'pages/TallyBook/TallyBook': soon('记账本', { light: true }),
  'pages/TallyBook/TallyBookDetail/TallyBookDetail': soon('详情', { light: true }),
  'pages/TallyBook/TallyBookEdit/TallyBookEdit': soon('编辑详情'),
  'pages/TallyBook/TallyBookAdd/TallyBookAdd': soon('添加记账'),

  // Charge rules and service times
  'pages/BillingRule/BillingRule': soon('计费规则', { light: true }),
  'pages/BillingRule/OperateBillingRule/OperateBillingRule': soon('计费规则详情'),
  'pages/BillingRule/childCpn/AddGroup': soon('设备分组规则'),
  'pages/WaterSystem/WaterSystem': soon('时间段供水'),
  'pages/WaterSystem/HandleWaterTime/HandleWaterTime': soon('设置时间段'),
  'pages/ServiceManage/ServiceManage': soon('服务管理'),
  'pages/BookingManagement/BookingManagement': soon('预约管理'),
  'pages/BookingManagement/AddBooking/AddBooking': soon('预约设置'),
  'pages/BookingManagement/AddBooking/EditBooking': soon('预约设置'),
  'pages/BookingManagement/RecordDefault/RecordDefault': soon('失约记录'),
  'pages/NoShowRecord/NoShowRecord': soon('失约记录'),
  'pages/NoShowRecord/NoShowRecordDetail/NoShowRecordDetail': soon('失约详情'),

  // Device tests and maintenance
  'pages/DeviceTest/DeviceTest': soon('设备测试', { light: true, noSwipe: true }),
  'pages/DeviceTest/DeviceTestRecord/DeviceTestRecord': soon('测试记录'),
  'pages/DeviceTest/DeviceViewReport/DeviceViewReport': soon('测试报告'),
  'pages/DeviceTest/DeviceCalibration/DeviceCalibration': soon('计量校准'),
  'pages/TestSystem/TestSystem': soon('测试记录'),
  'pages/TestSystem/TestSystemResult/TestSystemResult': soon('测试结果'),
  'pages/TestSystem/TestSystemStatement/TestSystemStatement': soon('设备报表'),
  'pages/DeviceMaintain/DeviceMaintain': soon('设备维护'),
  'pages/DeviceMaintain/DeviceMaintainDetail/DeviceMaintainDetail': soon('设备详情', { light: true }),
  'pages/DeviceMaintain/MaintainRecord/MaintainRecord': soon('维护记录'),
  'pages/DeviceMaintain/MaintainRecordDetail/MaintainRecordDetail': soon('维护详情'),
  'pages/DamageCenter/DamageCenter': soon('损坏中心'),

  // Device rates
  'pages/FuncIssue/FuncIssue': soon('功能下发', { light: true }),
  'pages/FuncIssue/funcIssueRateAdd/funcIssueRateAdd': soon('添加费率', { light: true }),
  'pages/FuncIssue/funcIssueRateEdit/funcIssueRateEdit': soon('编辑费率'),
  'pages/FuncIssue/FuncIssueRateDetail/FuncIssueRateDetail': soon('费率详情', { light: true }),
  'pages/RateSetting/RateSetting': soon('费率设置'),

  // Alarms
  'pages/AlarmSystem/AlarmSystem': soon('预警提示'),
  'pages/AlarmSystem/WarningDetail/WarningDetail': soon('预警详情'),
  'pages/AlarmSystem/TransferRecord/TransferRecord': soon('转移记录'),
  'pages/DeviceMonitoring/DeviceMonitoring': soon('设备实时监控'),
  'pages/DeviceMonitoring/chilCpn/AlarmDetails': soon('报警详情'),
  'pages/DeviceMonitoring/chilCpn/AlarmRecrods': soon('历史告警记录'),

  // Work orders and customer service
  'pages/RepairComplaint/RepairComplaint': soon('设备报修'),
  'pages/WorkOrderSystem/WorkOrderSystem': soon('全部报修', { noSwipe: true, chain: 'restart' }),
  'pages/WorkOrderSystem/WorkOrderDetail/WorkOrderDetail': soon('工单详情', { noSwipe: true, chain: 'step' }),
  'pages/WorkOrderSystem/HandleWorkOrder/HandleWorkOrder': soon('处理工单'),
  'pages/CustomerService/CustomerService': soon('客服管理'),

  // Hot-water units
  'pages/UnitMonitoring/UnitMonitoring': soon('热水机组监控', { light: true }),
  'pages/UnitMonitoring/UnitMonitoringDetail/UnitMonitoringDetail': soon('机组详情', { light: true }),
  'pages/UnitMonitoring/UnitMonitoringBoard/UnitMonitoringBoard': soon('热水机组监控', { light: true }),
  'pages/UnitMonitoring/UnitWarnSetting/UnitWarnSetting': soon('预警参数设置', { light: true }),
  'pages/UnitMonitoring/HostSettings/HostSettings': soon('主机设置', { light: true }),
  'pages/UnitMonitoring/childCpn/energy_consume': soon('能耗统计', { light: true }),

  // Gateways
  'pages/GatewayAdmin/GatewayAdmin': soon('网关管理'),
  'pages/GatewayAdmin/GatewayStatement/GatewayStatement': soon('网关报表'),
  'pages/GatewayAdmin/DeviceGateway/DeviceGateway': soon('设备网关'),
  'pages/GatewayInfo/GatewayInfo': soon('网关信息'),

  // Statistics
  'pages/StatisticalAnalysis/StatisticalAnalysis': soon('数据分析', { light: true }),
  'pages/StatisticalAnalysis/FullScreen/FullScreen': page(fullScreen),
  'pages/StatisticalAnalysis/FullScreen/FullScreen1': page(fullScreen),
  'pages/StatisticalAnalysis/FullScreen/FullScreenChart': page(fullScreen),
  'pages/StatisticalAnalysis/index/index': page(fullScreen),

  // Coupons and gifts
  'pages/CouponPandect/CouponPandect': soon('优惠劵总览', { light: true }),
  'pages/CouponPandect/CouponDetail/CouponDetail': soon('优惠券详情', { light: true }),
  'pages/CouponPandect/AddCoupon/AddCoupon': soon('新增优惠券'),
  'pages/CouponPandect/EditCoupon/EditCoupon': soon('编辑优惠券'),
  'pages/CouponPandect/CouponGrant/CouponGrant': soon('优惠券发放'),
  'pages/CouponPandect/IssuanceCoupons/IssuanceCoupons': soon('优惠劵列表', { light: true }),
  'pages/CouponPandect/CouponAdmin/CouponAdmin': soon('用户优惠券', { light: true }),
  'pages/CouponPandect/CouponDetailUser/CouponDetailUser': soon('优惠券详情', { light: true }),
  'pages/CouponPandect/UseRecord/UseRecord': soon('使用记录'),
  'pages/CouponPandect/ComplimentAdmin/ComplimentAdmin': soon('赠品管理'),

  // Rebates
  'pages/RebateSystem/RebateSystem': soon('返利系统', { light: true }),
  'pages/RebateSystem/RebateRecord/RebateRecord': soon('消费返利记录'),
  'pages/RebateSystem/RebateConsumeDetail/RebateConsumeDetail': soon('消费返利详情', { light: true }),
  'pages/RebateSystem/RebateRechargeDetail/RebateRechargeDetail': soon('充值返利详情', { light: true }),
  'pages/RebateSystem/RebateConsumeRule/RebateConsumeRule': soon('添加消费返利规则'),
  'pages/RebateSystem/RebateRechargeRule/RebateRechargeRule': soon('添加充值返利规则'),

  // Notices and banners
  'pages/NoticeAdmin/NoticeAdmin': soon('公告管理'),
  'pages/NoticeAdmin/AddNotice/AddNotice': soon('新增公告'),
  'pages/NoticeAdmin/NoticeDetail/NoticeDetail': soon('公告详情'),
  'pages/RotationManagement/RotationManagement': soon('轮播图列表'),
  'pages/RotationManagement/RotationManagementDetail/RotationManagementDetail': soon('轮播图详情'),
  'pages/RotationManagement/AddNotice/AddNotice': soon('新增轮播图'),
  'pages/RotationManagement/AddNotice/UpdataNotice': soon('编辑轮播图'),
  'pages/RotationManagement/AddNotice/UpdataNotice1': soon('编辑轮播图'),
  'pages/RotationManagement/AddNotice/Preview': soon('预览'),

  // Payment-service onboarding
  'pages/PaymentServer/EntryDescription': soon('入驻前准备资料'),
  'pages/PaymentServer/InviteCode': soon('邀请码'),
  'pages/PaymentServer/EntryList': soon('进件管理'),
  'pages/PaymentServer/MerchantEntry': soon('运营商入驻'),
  'pages/PaymentServer/ProjectList': soon('项目列表'),
  'pages/PaymentServer/ProjectEntry': soon('项目入驻'),
  'pages/PaymentServer/AccountList': soon('账户数量'),
  'pages/MerchantShipments/index': soon('请选择商户进件类型'),
  'pages/MerchantShipments/FillInInformation': soon('商户基本信息'),
  'pages/MerchantShipments/History': soon('草稿箱'),

  // Renewal of the devices' data cards
  'pages/FlowCardRenew/FlowCardRenew': soon('续费清单'),
  'pages/FlowCardRenew/CardsDetail/CardsDetail': soon('订单详情'),
  'pages/FlowCardRenew/RenewDetail/RenewDetail': soon('支付详情'),
  'pages/FlowCardRenew/RenewDetail/MachineDetail': soon('设备详情'),
  'pages/FlowCardRenew/RenewSuccess/RenewSuccess': soon('支付成功'),
  'pages/FlowCardRenew/AbandonOrRenewed/AbandonOrRenewed': soon('已续费设备'),
  'pages/FlowCardRenew/OrderRenewRecord/OrderRenewRecord': soon('设备续费记录'),
  'pages/FlowCardRenew/OrderRenewRecord/RenewRecord': soon('续费记录详情'),
}
