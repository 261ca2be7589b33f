// Charge rules, i.e. price lists. Each contains an entry for every device group that it has prices for.
import { toList } from '@/utils/values'
import { call, SHORT_TIMEOUT, type NumberFields } from './call'

/** What the `price` is for. In a tiered price, it applies per `value`, up to the `threshold`. */
export interface ChargeUnit {
  price: number
  value: number
  threshold: number
}

/**
 * An item with its own price: a port, a laundry programme (`value` is its code), a drying temperature (`value` in
 * minutes), or a package (in seconds).
 */
export interface ChargeGroupItem {
  name?: string
  price?: number
  value: number
  temp_level?: number
}

const entry = {
  device_type: Number,
  /** Pulses per unit. */
  consume_unit_value: Number,
  /** The amount that is reserved during use, in yuan. */
  charge_money: Number,
  /** 0: charged continuously, 1: charged unit by unit, e.g. by the minute. */
  deduction_mode: Number,
  fixed_value_enable: Number,
  free_threshold_enable: Number,
  free_value: Number,
  min_consume_enable: Number,
  min_consume_money: Number,
  min_consume_value: Number,
}

/** The prices for one device group. Times are in seconds. */
export interface ChargeRuleEntry extends NumberFields<typeof entry> {
  /** The id of the charge rule. Missing if the rule was never saved. */
  id?: string
  device_group_id: string
  device_group_name: string
  device_model: string
  charge_option: 'metering' | 'timing' | 'single'
  settle_type: 'single'
  charge_units: ChargeUnit[]
  charge_group: ChargeGroupItem[]
  barrel_clean?: 0
  trade_name: string
  /** Above this number of litres, showers count `refix_unit_value` pulses per litre. */
  refix_unit_value_threshold?: number
  refix_unit_value?: number
  /** If it isn't 0, the entry needs checking. */
  type?: number
}

export interface ChargeRule {
  /** Missing if the rule was never saved. */
  id?: string
  name: string
  desc: string
  rule: ChargeRuleEntry[]
}

/**
 * An empty name returns all rules. The timeout is short, because an operator who has just added a rule may be waiting.
 */
export const GetBillingRuleList = call<{ name: string }, { id: string; name: string; desc: string }[]>(
  'getBillingRuleList',
  { timeout: SHORT_TIMEOUT },
)

export const requestRule = call<{ id: string }, ChargeRule | null>('getBillingDetailById', {
  numbers: {
    ...entry,
    price: Number,
    value: Number,
    threshold: Number,
    temp_level: Number,
    barrel_clean: Number,
    refix_unit_value_threshold: Number,
    refix_unit_value: Number,
    type: Number,
  },
  // The timeout is short, because saving a rule has to wait for this.
  timeout: SHORT_TIMEOUT,
})

export async function GetBillingDetailById(query: { id: string }): Promise<ChargeRule> {
  const rule = await requestRule(query)
  return { ...rule!, rule: toList(rule?.rule) }
}

/** Always send the complete rule: what is missing is deleted. Returns the rule's id. */
export const SaveBillingRule = call<{ charge_rule: ChargeRule }, string>('saveBillingRule')
export const DeleteBillingRule = call<{ id: string }>('deleteBillingRule')
