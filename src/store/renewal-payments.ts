// Payments for renewing the data cards of devices. Each payment is stored on this device before the payment provider
// opens, and its result is added later. So nobody pays twice because the app was closed or the result came late.
import { Failure, NO_ANSWER } from '@/api/failure'
import { PostEndOrder, QueryOrderPayResult, type RenewTypeStatistics } from '@/api/renewal'
import { notifyChanged } from '@/platform/events'
import { host } from '@/platform/host'
import type { PaymentReport } from '@/platform/host-types'
import { storage } from '@/platform/storage'
import { CASHIER_ADDR } from '@/utils/settings'
import { toList, toRecord } from '@/utils/values'
import { pinia, useRootStore } from '.'

const root = useRootStore(pinia)

interface Payment {
  /** Identifies the payment on the project's server. */
  OutTradeNo: string
  /** What was paid for, as it was at that time, and who paid. */
  payList: RenewTypeStatistics[]
  payer?: string
  /**
   * The result that the provider has reported. Undefined if the app was closed, or if the operator came back without a
   * result.
   */
  said?: PaymentReport
  /** Set when the server has confirmed the payment. */
  paid?: { pay_time: string; trade_no: string }
}

export const PAY_WAY = '支付宝支付'

/** The storage key for the payments of an order. Order ids are only unique within a project. */
const keyOf = (order_id: string) => `${root.userSystemInfo.project?.projectappid}_renewal_${order_id}`
const readPayments = (key: string) => toList<Payment>(storage.get(key))

/** Updates a stored payment. Reads it again first, because another request may have updated it meanwhile. */
const updatePayment = (key: string, OutTradeNo: string, changes: Partial<Payment>) =>
  storage.set(
    key,
    readPayments(key).map(payment =>
      payment.OutTradeNo === OutTradeNo ? { ...payment, ...changes } : payment,
    ),
  )

/** These payments can't have succeeded. */
const isOver = ({ said }: Payment) => said === 'cancelled' || said === 'unopened'

/**
 * The state of an order according to the payments that were made on this device.
 * - `reported`: the provider has the money, but the server hasn't confirmed it yet.
 * - `open`: the result is unknown.
 * - `unpaid`: the order can be paid.
 */
type PaymentState = 'paid' | 'reported' | 'open' | 'unpaid'

export function paymentState(order_id: string): PaymentState {
  const payments = readPayments(keyOf(order_id))
  if (payments.some(({ paid }) => paid)) return 'paid'
  if (payments.some(({ said }) => said === 'success')) return 'reported'
  return payments.every(isOver) ? 'unpaid' : 'open'
}

/**
 * Asks the server for the results of an order's payments. Rejects if none was paid and one of the requests got no
 * response.
 */
export async function loadPaymentResults(order_id: string) {
  const key = keyOf(order_id)
  if (paymentState(order_id) === 'paid') return
  const requests = readPayments(key).map(async ({ OutTradeNo }) => {
    const result = await QueryOrderPayResult({ order_id, out_trade_no: OutTradeNo }).catch(failure => {
      // The server may not know a payment that never reached the provider. Leave it as it is.
      if (failure.kind === 'refused') return undefined
      throw failure
    })
    const { trade_status, pay_time = '', trade_no = '' } = toRecord<NonNullable<typeof result>>(result)
    if (trade_status !== 'paid') return
    updatePayment(key, OutTradeNo, { paid: { pay_time, trade_no } })
    void notifyChanged('renewal')
  })
  await Promise.allSettled(requests)
  if (paymentState(order_id) !== 'paid') await Promise.all(requests)
}

/** Creates a payment on the server and stores it, unless the operator has stopped waiting. */
export async function beginPayment(
  order_id: string,
  payList: RenewTypeStatistics[],
  isWaiting: () => boolean,
) {
  const key = keyOf(order_id)
  const reply = await PostEndOrder({ order_id, pay_type: 'alipay' })
  const { OrderInfo, OutTradeNo } = toRecord<typeof reply>(reply)
  if (!OrderInfo || !OutTradeNo) throw new Failure(NO_ANSWER, 'refused')
  if (!isWaiting()) throw new Failure('', 'cancelled')

  const { true_name: payer } = root.userInfo
  storage.set(key, [...readPayments(key).filter(payment => !isOver(payment)), { OutTradeNo, payList, payer }])
  // A payment that can't be stored would be forgotten, and the order paid again.
  if (!readPayments(key).some(payment => payment.OutTradeNo === OutTradeNo))
    throw new Failure('手机存储空间不足，无法支付', 'refused')
  return { OutTradeNo, address: CASHIER_ADDR.replace('{order}', () => encodeURIComponent(OrderInfo)) }
}
export type BegunPayment = Awaited<ReturnType<typeof beginPayment>>

/** Opens the payment provider. Returns the result that it reports. */
export async function openProvider(order_id: string, { OutTradeNo, address }: BegunPayment) {
  const key = keyOf(order_id)
  // Until the provider reports something, the result is unknown, even if an earlier attempt to open it had failed.
  updatePayment(key, OutTradeNo, { said: undefined })
  const report = await host.pay(address)
  updatePayment(key, OutTradeNo, { said: report })
  return report
}

/** The content of a paid order's receipt. Undefined for any other order. */
export function receiptOf(order_id: string) {
  const payment = readPayments(keyOf(order_id)).find(({ paid }) => paid)
  if (!payment) return
  const { payList, payer, paid } = payment
  const { pay_time: payTime, trade_no: outTradeNo } = paid!
  return { info: { orderId: order_id, payWay: PAY_WAY, payList, payTime, outTradeNo }, payer }
}
