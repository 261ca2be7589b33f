// The bank of an application's account, and the branch that some banks need.
import { computed, reactive, shallowRef, watch } from 'vue'
import { load } from '@/api/act'
import { GetPersonalBanking, type ApplymentBankRow } from '@/api/applyment'
import { passes } from '@/platform/feedback'
import { newest } from '@/utils/timing'
import { allRows } from './all-rows'
import type { Form } from './rows'

type BankForm = Pick<Form, 'bank_account_type' | 'account_bank' | 'bank_branch_id' | 'bank_name'>

export type Bank = ReturnType<typeof useBank>

export function useBank(form: BankForm) {
  /** What the server tells of the form's bank. A stored application has its name only. */
  const row = shallowRef<ApplymentBankRow>()
  const service = computed(() => (form.bank_account_type === 74 ? 2 : 1))
  const begin = newest()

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
  // Companies and persons don't have the same banks, and not all of them need a branch for both.
  watch(
    [() => form.account_bank, service],
    async ([name, now], [formerName, former]) => {
      if (name === row.value?.bank_alias && now === former) return
      const known = await lookUp()
      if (known && !row.value && name === formerName) form.account_bank = ''
    },
    { immediate: true },
  )

  return reactive({
    form,
    row,
    service,
    /** Nothing is filed without its branch, so a bank that could not be looked up counts as one that needs it. */
    needsBranch: computed(() => (row.value ? row.value.need_bank_branch === 'true' : !!form.account_bank)),
    choose(bank: ApplymentBankRow) {
      if (bank.bank_alias !== form.account_bank) Object.assign(form, { bank_branch_id: '', bank_name: '' })
      begin()
      row.value = bank
      form.account_bank = bank.bank_alias
    },
    /** For whoever wants to choose a branch: false where the bank is not known, or needs none. */
    async ready() {
      if (!row.value && !(await lookUp('加载中...'))) return false
      return passes([row.value, '请选择开户银行']) && row.value!.need_bank_branch === 'true'
    },
  })
}
