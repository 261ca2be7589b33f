// The price lists of a project.
import { call } from './call'

interface ChargeRule {
  id: string
  name: string
}

/** An empty name asks for all. */
export const GetBillingRuleList = call<{ name: string }, ChargeRule[]>('getBillingRuleList')
