import { load } from '@/api/act'
import { GetBillingDetailById, GetBillingRuleList, SaveBillingRule, type ChargeRule } from '@/api/charge-rule'
import { Failure, notSent } from '@/api/failure'
import { change } from '@/store/change'
import { onceNamed } from '@/store/names'
import { EnumPermissionNames } from '@/utils/permissions'

const { 计费规则查询, 计费规则编辑 } = EnumPermissionNames
const topic = 'charge rule'

async function read(id: string) {
  const rule = await GetBillingDetailById({ id }).catch(notSent)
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
  changed: (rule: ChargeRule) => ChargeRule | Promise<ChargeRule>,
  showing: { name?: string; busy: string; done: string },
) =>
  change(async () => SaveBillingRule({ charge_rule: await changed(await read(id)) }), {
    needs: 计费规则编辑,
    topic,
    of: id,
    ...showing,
  })

/** Gives the id of the new rule, if that can be told. */
export async function addRule(charge_rule: ChargeRule) {
  const once = onceNamed('计费规则', charge_rule, {
    needs: 计费规则查询,
    list: name => GetBillingRuleList({ name }),
  })
  const outcome = await change(() => SaveBillingRule({ charge_rule }), {
    needs: 计费规则编辑,
    topic,
    busy: '添加中...',
    done: '添加成功~',
    once,
  })
  // Where it has arrived without a reply, its name tells: no other rule has it.
  if (outcome.ok) outcome.value ??= (await load(() => once.find(once.sought), { silent: true })).value?.[0]
  return outcome
}
