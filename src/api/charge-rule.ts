// The price lists of a project. Each holds an entry for every device group that it prices.
import { toList } from '@/utils/values'
import { call, SOON, type Figures } from './call'

/** What `price` buys: of ladder units, `value` of it up to the `threshold`. */
export interface ChargeUnit {
  price: number
  value: number
  threshold: number
}

/** A port, a laundry programme (`value` is its code), a drying temperature (`value` minutes) or a package (seconds). */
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
  /** Held back while a use lasts, in yuan. */
  charge_money: Number,
  /** 0: as it flows, 1: by the unit. */
  deduction_mode: Number,
  fixed_value_enable: Number,
  free_threshold_enable: Number,
  free_value: Number,
  min_consume_enable: Number,
  min_consume_money: Number,
  min_consume_value: Number,
}

/** What the devices of one group charge. Quantities by time are in seconds. */
export interface ChargeRuleEntry extends Figures<typeof entry> {
  /** Of the rule; a rule that was never saved has none. */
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
  /** From so many litres on, showers count `refix_unit_value` pulses per litre. */
  refix_unit_value_threshold?: number
  refix_unit_value?: number
  /** Anything but 0: it wants to be looked at. */
  type?: number
}

export interface ChargeRule {
  /** None: it was never saved. */
  id?: string
  name: string
  desc: string
  rule: ChargeRuleEntry[]
}

/** An empty name asks for all. Whoever has added one may wait for it. */
export const GetBillingRuleList = call<{ name: string }, { id: string; name: string; desc: string }[]>(
  'getBillingRuleList',
  { patience: SOON },
)

export const askRule = call<{ id: string }, ChargeRule | null>('getBillingDetailById', {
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
  // Every save waits for it.
  patience: SOON,
})

export async function GetBillingDetailById(query: { id: string }): Promise<ChargeRule> {
  const rule = await askRule(query)
  return { ...rule!, rule: toList(rule?.rule) }
}

/** Always the whole rule: what is left out is gone. Answers with its id. */
export const SaveBillingRule = call<{ charge_rule: ChargeRule }, string>('saveBillingRule')
export const DeleteBillingRule = call<{ id: string }>('deleteBillingRule')
