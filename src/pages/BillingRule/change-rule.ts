import { GetBillingDetailById, GetBillingRuleList, SaveBillingRule, type ChargeRule } from '@/api/charge-rule'
import { Failure, throwNotSent } from '@/api/failure'
import { load } from '@/api/run-call'
import { mutateWithPermission } from '@/store/mutate-with-permission'
import { onceNamed } from '@/store/names'
import { EnumPermissionNames } from '@/utils/permissions'

const { 计费规则查询, 计费规则编辑 } = EnumPermissionNames
const topic = 'charge rule'

async function loadRule(id: string) {
  const rule = await GetBillingDetailById({ id }).catch(throwNotSent)
  // Without its id, the rule would be saved as a second one.
  if (String(rule.id) !== id) throw new Failure('计费规则不存在', 'refused')
  return rule
}

/**
 * Saves a change to a rule. Rules can only be saved as a whole, so the stored rule is loaded right before. Otherwise an
 * outdated copy would undo what colleagues have changed for other device groups. `applyChange` returns the changed
 * rule, or throws a `Failure` if the change isn't possible.
 */
export const changeRule = (
  id: string,
  applyChange: (rule: ChargeRule) => ChargeRule | Promise<ChargeRule>,
  messages: { name?: string; busy: string; done: string },
) =>
  mutateWithPermission(async () => SaveBillingRule({ charge_rule: await applyChange(await loadRule(id)) }), {
    needs: 计费规则编辑,
    topic,
    recordId: id,
    ...messages,
  })

/** Adds a rule. The `value` of the outcome is its id, or undefined if that can't be found out. */
export async function addRule(charge_rule: ChargeRule) {
  const once = onceNamed('计费规则', charge_rule, {
    needs: 计费规则查询,
    list: name => GetBillingRuleList({ name }),
  })
  const outcome = await mutateWithPermission(() => SaveBillingRule({ charge_rule }), {
    needs: 计费规则编辑,
    topic,
    busy: '添加中...',
    done: '添加成功~',
    once,
  })
  // The response was lost, but the rule was saved. Find its id by its name, which is unique.
  if (outcome.ok) outcome.value ??= (await load(() => once.find(once.searchKey), { silent: true })).value?.[0]
  return outcome
}
