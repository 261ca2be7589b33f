import { GetBillingDetailById, SaveBillingRule, type ChargeRule } from '@/api/charge-rule'
import { Failure } from '@/api/failure'
import { change } from '@/store/change'
import { EnumPermissionNames } from '@/utils/permissions'

async function read(id: string) {
  const rule = await GetBillingDetailById({ id }).catch((error: Failure) => {
    // Nothing was changed yet: there is nothing to look up.
    throw error.kind === 'unanswered' ? new Failure(error.message, 'refused') : error
  })
  // Saved without its id, it would become a second rule.
  if (String(rule.id) !== id) throw new Failure('计费规则不存在', 'refused')
  return rule
}

/**
 * Saves a rule with a change. Rules are always sent whole, and colleagues may have changed what other groups charge since
 * this one was shown: so it is read once more before. `changed` may refuse what it finds, by throwing a `Failure`.
 */
export const changeRule = (
  id: string,
  changed: (rule: ChargeRule) => ChargeRule,
  showing: { busy: string; done: string },
) =>
  change(async () => SaveBillingRule({ charge_rule: changed(await read(id)) }), {
    gate: EnumPermissionNames.计费规则编辑,
    topic: 'charge rule',
    of: id,
    ...showing,
  })
