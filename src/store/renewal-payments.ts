// Payments for the renewal of data cards. Each is kept on this device before the provider hears of it, with what came of it:
// an app that was closed meanwhile, or a result that is late, lets nobody pay twice.
import { Failure, NO_ANSWER } from '@/api/failure'
import { PostEndOrder, QueryOrderPayResult, type RenewTypeStatistics } from '@/api/renewal'
import { device } from '@/platform/device'
import { changed } from '@/platform/events'
import type { PaymentReport } from '@/platform/host'
import { storage } from '@/platform/storage'
import { CASHIER_ADDR } from '@/utils/settings'
import { toList, toRecord } from '@/utils/values'
import { pinia, useRootStore } from '.'

const root = useRootStore(pinia)

interface Payment {
  /** The project's server knows it by this. */
  OutTradeNo: string
  /** What was paid for, as it was then, and by whom. */
  payList: RenewTypeStatistics[]
  payer?: string
  /** The provider's word. None: the app was closed, or the operator came back without one. */
  said?: PaymentReport
  /** Once the money has come. */
  paid?: { pay_time: string; trade_no: string }
}

export const PAY_WAY = '支付宝支付'

/** The payments of an order belong to its project. */
const keyOf = (order_id: string) => `${root.userSystemInfo.project?.projectappid}_renewal_${order_id}`
const keptAt = (key: string) => toList<Payment>(storage.get(key))

/** Another look may have noted something meanwhile: that stays. */
const note = (key: string, OutTradeNo: string, news: Partial<Payment>) =>
  storage.set(
    key,
    keptAt(key).map(payment => (payment.OutTradeNo === OutTradeNo ? { ...payment, ...news } : payment)),
  )

/** Nothing can have been paid by these. */
const isOver = ({ said }: Payment) => said === 'cancelled' || said === 'unopened'

/**
 * How an order stands by its payments from here. `reported`: the provider has the money, the server has yet to hear of it.
 * `open`: nobody knows. `unpaid`: it can be paid.
 */
type Standing = 'paid' | 'reported' | 'open' | 'unpaid'

export function standingOf(order_id: string): Standing {
  const payments = keptAt(keyOf(order_id))
  if (payments.some(({ paid }) => paid)) return 'paid'
  if (payments.some(({ said }) => said === 'success')) return 'reported'
  return payments.every(isOver) ? 'unpaid' : 'open'
}

/** Asks the server what came of the payments of an order. It fails where none was paid and one of them got no answer. */
export async function askResults(order_id: string) {
  const key = keyOf(order_id)
  if (standingOf(order_id) === 'paid') return
  const asked = keptAt(key).map(async ({ OutTradeNo }) => {
    const result = await QueryOrderPayResult({ order_id, out_trade_no: OutTradeNo }).catch(failure => {
      // It may know nothing of a payment that the provider has never seen. A refusal leaves each as it stands.
      if (failure.kind === 'refused') return undefined
      throw failure
    })
    const { trade_status, pay_time = '', trade_no = '' } = toRecord<NonNullable<typeof result>>(result)
    if (trade_status !== 'paid') return
    note(key, OutTradeNo, { paid: { pay_time, trade_no } })
    void changed('renewal')
  })
  await Promise.allSettled(asked)
  if (standingOf(order_id) !== 'paid') await Promise.all(asked)
}

/** Begins a payment, if the operator still waits for it by then, and keeps it. */
export async function beginPayment(
  order_id: string,
  payList: RenewTypeStatistics[],
  isWaiting: () => boolean,
) {
  const key = keyOf(order_id)
  const begun = await PostEndOrder({ order_id, pay_type: 'alipay' })
  const { OrderInfo, OutTradeNo } = toRecord<typeof begun>(begun)
  if (!OrderInfo || !OutTradeNo) throw new Failure(NO_ANSWER, 'refused')
  if (!isWaiting()) throw new Failure('', 'cancelled')

  const { true_name: payer } = root.userInfo
  storage.set(key, [...keptAt(key).filter(payment => !isOver(payment)), { OutTradeNo, payList, payer }])
  // What can't be kept would be forgotten, and paid again.
  if (!keptAt(key).some(payment => payment.OutTradeNo === OutTradeNo))
    throw new Failure('手机存储空间不足，无法支付', 'refused')
  return { OutTradeNo, address: CASHIER_ADDR.replace('{order}', () => encodeURIComponent(OrderInfo)) }
}
export type BegunPayment = Awaited<ReturnType<typeof beginPayment>>

/** Has the provider take the money. Gives its word. */
export async function openProvider(order_id: string, { OutTradeNo, address }: BegunPayment) {
  const key = keyOf(order_id)
  // Until it says something, nobody knows: also where it could not be opened before.
  note(key, OutTradeNo, { said: undefined })
  const said = await device.pay(address)
  note(key, OutTradeNo, { said })
  return said
}

/** What the receipt of a paid order says; none for any other. */
export function receiptOf(order_id: string) {
  const payment = keptAt(keyOf(order_id)).find(({ paid }) => paid)
  if (!payment) return
  const { payList, payer, paid } = payment
  const { pay_time: payTime, trade_no: outTradeNo } = paid!
  return { info: { orderId: order_id, payWay: PAY_WAY, payList, payTime, outTradeNo }, payer }
}
