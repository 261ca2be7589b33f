// Where a project's money comes from and goes to: one entry of each kind, one a day.
import { answer, needs } from '../answer'
import { matching, moment } from '../fields'
import { daysAgo } from '../seed'
import { refuse } from '../wire'
import { refundDetail } from './orders'

const resident = { 姓名: '欧阳小满', 手机号: '13712345678' }

const coupon = {
  券编号: 'YHQ20260301000017',
  券名称: '新生入学洗浴、洗衣、饮水三合一优惠券（含国际交流中心）',
  券面额: '20.00',
  ext_user: {
    ...resident,
    获取途径: '用户购买',
    使用范围: '洗浴、洗衣、饮水',
    使用期限: '领取后 90 天内有效',
  },
}

const withdrawal = {
  提现姓名: '欧阳小满',
  提现账户: 'xiaoman.ouyang@example.com',
  提现时间: daysAgo(4),
  提现类型: '支付宝',
  提现方式: '线上提现',
  ext_user: { ...resident, 用户状态: '正常', 账户余额: 0 },
  ext_mgr: { 处理时间: daysAgo(4), 处理人: '刘会计', 处理备注: '' },
}

const order = {
  订单号: '202603020001873',
  消费类型: '洗浴',
  支付方式: '微信',
  创建时间: daysAgo(4),
  结算时间: daysAgo(4),
  ext_user: { ...resident, 冻结金额: '5.00', 消费时长: '13分22秒', 消费渠道: '微信消费' },
  ext_money: { 计费方式: '计量', 余额扣费: '1.82', 优惠券扣费: '0.00', 账户余额: '36.18' },
  ext_device: { 设备名称: '淋浴201', 设备编号: 10123001, 设备类型: '水控机', 设备地址: '1号楼/2层/201' },
}

const card = { 云卡编号: '0086120459', ext_user: { ...resident, 经办人: '陈晓岚' } }

const details: Record<string, object> = {
  充值: {
    title: '入账',
    amount: '50.00',
    订单号: '202603020000412',
    充值时间: daysAgo(4),
    充值方式: '支付宝',
    ext_user: { ...resident, 楼栋信息: '1号楼/2层/201', 账户余额: '86.18' },
    ext_mgr: { 交易号: '2026030222001476591402318877', 经办人: '' },
  },
  优惠券购买: {
    ...coupon,
    title: '入账',
    amount: '15.00',
    支付方式: '微信',
    支付时间: daysAgo(5),
    ext_info: { 赠品: '沐浴露 250ml', 赠品领取状态: '已领取', 赠品领取时间: daysAgo(5) },
  },
  优惠券退款: {
    ...coupon,
    title: '出账',
    amount: '15.00',
    退款方式: '微信',
    退款时间: daysAgo(3),
    ext_mgr: { 处理人: '刘会计', 处理备注: '用户未使用，申请退款' },
  },
  提现退款: {
    ...withdrawal,
    title: '出账',
    amount: '36.18',
    channel: 6,
    提现类型: '农行',
    ext_info: {
      原充值订单号: '202602280000398',
      原支付宝交易号: 'ABC2026022800017',
      充值金额: '50.00',
      退款金额: '36.18',
    },
  },
  // Not yet paid out: nobody knows its numbers.
  提现转账: { ...withdrawal, title: '出账', amount: '36.18' },
  消费转账: { ...order, title: '入账', amount: '1.82' },
  消费退款: { ...order, title: '出账', amount: '1.82' },
  押金: { ...card, title: '入账', amount: '20.00', 支付时间: daysAgo(5), 支付方式: '人工' },
  退押: { ...card, title: '出账', amount: '20.00', 退押时间: daysAgo(2) },
  退卡: {
    ...card,
    title: '出账',
    amount: '12.50',
    退卡时间: daysAgo(2),
    ext_user: { ...card.ext_user, 退卡前余额: '12.50' },
  },
  分账支出: {
    amount: '48.50',
    trade_no: 'FZ202603020000077',
    order_type: '充值分账',
    create_at: daysAgo(4),
    channel: '支付宝',
    account: '滨江水务有限公司',
    order_amount: '50.00',
  },
}

export const cashFlow = Object.entries(details).map(([trade_type, detail], at) => ({
  id: 70_001 + at,
  create_at: daysAgo(at).slice(0, 10) + ' 12:00:00',
  detail: { trade_type, ...detail },
}))

// An entry is found by its time together with its id.
answer(
  'cashFlowDetail',
  { id: matching(/^\d+$/), date: moment },
  needs(149, ({ fields: { id, date }, project }) => {
    const entry = cashFlow.find(each => String(each.id) === id && each.create_at === date)
    return entry?.detail ?? refundDetail(project, id) ?? refuse('info_not_exist')
  }),
)
