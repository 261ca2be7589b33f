// The bank of an application's account, and the branch that some banks need.
import { computed, reactive, shallowRef, watch } from 'vue'
import { GetPersonalBanking, type ApplymentBankRow } from '@/api/applyment'
import { load } from '@/api/run-call'
import { passes } from '@/platform/feedback'
import { trackLatest } from '@/utils/timing'
import { allRows } from './all-rows'
import type { Form } from './rows'

type BankForm = Pick<Form, 'bank_account_type' | 'account_bank' | 'bank_branch_id' | 'bank_name'>

export type Bank = ReturnType<typeof useBank>

export function useBank(form: BankForm) {
  /**
   * The server's record of the selected bank. Undefined until it has been looked up: a stored application only contains
   * the bank's name.
   */
  const row = shallowRef<ApplymentBankRow>()
  const service = computed(() => (form.bank_account_type === 74 ? 2 : 1))
  const begin = trackLatest()

  async function lookUp(busy?: string) {
    const isNewest = begin()
    const name = form.account_bank
    const { ok, value } = await load(
      async () => {
        const found = name ? await allRows(GetPersonalBanking, { name, service_type: service.value }, 20) : []
        return found.find(({ bank_alias }) => bank_alias === name)
      },
      { busy, silent: !busy },
    )
    if (isNewest()) row.value = value
    return ok && isNewest()
  }
  // Company accounts and personal accounts have different banks, and a bank may require a branch for only one of them.
  // So look the bank up again when the account type changes, and clear it if it isn't available any more.
  watch(
    [() => form.account_bank, service],
    async ([name, type], [previousName, previousType]) => {
      if (name === row.value?.bank_alias && type === previousType) return
      const isLookedUp = await lookUp()
      if (isLookedUp && !row.value && name === previousName) form.account_bank = ''
    },
    { immediate: true },
  )

  return reactive({
    form,
    row,
    service,
    /**
     * Whether the application must name a branch. If the bank couldn't be looked up, assume so: the server rejects an
     * application without a required branch.
     */
    needsBranch: computed(() => (row.value ? row.value.need_bank_branch === 'true' : !!form.account_bank)),
    choose(bank: ApplymentBankRow) {
      if (bank.bank_alias !== form.account_bank) Object.assign(form, { bank_branch_id: '', bank_name: '' })
      begin()
      row.value = bank
      form.account_bank = bank.bank_alias
    },
    /**
     * Call it before the operator chooses a branch. Looks the bank up if that has failed before. Returns false if the
     * bank is still unknown, or needs no branch.
     */
    async ready() {
      if (!row.value && !(await lookUp('加载中...'))) return false
      return passes([row.value, '请选择开户银行']) && row.value!.need_bank_branch === 'true'
    },
  })
}
