// All pages by the path of their file, each with its options (see `Route`).
import type { Component } from 'vue'
import { readJson, type Route } from './platform/address'
import { EnumPermissionNames as may } from './utils/permissions'
import Home from './views/Home/Home.vue'
import Login from './views/Login/Login.vue'

/**
 * Loads the empty page that stands in for a page without a file of its own. `soon` and `oldLink`
 * both build on it, and the two differ in how the title gets there: as the route's `soon` field,
 * or as a query made by `convertQuery`. Two entries of the table use it directly, CommonEmpty and
 * DepositManagement, and for these the table sets no title. As with the loaders below, this is a
 * function, so building the table doesn't import the page yet; that happens when the loader is
 * called.
 */
const placeholder = () => import('./pages/CommonEmpty/CommonEmpty.vue')
/**
 * Two addresses share this loader, WorkOrderDetail and HandleWorkOrder, so both show the same
 * component and a change to its file affects both. What sets them apart are their options: the
 * detail page has `noSwipe` and `chain: 'step'`, while the other asks for a record. A repeated
 * import() of one file gives the same module again, so the second address costs no further copy of
 * the code.
 */
const workOrder = () => import('./pages/WorkOrderSystem/WorkOrderDetail/WorkOrderDetail.vue')
/**
 * One form serves two addresses: AddNotice, which needs 公告添加, and UpdataNotice1, which needs 公告编辑.
 * The permission hangs on the address here, not on the query, so a link has to use the address
 * that fits its purpose. The address UpdataNotice, without the 1, doesn't come here but opens the
 * empty page. The form under NoticeAdmin has the same file name, AddNotice.vue, but is another
 * component, so take care which of the two you edit.
 */
const bannerForm = () => import('./pages/RotationManagement/AddNotice/AddNotice.vue')
/**
 * Three addresses lead to this component: FullScreen, FullScreen1 and index/index, the last of
 * which has no file of that name behind it in this table. Each of them sets `needsRecord`, as the
 * component is the same and so needs the same input. Keep these entries alike when you change one.
 * FullScreenChart looks like a fourth but loads its own file.
 */
const fullScreen = () => import('./pages/StatisticalAnalysis/FullScreen/FullScreen.vue')

/**
 * What an entry may set besides its loader. `page` and `soon` are left out because the two helpers
 * below take them as arguments of their own. Both helpers spread the options last, so a `page`
 * among them would silently replace the loader; with this type, the compiler refuses it in an
 * entry. `C` is handed on to `Route`, so that the options are checked against the same component
 * as the loader.
 */
type Options<C extends Component = Component> = Omit<Route<C>, 'page' | 'soon'>
/**
 * Builds an entry from a loader and its options. `C` is inferred from what the loader resolves to,
 * so each entry keeps the type of its own component, and nobody has to write it down. The loader
 * is stored, not called. It must resolve to an object with the component as `default`, as import()
 * does for a .vue file; Home and Login are already imported above, so their entries wrap them in
 * that shape by hand. Without options nothing is added: `page(placeholder)` gives just `{ page:
 * placeholder }`, and its `needs` is undefined.
 */
const page = <C extends Component>(load: Route<C>['page'], options: Options<C> = {}): Route<C> => ({
  page: load,
  ...options,
})
/**
 * Builds an entry that shows the empty page under a title. For example, `soon('账号验证')` gives `{
 * page: placeholder, soon: '账号验证' }`. The title is part of the route itself, so whoever reads the
 * table can tell such an entry from a real page by its `soon` field. That isn't so with `oldLink`,
 * whose entries look like ordinary pages with a `convertQuery`. To put a real page in its place,
 * keep the key and swap the call for `page` with a loader, so that links to the address go on
 * working.
 */
const soon = (title: string, options: Options = {}): Route => ({ page: placeholder, soon: title, ...options })
/** For pages that were removed. Old links still open an empty page with this title. */
const oldLink = (title: string) => page(placeholder, { convertQuery: () => ({ title }) })

/** Pages that serve several purposes need a different permission for each. */
const cardOperations: { [type: string]: number | undefined } = {
  挂失: may.云卡挂失,
  解挂: may.云卡解挂,
  退卡: may.云卡退卡,
  补卡: may.云卡补卡,
}
/**
 * The permission for each tab of the card records, found by position: 0 needs 发卡记录, 1 needs 补卡记录,
 * 2 and 3 both need 挂失记录, and 4 needs 退卡记录. The repeated entry is no slip to tidy up. Without it,
 * 退卡记录 would move to 3, and tab 4 would find nothing. So keep this list in the order of the
 * `indexTab` values that links use, and give a new tab its entry at its own index.
 */
const cardRecords = [may.发卡记录, may.补卡记录, may.挂失记录, may.挂失记录, may.退卡记录]
/**
 * The permission for each page that WebView can be asked to show, by the `page` field of its
 * query. The keys have no slash in front, because the lookup in the WebView entry removes it
 * first; a key written with one would never be found. Upper and lower case count. The type admits
 * undefined because a name that isn't listed gives just that, and then the table asks for no
 * permission. A new page that needs one must therefore be added here.
 */
const dashboards: { [page: string]: number | undefined } = {
  capitalFlow: may.查询资金流水,
  incomeExpenditureDetails: may.查询资金流水,
  dataAnalysisTemperature: may.数据分析,
  dataAnalysisWater: may.数据分析,
  warningPrompt: may.系统报警查询,
  buildingWarningPrompt: may.系统报警查询,
  floorWarningPrompt: may.系统报警查询,
  deviceWarningDetail: may.系统报警查询,
  deviceDetail: may.设备查询,
  deviceRunLog: may.设备查询,
}

/**
 * A key is the page's address without its first slash: the test looks up `path.slice(1)`. It is
 * usually the path of the file too, but placeholders and shared loaders show that it needn't be.
 * Renaming a key breaks links to it, so spellings such as `chilCpn` must stay as they are. `needs`
 * comes as a number from `may`, a string such as 'is_pm', a list, `oneOf` where one of several is
 * enough, or a function of the query that picks one. The table has no type annotation on purpose
 * of its use below: a `Record<string, Route>` would lose the exact keys and components.
 */
export const routes = {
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
  'views/Login/CutProject/CutProject': page(() => import('./views/Login/CutProject/CutProject.vue'), {
    internalFields: ['autoBack', 'deviceId'],
  }),
  'views/Login/childCpn/UserAgreement': page(() => import('./views/Login/childCpn/UserAgreement.vue')),

  // App-wide pages
  'views/Home/ScanConfirm/ScanConfirm': page(() => import('./views/Home/ScanConfirm/ScanConfirm.vue'), {
    light: true,
    needsRecord: true,
  }),
  'pages/ScanCodeModel/ScanCodeModel': page(() => import('./pages/ScanCodeModel/ScanCodeModel.vue'), {
    light: true,
  }),
  'pages/WebView/WebView': page(() => import('./pages/WebView/WebView.vue'), {
    light: true,
    // One address shows many pages, so the permission is looked up for the page that the query
    // names. A single slash at the front is dropped: both '/deviceDetail' and 'deviceDetail' find
    // 设备查询. The default '' is there because `replace` would throw on undefined when a link has no
    // `page`. An empty name isn't in `dashboards`, so the result is undefined, which the test
    // reads as 0: everybody can open it.
    needs: ({ page = '' }) => dashboards[page.replace(/^\//, '')],
  }),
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
  'pages/FuncAdmin/FuncAdmin': page(() => import('./pages/FuncAdmin/FuncAdmin.vue'), {
    needs: may.APP功能管理,
  }),
  'pages/PmAdmin/PmAdmin': page(() => import('./pages/PmAdmin/PmAdmin.vue')),

  // Devices
  'pages/DeviceAdmin/DeviceAdmin': page(() => import('./pages/DeviceAdmin/DeviceAdmin.vue'), {
    needs: may.设备查询,
  }),
  'pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail': page(
    () => import('./pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail.vue'),
    {
      light: true,
      noSwipe: true,
      chain: 'jump',
      // Links to this page pack their values as JSON into the single field `data`, and this
      // unpacks them, so that the page itself needn't know about the packing. The result comes
      // from `data` alone: a field that stands beside it in the link isn't carried over here, so a
      // new value belongs inside the JSON. ConsumRecord uses the same field name, whereas
      // DeviceInfoEdit reads `device_info` and TopUpOrder reads `timeRange`. The names are part of
      // the links, so change them on both sides or not at all.
      convertQuery: ({ data }) => readJson(data),
      needs: may.设备查询,
    },
  ),
  'pages/DeviceAdmin/DeviceInfoEdit/DeviceInfoEdit': page(
    () => import('./pages/DeviceAdmin/DeviceInfoEdit/DeviceInfoEdit.vue'),
    { convertQuery: ({ device_info }) => readJson(device_info), needs: may.设备编辑 },
  ),
  'pages/DeviceAdmin/DeviceGroup/DeviceGroup': page(
    () => import('./pages/DeviceAdmin/DeviceGroup/DeviceGroup.vue'),
    { needs: may.设备分组查询 },
  ),
  'pages/DeviceAdmin/DeviceGroup/DefaultGroup': soon('设备分组'),
  'pages/DeviceAdmin/EquipmentComplaint/EquipmentComplaint': page(
    () => import('./pages/DeviceAdmin/EquipmentComplaint/EquipmentComplaint.vue'),
  ),
  'pages/DeviceAdmin/DeviceDosage/DeviceDosage': page(
    () => import('./pages/DeviceAdmin/DeviceDosage/DeviceDosage.vue'),
    { light: true, needs: may.设备用量查询 },
  ),
  'pages/DeviceAdmin/DeviceDosageDetail/DeviceDosageDetail': page(
    () => import('./pages/DeviceAdmin/DeviceDosageDetail/DeviceDosageDetail.vue'),
    { light: true, needsRecord: true },
  ),
  'pages/DeviceManage/DeviceManage': page(() => import('./pages/DeviceManage/DeviceManage.vue'), {
    needs: may.设备查询,
  }),
  'pages/DeviceManage/DeviceList/DeviceList': page(
    () => import('./pages/DeviceManage/DeviceList/DeviceList.vue'),
    { needs: may.设备查询 },
  ),
  'pages/DeviceManage/BusinessAnalysis/BusinessAnalysis': soon('经营分析'),
  'pages/ImportDevice/ImportDevice': page(() => import('./pages/ImportDevice/ImportDevice.vue'), {
    needs: may.设备导入,
  }),
  'pages/IssueQCode/IssueQCode': page(() => import('./pages/IssueQCode/IssueQCode.vue'), { needs: 'is_pm' }),
  'pages/DeviceNetChange/DeviceNetChange': page(() => import('./pages/DeviceNetChange/DeviceNetChange.vue'), {
    needs: 'maintenance',
  }),
  'pages/DeviceRestore/DeviceRestore': page(() => import('./pages/DeviceRestore/DeviceRestore.vue')),
  'pages/DeviceHouse/DeviceHouse': page(() => import('./pages/DeviceHouse/DeviceHouse.vue'), {
    needs: may.系统报警查询,
  }),
  'pages/DeviceHouse/childCpn/help': page(() => import('./pages/DeviceHouse/childCpn/help.vue')),
  'pages/FaultAnalyze/FaultAnalyze': page(() => import('./pages/FaultAnalyze/FaultAnalyze.vue'), {
    light: true,
  }),
  'pages/EmptyRoom/EmptyRoom': page(() => import('./pages/EmptyRoom/EmptyRoom.vue'), { needs: may.楼栋查询 }),

  // Residents
  'pages/UserAdmin/UserAdmin': page(() => import('./pages/UserAdmin/UserAdmin.vue'), {
    needs: may.用户信息查询,
  }),
  'pages/UserAdmin/UserDetail/UserDetail': page(() => import('./pages/UserAdmin/UserDetail/UserDetail.vue'), {
    light: true,
    noSwipe: true,
    chain: 'jump',
    needs: may.用户信息查询,
  }),
  'pages/UserAdmin/AddUser/AddUser': page(() => import('./pages/UserAdmin/AddUser/AddUser.vue'), {
    light: true,
  }),
  'pages/UserAdmin/EditUserInfo/EditUserInfo': page(
    () => import('./pages/UserAdmin/EditUserInfo/EditUserInfo.vue'),
    { needs: may.用户状态修改 },
  ),
  'pages/UserAdmin/FaceCollect/FaceCollect': page(
    () => import('./pages/UserAdmin/FaceCollect/FaceCollect.vue'),
    { light: true, needs: may.用户信息查询 },
  ),
  'pages/UserAdmin/UserEditRecord/UserEditRecord': page(
    () => import('./pages/UserAdmin/UserEditRecord/UserEditRecord.vue'),
    { needs: may.用户信息查询 },
  ),
  'pages/UserAdmin/UserEditRecordDetail/UserEditRecordDetail': page(
    () => import('./pages/UserAdmin/UserEditRecordDetail/UserEditRecordDetail.vue'),
    { needs: may.用户信息查询 },
  ),
  'pages/UserGrouping/UserGrouping': page(() => import('./pages/UserGrouping/UserGrouping.vue'), {
    needs: may.用户分组查询,
  }),

  // Roles, operators and payee accounts
  'pages/RoleAdmin/RoleAdmin': page(() => import('./pages/RoleAdmin/RoleAdmin.vue'), { needs: may.角色查询 }),
  'pages/RoleAdmin/RoleAdminAll/RoleAdminAll': page(
    () => import('./pages/RoleAdmin/RoleAdminAll/RoleAdminAll.vue'),
  ),
  'pages/RoleAdmin/RoleDetail/RoleDetail': page(() => import('./pages/RoleAdmin/RoleDetail/RoleDetail.vue')),
  'pages/RoleAdmin/RoleEditAccount/RoleEditAccount': page(
    () => import('./pages/RoleAdmin/RoleEditAccount/RoleEditAccount.vue'),
  ),
  'pages/RoleAdmin/OperatorAdmin/OperatorAdmin': page(
    () => import('./pages/RoleAdmin/OperatorAdmin/OperatorAdmin.vue'),
    { needs: may.操作员查询 },
  ),
  'pages/RoleAdmin/OperatorAdminDetail/OperatorAdminDetail': page(
    () => import('./pages/RoleAdmin/OperatorAdminDetail/OperatorAdminDetail.vue'),
    { needs: may.操作员查询 },
  ),
  'pages/AuthorityAdmin/AuthorityAdmin': page(() => import('./pages/AuthorityAdmin/AuthorityAdmin.vue'), {
    needs: may.角色权限管理,
  }),
  'pages/AuthorityAdmin/AuthorityManage': page(() => import('./pages/AuthorityAdmin/AuthorityManage.vue'), {
    internalFields: ['groupid', 'phone', 'roleid'],
    needs: may.角色权限管理,
  }),
  'pages/AccountInfo/AccountInfo': page(() => import('./pages/AccountInfo/AccountInfo.vue'), {
    needs: may.账号信息查询,
  }),
  'pages/AccountInfo/AccountDetail/AccountDetail': page(
    () => import('./pages/AccountInfo/AccountDetail/AccountDetail.vue'),
    { needsRecord: true, needs: may.账号信息查询 },
  ),
  'pages/AccountInfo/AccountAdd/AccountAdd': page(
    () => import('./pages/AccountInfo/AccountAdd/AccountAdd.vue'),
  ),

  // Cloud cards
  'pages/CloudCardSystem/CloudCardSystem': page(() => import('./pages/CloudCardSystem/CloudCardSystem.vue'), {
    light: true,
    needs: may.用户信息查询,
  }),
  'pages/CloudCardSystem/CardDetail/CardDetail': page(
    () => import('./pages/CloudCardSystem/CardDetail/CardDetail.vue'),
    { light: true, needs: may.用户信息查询 },
  ),
  'pages/CloudCardSystem/CardOperation/CardOperation': page(
    () => import('./pages/CloudCardSystem/CardOperation/CardOperation.vue'),
    {
      light: true,
      // Without a `type`, the page opens as 挂失.
      needs: ({ type = '' }) => cardOperations[type] ?? may.云卡挂失,
    },
  ),
  'pages/CloudCardSystem/CardRecords/CardRecords': page(
    () => import('./pages/CloudCardSystem/CardRecords/CardRecords.vue'),
    {
      // Opening a tab directly needs the permission of that tab, not one for the whole page.
      // `indexTab` is the position in `cardRecords`: '4' becomes 4 and gives 退卡记录. A link without
      // it counts as 0, the first tab, which needs 发卡记录. An empty one does too, since Number('')
      // is 0; used as an index without the conversion, '' would find nothing. The function sees
      // the query of the address only, so it says nothing about a tab chosen later on the page.
      needs: ({ indexTab = 0 }) => cardRecords[Number(indexTab)],
    },
  ),
  'pages/CloudCardSystem/SendCard/SendCard': page(
    () => import('./pages/CloudCardSystem/SendCard/SendCard.vue'),
    { needs: may.添加用户 },
  ),
  'pages/CloudCardSystem/SendCard/ScanSendCard': page(
    () => import('./pages/CloudCardSystem/SendCard/ScanSendCard.vue'),
    { light: true, needsRecord: true, needs: may.添加用户 },
  ),
  'pages/CloudCardSystem/BindCard/BindCard': page(
    () => import('./pages/CloudCardSystem/BindCard/BindCard.vue'),
    { light: true, internalFields: ['phone'], needs: may.云卡绑定 },
  ),
  'pages/CloudCardSystem/Unbinding/Unbinding': page(
    () => import('./pages/CloudCardSystem/Unbinding/Unbinding.vue'),
    { light: true, needs: may.云卡解绑 },
  ),
  'pages/CloudCardSystem/BindUnbind/BindUnbind': page(
    () => import('./pages/CloudCardSystem/BindUnbind/BindUnbind.vue'),
    { needs: may.云卡绑定_解绑记录 },
  ),
  'pages/CloudCardSystem/TiedCardRecord/TiedCardRecord': page(
    () => import('./pages/CloudCardSystem/TiedCardRecord/TiedCardRecord.vue'),
    { needs: may.云卡绑定_解绑记录 },
  ),

  // Top-ups
  'pages/TopUp/TopUp': page(() => import('./pages/TopUp/TopUp.vue'), {
    light: true,
    needs: may.充值报表统计,
  }),
  'pages/TopUp/TopUpOrder/TopUpOrder': page(() => import('./pages/TopUp/TopUpOrder/TopUpOrder.vue'), {
    // The period comes as JSON in `timeRange`, and what it holds becomes the query of the page.
    // Other fields of the link are not taken over by this function. Note that the permission
    // differs from that of the TopUp page above: this list needs 充值订单查询, that one 充值报表统计. Holding
    // one doesn't imply the other as far as this table goes, so a link from there to here can meet
    // an operator who may open just the first.
    convertQuery: ({ timeRange }) => readJson(timeRange),
    needs: may.充值订单查询,
  }),
  'pages/TopUp/TopupOrderItem/TopupOrderItem': page(
    () => import('./pages/TopUp/TopupOrderItem/TopupOrderItem.vue'),
    { light: true, needs: may.充值订单查询 },
  ),
  'pages/ArtificialTopUp/ArtificialTopUp': page(() => import('./pages/ArtificialTopUp/ArtificialTopUp.vue'), {
    light: true,
    internalFields: ['phone', 'cloud_card_id'],
    needs: may.人工充值,
  }),
  'pages/ArtificialTopUp/ArtificialTopRecord/ArtificialTopRecord': page(
    () => import('./pages/ArtificialTopUp/ArtificialTopRecord/ArtificialTopRecord.vue'),
    { needs: may.充值订单查询 },
  ),
  'pages/ArtificialTopUp/ArtificialTopUpDetail/ArtificialTopUpDetail': page(
    () => import('./pages/ArtificialTopUp/ArtificialTopUpDetail/ArtificialTopUpDetail.vue'),
    { light: true, needs: may.充值订单查询 },
  ),
  'pages/RechargeLimit/RechargeLimit': page(() => import('./pages/RechargeLimit/RechargeLimit.vue'), {
    needs: may.充值额管理,
  }),

  // Withdrawals and deposits
  'pages/DepositAdmin/DepositAdmin': page(() => import('./pages/DepositAdmin/DepositAdmin.vue'), {
    light: true,
    needs: { oneOf: [may.用户提现查询, may.用户提现管理] },
  }),
  'pages/DepositAdmin/DepositApplyList/DepositApplyList': page(
    () => import('./pages/DepositAdmin/DepositApplyList/DepositApplyList.vue'),
    { needs: may.用户提现查询 },
  ),
  'pages/DepositAdmin/DepositDetail/DepositDetail': page(
    () => import('./pages/DepositAdmin/DepositDetail/DepositDetail.vue'),
    { light: true, needs: { oneOf: [may.用户提现查询, may.用户提现管理] } },
  ),
  'pages/DepositAdmin/DepositWhiteList/DepositWhiteList': page(
    () => import('./pages/DepositAdmin/DepositWhiteList/DepositWhiteList.vue'),
    { needs: may.用户提现查询 },
  ),
  'pages/DepositAdmin/DepositWhiteDetail/DepositWhiteDetail': page(
    () => import('./pages/DepositAdmin/DepositWhiteDetail/DepositWhiteDetail.vue'),
    { needs: may.用户信息查询 },
  ),
  'pages/ArtificialReturnDeposit/ArtificialReturnDeposit': page(
    () => import('./pages/ArtificialReturnDeposit/ArtificialReturnDeposit.vue'),
    { light: true, needs: may.退还押金 },
  ),
  'pages/RefundDepositRecords/RefundDepositRecords': page(
    () => import('./pages/RefundDepositRecords/RefundDepositRecords.vue'),
    { needs: may.退押记录 },
  ),
  'pages/RefundDepositRecords/DepositManagement/DepositManagement': page(placeholder),

  // Consumption orders
  'pages/ConsumPandect/ConsumPandect': page(() => import('./pages/ConsumPandect/ConsumPandect.vue'), {
    needs: may.消费记录查询,
  }),
  'pages/ConsumPandect/ConsumPandectDetail/ConsumPandectDetail': page(
    () => import('./pages/ConsumPandect/ConsumPandectDetail/ConsumPandectDetail.vue'),
    { light: true, noSwipe: true, chain: 'jump' },
  ),
  'pages/ConsumPandect/ConsumRecord/ConsumRecord': page(
    () => import('./pages/ConsumPandect/ConsumRecord/ConsumRecord.vue'),
    { noSwipe: true, chain: 'jump', convertQuery: ({ data }) => readJson(data), needs: may.消费记录查询 },
  ),
  'pages/ConsumeUnusualOrder/ConsumeUnusualOrder': page(
    () => import('./pages/ConsumeUnusualOrder/ConsumeUnusualOrder.vue'),
  ),
  'pages/ConsumeUnusualOrder/UnusualOrderDetail/UnusualOrderDetail': page(
    () => import('./pages/ConsumeUnusualOrder/UnusualOrderDetail/UnusualOrderDetail.vue'),
    { light: true, chain: 'jump' },
  ),
  'pages/RefundRecord/RefundRecord': page(() => import('./pages/RefundRecord/RefundRecord.vue'), {
    needs: may.退款明细查询,
  }),

  // Finance
  'pages/FinancialStatement/FinancialStatement': page(
    () => import('./pages/FinancialStatement/FinancialStatement.vue'),
    { light: true, needs: may.财务报表查询 },
  ),
  'pages/FinancialStatement/FinancialStatementDetail/FinancialStatementDetail': page(
    () => import('./pages/FinancialStatement/FinancialStatementDetail/FinancialStatementDetail.vue'),
    { light: true, noSwipe: true, needs: may.财务报表查询 },
  ),
  'pages/FinancialStatement/childCpn/CycleTurnover': page(
    () => import('./pages/FinancialStatement/childCpn/CycleTurnover.vue'),
    {
      light: true,
      needs: may.财务报表查询,
    },
  ),
  'pages/SubAccountDetail/SubAccountDetail': page(
    () => import('./pages/SubAccountDetail/SubAccountDetail.vue'),
    { light: true },
  ),
  'pages/CapitalFlow/CapitalFlow': page(() => import('./pages/CapitalFlow/CapitalFlow.vue'), {
    light: true,
    needs: may.查询资金流水,
  }),
  'pages/CapitalFlow/CapitalFlow2': page(() => import('./pages/CapitalFlow/CapitalFlow2.vue'), {
    light: true,
    needs: may.查询资金流水,
  }),
  'pages/CapitalFlow/CapitalFlowDetails/CapitalFlowDetails': page(
    () => import('./pages/CapitalFlow/CapitalFlowDetails/CapitalFlowDetails.vue'),
    { light: true, needs: may.查询资金流水 },
  ),
  'pages/CapitalFlow/CapitalOverview': page(() => import('./pages/CapitalFlow/CapitalOverview.vue'), {
    light: true,
    needs: may.查询资金流水,
  }),
  'pages/TallyBook/TallyBook': page(() => import('./pages/TallyBook/TallyBook.vue'), { light: true }),
  'pages/TallyBook/TallyBookDetail/TallyBookDetail': page(
    () => import('./pages/TallyBook/TallyBookDetail/TallyBookDetail.vue'),
    { light: true },
  ),
  'pages/TallyBook/TallyBookEdit/TallyBookEdit': page(
    () => import('./pages/TallyBook/TallyBookEdit/TallyBookEdit.vue'),
  ),
  'pages/TallyBook/TallyBookAdd/TallyBookAdd': page(
    () => import('./pages/TallyBook/TallyBookAdd/TallyBookAdd.vue'),
  ),

  // Charge rules and service times
  'pages/BillingRule/BillingRule': page(() => import('./pages/BillingRule/BillingRule.vue'), {
    light: true,
    needs: may.计费规则查询,
  }),
  'pages/BillingRule/OperateBillingRule/OperateBillingRule': page(
    () => import('./pages/BillingRule/OperateBillingRule/OperateBillingRule.vue'),
    { needs: ({ id }) => (id ? may.计费规则编辑 : [may.计费规则添加, may.计费规则编辑]) },
  ),
  'pages/BillingRule/childCpn/AddGroup': page(() => import('./pages/BillingRule/childCpn/AddGroup.vue')),
  'pages/WaterSystem/WaterSystem': page(() => import('./pages/WaterSystem/WaterSystem.vue'), {
    needs: may.楼栋编辑,
  }),
  'pages/WaterSystem/HandleWaterTime/HandleWaterTime': page(
    () => import('./pages/WaterSystem/HandleWaterTime/HandleWaterTime.vue'),
    { needs: may.楼栋编辑 },
  ),
  'pages/ServiceManage/ServiceManage': page(() => import('./pages/ServiceManage/ServiceManage.vue'), {
    needs: 'maintenance',
  }),
  'pages/BookingManagement/BookingManagement': page(
    () => import('./pages/BookingManagement/BookingManagement.vue'),
    { needs: 'maintenance' },
  ),
  'pages/BookingManagement/AddBooking/AddBooking': page(
    () => import('./pages/BookingManagement/AddBooking/AddBooking.vue'),
    { needs: 'maintenance' },
  ),
  'pages/BookingManagement/AddBooking/EditBooking': page(
    () => import('./pages/BookingManagement/AddBooking/EditBooking.vue'),
    { needs: 'maintenance' },
  ),
  'pages/BookingManagement/RecordDefault/RecordDefault': page(
    () => import('./pages/BookingManagement/RecordDefault/RecordDefault.vue'),
    { needs: 'maintenance' },
  ),
  'pages/NoShowRecord/NoShowRecord': page(() => import('./pages/NoShowRecord/NoShowRecord.vue'), {
    needs: may.消费记录查询,
  }),
  'pages/NoShowRecord/NoShowRecordDetail/NoShowRecordDetail': page(
    () => import('./pages/NoShowRecord/NoShowRecordDetail/NoShowRecordDetail.vue'),
    { needs: may.消费记录查询 },
  ),

  // Device tests and maintenance
  'pages/DeviceTest/DeviceTest': page(() => import('./pages/DeviceTest/DeviceTest.vue'), {
    light: true,
    noSwipe: true,
    needs: may.设备测试记录,
  }),
  'pages/DeviceTest/DeviceTestRecord/DeviceTestRecord': page(
    () => import('./pages/DeviceTest/DeviceTestRecord/DeviceTestRecord.vue'),
  ),
  'pages/DeviceTest/DeviceViewReport/DeviceViewReport': page(
    () => import('./pages/DeviceTest/DeviceViewReport/DeviceViewReport.vue'),
    { needsRecord: true, needs: may.设备测试报表 },
  ),
  'pages/DeviceTest/DeviceCalibration/DeviceCalibration': page(
    () => import('./pages/DeviceTest/DeviceCalibration/DeviceCalibration.vue'),
    { needs: may.设备编辑 },
  ),
  'pages/TestSystem/TestSystem': page(() => import('./pages/TestSystem/TestSystem.vue'), {
    needs: may.设备测试记录,
  }),
  'pages/TestSystem/TestSystemResult/TestSystemResult': page(
    () => import('./pages/TestSystem/TestSystemResult/TestSystemResult.vue'),
    { needs: may.设备测试记录 },
  ),
  'pages/TestSystem/TestSystemStatement/TestSystemStatement': page(
    () => import('./pages/TestSystem/TestSystemStatement/TestSystemStatement.vue'),
    { needs: may.设备测试报表 },
  ),
  'pages/DeviceMaintain/DeviceMaintain': page(() => import('./pages/DeviceMaintain/DeviceMaintain.vue'), {
    needs: may.设备查询,
  }),
  'pages/DeviceMaintain/DeviceMaintainDetail/DeviceMaintainDetail': page(
    () => import('./pages/DeviceMaintain/DeviceMaintainDetail/DeviceMaintainDetail.vue'),
    { light: true, needs: may.设备查询 },
  ),
  'pages/DeviceMaintain/MaintainRecord/MaintainRecord': page(
    () => import('./pages/DeviceMaintain/MaintainRecord/MaintainRecord.vue'),
    { needs: may.设备查询 },
  ),
  'pages/DeviceMaintain/MaintainRecordDetail/MaintainRecordDetail': page(
    () => import('./pages/DeviceMaintain/MaintainRecordDetail/MaintainRecordDetail.vue'),
  ),
  'pages/DamageCenter/DamageCenter': page(() => import('./pages/DamageCenter/DamageCenter.vue'), {
    needs: may.损坏症状管理,
  }),

  // Device rates
  'pages/FuncIssue/FuncIssue': page(() => import('./pages/FuncIssue/FuncIssue.vue'), {
    light: true,
    needs: may.机器费率管理,
  }),
  'pages/FuncIssue/funcIssueRateAdd/funcIssueRateAdd': page(
    () => import('./pages/FuncIssue/funcIssueRateAdd/funcIssueRateAdd.vue'),
    { light: true, needs: may.机器费率管理 },
  ),
  'pages/FuncIssue/funcIssueRateEdit/funcIssueRateEdit': page(
    () => import('./pages/FuncIssue/funcIssueRateEdit/funcIssueRateEdit.vue'),
    { needsRecord: true, needs: may.机器费率管理 },
  ),
  'pages/FuncIssue/FuncIssueRateDetail/FuncIssueRateDetail': page(
    () => import('./pages/FuncIssue/FuncIssueRateDetail/FuncIssueRateDetail.vue'),
    { light: true, needs: may.机器费率管理 },
  ),
  'pages/RateSetting/RateSetting': page(() => import('./pages/RateSetting/RateSetting.vue'), {
    needs: may.机器费率管理,
  }),

  // Alarms
  'pages/AlarmSystem/AlarmSystem': page(() => import('./pages/AlarmSystem/AlarmSystem.vue'), {
    needs: may.系统报警查询,
  }),
  'pages/AlarmSystem/WarningDetail/WarningDetail': page(
    () => import('./pages/AlarmSystem/WarningDetail/WarningDetail.vue'),
    { needsRecord: true },
  ),
  'pages/AlarmSystem/TransferRecord/TransferRecord': page(
    () => import('./pages/AlarmSystem/TransferRecord/TransferRecord.vue'),
  ),
  'pages/DeviceMonitoring/DeviceMonitoring': page(
    () => import('./pages/DeviceMonitoring/DeviceMonitoring.vue'),
    { needs: may.系统报警查询 },
  ),
  'pages/DeviceMonitoring/chilCpn/AlarmDetails': page(
    () => import('./pages/DeviceMonitoring/chilCpn/AlarmDetails.vue'),
    { needs: may.系统报警查询 },
  ),
  'pages/DeviceMonitoring/chilCpn/AlarmRecrods': page(
    () => import('./pages/DeviceMonitoring/chilCpn/AlarmRecrods.vue'),
    { needs: may.系统报警查询 },
  ),

  // Work orders and customer service
  'pages/RepairComplaint/RepairComplaint': page(() => import('./pages/RepairComplaint/RepairComplaint.vue'), {
    needs: may.报修查询,
  }),
  'pages/WorkOrderSystem/WorkOrderSystem': page(() => import('./pages/WorkOrderSystem/WorkOrderSystem.vue'), {
    noSwipe: true,
    chain: 'restart',
    needs: may.报修查询,
  }),
  'pages/WorkOrderSystem/WorkOrderDetail/WorkOrderDetail': page(workOrder, { noSwipe: true, chain: 'step' }),
  // Work orders are answered on their detail page now. Old links to this one lack the record, so it just goes back.
  'pages/WorkOrderSystem/HandleWorkOrder/HandleWorkOrder': page(workOrder, { needsRecord: true }),
  'pages/CustomerService/CustomerService': page(() => import('./pages/CustomerService/CustomerService.vue'), {
    needs: may.客服管理,
  }),

  // Hot-water units
  'pages/UnitMonitoring/UnitMonitoring': page(() => import('./pages/UnitMonitoring/UnitMonitoring.vue'), {
    light: true,
    needs: may.机组监控,
  }),
  'pages/UnitMonitoring/UnitMonitoringDetail/UnitMonitoringDetail': page(
    () => import('./pages/UnitMonitoring/UnitMonitoringDetail/UnitMonitoringDetail.vue'),
    { light: true, needs: may.机组监控 },
  ),
  'pages/UnitMonitoring/UnitMonitoringBoard/UnitMonitoringBoard': page(
    () => import('./pages/UnitMonitoring/UnitMonitoringBoard/UnitMonitoringBoard.vue'),
    { light: true, needs: may.机组监控 },
  ),
  'pages/UnitMonitoring/UnitWarnSetting/UnitWarnSetting': page(
    () => import('./pages/UnitMonitoring/UnitWarnSetting/UnitWarnSetting.vue'),
    { light: true },
  ),
  'pages/UnitMonitoring/HostSettings/HostSettings': page(
    () => import('./pages/UnitMonitoring/HostSettings/HostSettings.vue'),
    { light: true },
  ),
  'pages/UnitMonitoring/childCpn/energy_consume': page(
    () => import('./pages/UnitMonitoring/childCpn/energy_consume.vue'),
    { light: true },
  ),

  // Gateways
  'pages/GatewayAdmin/GatewayAdmin': page(() => import('./pages/GatewayAdmin/GatewayAdmin.vue'), {
    needs: 'is_pm',
  }),
  'pages/GatewayAdmin/GatewayStatement/GatewayStatement': page(
    () => import('./pages/GatewayAdmin/GatewayStatement/GatewayStatement.vue'),
    { needs: 'is_pm' },
  ),
  'pages/GatewayAdmin/DeviceGateway/DeviceGateway': page(
    () => import('./pages/GatewayAdmin/DeviceGateway/DeviceGateway.vue'),
  ),
  'pages/GatewayInfo/GatewayInfo': page(() => import('./pages/GatewayInfo/GatewayInfo.vue'), {
    needs: may.网关查询,
  }),

  // Statistics
  'pages/StatisticalAnalysis/StatisticalAnalysis': page(
    () => import('./pages/StatisticalAnalysis/StatisticalAnalysis.vue'),
    { light: true, needs: may.数据分析 },
  ),
  'pages/StatisticalAnalysis/FullScreen/FullScreen': page(fullScreen, { needsRecord: true }),
  'pages/StatisticalAnalysis/FullScreen/FullScreen1': page(fullScreen, { needsRecord: true }),
  'pages/StatisticalAnalysis/FullScreen/FullScreenChart': page(
    () => import('./pages/StatisticalAnalysis/FullScreen/FullScreenChart.vue'),
    { needsRecord: true },
  ),
  'pages/StatisticalAnalysis/index/index': page(fullScreen, { needsRecord: true }),

  // Coupons and gifts
  'pages/CouponPandect/CouponPandect': page(() => import('./pages/CouponPandect/CouponPandect.vue'), {
    light: true,
    needs: may.现金券查询,
  }),
  'pages/CouponPandect/CouponDetail/CouponDetail': page(
    () => import('./pages/CouponPandect/CouponDetail/CouponDetail.vue'),
    { light: true },
  ),
  'pages/CouponPandect/AddCoupon/AddCoupon': page(
    () => import('./pages/CouponPandect/AddCoupon/AddCoupon.vue'),
  ),
  'pages/CouponPandect/EditCoupon/EditCoupon': page(
    () => import('./pages/CouponPandect/EditCoupon/EditCoupon.vue'),
  ),
  'pages/CouponPandect/CouponGrant/CouponGrant': page(
    () => import('./pages/CouponPandect/CouponGrant/CouponGrant.vue'),
    { needs: may.现金券发放 },
  ),
  'pages/CouponPandect/IssuanceCoupons/IssuanceCoupons': page(
    () => import('./pages/CouponPandect/IssuanceCoupons/IssuanceCoupons.vue'),
    { light: true, needs: may.现金券查询 },
  ),
  'pages/CouponPandect/CouponAdmin/CouponAdmin': page(
    () => import('./pages/CouponPandect/CouponAdmin/CouponAdmin.vue'),
    { light: true, needs: may.现金券查询 },
  ),
  'pages/CouponPandect/CouponDetailUser/CouponDetailUser': page(
    () => import('./pages/CouponPandect/CouponDetailUser/CouponDetailUser.vue'),
    { light: true, needs: { oneOf: [may.现金券查询, may.用户现金券查询] } },
  ),
  'pages/CouponPandect/UseRecord/UseRecord': page(
    () => import('./pages/CouponPandect/UseRecord/UseRecord.vue'),
    { needs: { oneOf: [may.现金券查询, may.用户现金券查询] } },
  ),
  'pages/CouponPandect/ComplimentAdmin/ComplimentAdmin': page(
    () => import('./pages/CouponPandect/ComplimentAdmin/ComplimentAdmin.vue'),
    { needs: may.赠品查询 },
  ),

  // Rebates
  'pages/RebateSystem/RebateSystem': page(() => import('./pages/RebateSystem/RebateSystem.vue'), {
    light: true,
    needs: may.消费返利规则查询,
  }),
  'pages/RebateSystem/RebateRecord/RebateRecord': page(
    () => import('./pages/RebateSystem/RebateRecord/RebateRecord.vue'),
  ),
  'pages/RebateSystem/RebateConsumeDetail/RebateConsumeDetail': page(
    () => import('./pages/RebateSystem/RebateConsumeDetail/RebateConsumeDetail.vue'),
    { light: true },
  ),
  'pages/RebateSystem/RebateRechargeDetail/RebateRechargeDetail': page(
    () => import('./pages/RebateSystem/RebateRechargeDetail/RebateRechargeDetail.vue'),
    { light: true },
  ),
  'pages/RebateSystem/RebateConsumeRule/RebateConsumeRule': page(
    () => import('./pages/RebateSystem/RebateConsumeRule/RebateConsumeRule.vue'),
  ),
  'pages/RebateSystem/RebateRechargeRule/RebateRechargeRule': page(
    () => import('./pages/RebateSystem/RebateRechargeRule/RebateRechargeRule.vue'),
  ),

  // Notices and banners
  'pages/NoticeAdmin/NoticeAdmin': page(() => import('./pages/NoticeAdmin/NoticeAdmin.vue'), {
    needs: may.公告查询,
  }),
  'pages/NoticeAdmin/AddNotice/AddNotice': page(() => import('./pages/NoticeAdmin/AddNotice/AddNotice.vue'), {
    // The same form adds and edits a notice, and the id decides which it is: with `noticeId=12`,
    // the operator needs 公告编辑, and without an id 公告添加. An empty `noticeId=` counts as no id,
    // because '' is falsy, whereas the text '0' counts as one. A link for editing must therefore
    // carry the id under exactly this name, or the wrong permission is asked for. The banner form
    // solves the same task with two addresses instead, and OperateBillingRule goes by `id` as this
    // one goes by `noticeId`.
    needs: ({ noticeId }) => (noticeId ? may.公告编辑 : may.公告添加),
  }),
  'pages/NoticeAdmin/NoticeDetail/NoticeDetail': page(
    () => import('./pages/NoticeAdmin/NoticeDetail/NoticeDetail.vue'),
    { needs: may.公告查询 },
  ),
  'pages/RotationManagement/RotationManagement': page(
    () => import('./pages/RotationManagement/RotationManagement.vue'),
    { needs: may.公告查询 },
  ),
  'pages/RotationManagement/RotationManagementDetail/RotationManagementDetail': oldLink('轮播图详情'),
  'pages/RotationManagement/AddNotice/AddNotice': page(bannerForm, { needs: may.公告添加 }),
  'pages/RotationManagement/AddNotice/UpdataNotice': oldLink('编辑轮播图'),
  'pages/RotationManagement/AddNotice/UpdataNotice1': page(bannerForm, { needs: may.公告编辑 }),
  'pages/RotationManagement/AddNotice/Preview': page(
    () => import('./pages/RotationManagement/AddNotice/Preview.vue'),
    { needs: may.公告查询 },
  ),

  // Payment-service onboarding
  'pages/PaymentServer/EntryDescription': page(() => import('./pages/PaymentServer/EntryDescription.vue')),
  'pages/PaymentServer/InviteCode': page(() => import('./pages/PaymentServer/InviteCode.vue')),
  'pages/PaymentServer/EntryList': page(() => import('./pages/PaymentServer/EntryList.vue')),
  'pages/PaymentServer/MerchantEntry': page(() => import('./pages/PaymentServer/MerchantEntry.vue')),
  'pages/PaymentServer/ProjectList': page(() => import('./pages/PaymentServer/ProjectList.vue')),
  'pages/PaymentServer/ProjectEntry': page(() => import('./pages/PaymentServer/ProjectEntry.vue')),
  'pages/PaymentServer/AccountList': page(() => import('./pages/PaymentServer/AccountList.vue')),
  'pages/MerchantShipments/index': page(() => import('./pages/MerchantShipments/index.vue')),
  'pages/MerchantShipments/FillInInformation': page(
    () => import('./pages/MerchantShipments/FillInInformation.vue'),
  ),
  'pages/MerchantShipments/History': page(() => import('./pages/MerchantShipments/History.vue')),

  // Renewal of the devices' data cards
  'pages/FlowCardRenew/FlowCardRenew': page(() => import('./pages/FlowCardRenew/FlowCardRenew.vue'), {
    needs: may.续费订单查询,
  }),
  'pages/FlowCardRenew/CardsDetail/CardsDetail': page(
    () => import('./pages/FlowCardRenew/CardsDetail/CardsDetail.vue'),
    { needs: may.续费订单查询 },
  ),
  'pages/FlowCardRenew/RenewDetail/RenewDetail': page(
    () => import('./pages/FlowCardRenew/RenewDetail/RenewDetail.vue'),
    { needs: may.续费订单金额查询, light: true },
  ),
  'pages/FlowCardRenew/RenewDetail/MachineDetail': page(
    () => import('./pages/FlowCardRenew/RenewDetail/MachineDetail.vue'),
    { needs: { oneOf: [may.续费订单查询, may.续费订单金额查询] } },
  ),
  'pages/FlowCardRenew/RenewSuccess/RenewSuccess': page(
    () => import('./pages/FlowCardRenew/RenewSuccess/RenewSuccess.vue'),
    { needs: may.续费订单金额查询, light: true },
  ),
  'pages/FlowCardRenew/AbandonOrRenewed/AbandonOrRenewed': page(
    () => import('./pages/FlowCardRenew/AbandonOrRenewed/AbandonOrRenewed.vue'),
    { needs: may.续费订单查询 },
  ),
  'pages/FlowCardRenew/OrderRenewRecord/OrderRenewRecord': page(
    () => import('./pages/FlowCardRenew/OrderRenewRecord/OrderRenewRecord.vue'),
    { needs: may.续费订单查询 },
  ),
  'pages/FlowCardRenew/OrderRenewRecord/RenewRecord': page(
    () => import('./pages/FlowCardRenew/OrderRenewRecord/RenewRecord.vue'),
    { needs: may.续费订单查询 },
  ),
}

/**
 * Tells the address module about the table at the level of types; nothing of this block exists at
 * run time. This file imports `readJson` from that module, so an ordinary import in the other
 * direction would make a circle, and would pull Home and Login in wherever addresses are used. The
 * path must lead to the same file as the import at the top, and has to be changed along with it if
 * that file moves.
 */
declare module './platform/address' {
  // TypeScript merges interfaces of the same name within a module, which is how a field can be
  // added from outside. A type alias can't be extended like that, so this has to stay an
  // interface, and its name has to match the one used in the address module.
  interface PageTable {
    /**
     * Takes the type from the table itself, with each address as a literal key and each entry as
     * the `Route` of its own component. A page that is added, renamed or removed above changes
     * this type at once, so there is no second list to keep in step. It depends on the table's
     * type being inferred: with a broader annotation there, `keyof` would give plain strings here,
     * and a misspelt address would no longer stand out.
     */
    routes: typeof routes
  }
}
