// The icons in the capital flow, by the type of entry.
import type { Component } from 'vue'
import BankTransfer from '~icons/mdi/bank-transfer-out'
import CardMinus from '~icons/mdi/credit-card-minus-outline'
import CardPlus from '~icons/mdi/credit-card-plus-outline'
import CardRemove from '~icons/mdi/credit-card-remove-outline'
import Cash from '~icons/mdi/cash'
import CashRefund from '~icons/mdi/cash-refund'
import Receipt from '~icons/mdi/receipt-text'
import Ticket from '~icons/mdi/ticket-percent'
import TicketOutline from '~icons/mdi/ticket-percent-outline'
import Wallet from '~icons/mdi/wallet-outline'
import WalletPlus from '~icons/mdi/wallet-plus'

/**
 * The keys must equal the `trade_type` of an entry exactly. `undefined` in the type makes callers
 * handle a type that has no icon here.
 */
const icons: Record<string, Component | undefined> = {
  充值: WalletPlus,
  优惠券购买: Ticket,
  优惠券退款: TicketOutline,
  提现退款: Wallet,
  提现转账: BankTransfer,
  消费转账: Receipt,
  消费退款: CashRefund,
  押金: CardPlus,
  退押: CardMinus,
  退卡: CardRemove,
}

/**
 * A type without an icon of its own still gets one: 分账支出, for instance, has no key above, so it is
 * shown with `Cash`.
 */
export const flowIcon = (trade_type: string) => icons[trade_type] ?? Cash
