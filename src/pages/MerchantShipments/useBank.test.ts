/*
 * Runs `useBank` on a plain reactive form, with the request for the bank list replaced by a mock.
 * The tests set the mock's reply before they call `useBank`, because it looks up a stored bank
 * immediately. They then change the form or choose a bank, and check which record is kept, whether
 * a branch is required and which fields were cleared.
 */
import { expect, test, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { GetPersonalBanking } from '@/api/applyment'
import { Failure } from '@/api/failure'
import { useBank } from './useBank'

vi.mock('@/api/applyment', () => ({ GetPersonalBanking: vi.fn() }))
const getBanks = vi.mocked(GetPersonalBanking)

const bankOf = (bank_alias: string, needsBranch: boolean) => ({
  account_bank: '其他银行',
  bank_alias,
  bank_alias_code: bank_alias,
  need_bank_branch: String(needsBranch),
})
/**
 * The name of `other` begins with the whole name of `village`, so a lookup that accepts partial
 * matches would find the wrong bank.
 */
const [village, national, other] = [
  bankOf('滨江村镇银行', true),
  bankOf('工商银行', false),
  bankOf('滨江村镇银行城东', true),
]

const page = (row: typeof village, total_count = 1) => ({ rows: [row], total_count })

const formWith = (account_bank: string) =>
  reactive({
    bank_account_type: 75,
    account_bank,
    bank_branch_id: '',
    bank_name: '',
  })
/**
 * Looks at the latest call only. Without any call it would return at once, so a lookup must have
 * started before.
 */
const waitForReply = () =>
  vi.waitFor(() => expect(getBanks.mock.settledResults.at(-1)?.type).not.toBe('incomplete'))

test('a stored bank is looked up on all pages of the list, and again for another type of account', async () => {
  // With 20 rows per page, a total of 21 makes two pages. The bank is on the second.
  const pages = [page(other, 21), page(village, 21)]
  getBanks.mockImplementation(async ({ service_type, page_index }) =>
    service_type === 1 ? pages[page_index - 1] : page({ ...village, need_bank_branch: 'false' }),
  )
  const form = formWith(village.bank_alias)
  const bank = useBank(form)
  await vi.waitFor(() => expect(bank.row).toEqual(village))
  expect(bank.needsBranch).toBe(true)

  form.bank_account_type = 74
  await vi.waitFor(() => expect(bank.needsBranch).toBe(false))

  // The bank has no personal accounts, so it can't stay selected.
  getBanks.mockResolvedValue({ rows: [], total_count: 0 })
  form.bank_account_type = 75
  await vi.waitFor(() => expect(form.account_bank).toBe(''))
})

test('another bank clears the branch, and a late response about the previous bank is ignored', async () => {
  let answer!: (reply: ReturnType<typeof page>) => void
  getBanks.mockImplementation(() => new Promise(resolve => (answer = resolve)))
  const form = formWith(national.bank_alias)
  const bank = useBank(form)
  bank.choose(village)
  answer(page(national))
  await waitForReply()
  await nextTick()
  expect([bank.row, bank.needsBranch]).toEqual([village, true])

  Object.assign(form, { bank_branch_id: '316', bank_name: '城东支行' })
  bank.choose(village)
  expect(form).toMatchObject({ bank_branch_id: '316', bank_name: '城东支行' })
  bank.choose(other)
  expect(form).toMatchObject({ account_bank: other.bank_alias, bank_branch_id: '', bank_name: '' })
})

test("if the bank can't be looked up, a branch is required until another attempt succeeds", async () => {
  getBanks.mockRejectedValue(new Failure('请求失败', 'unanswered'))
  const bank = useBank(formWith(national.bank_alias))
  await waitForReply()
  // `needsBranch` is read first, before `ready` makes its second attempt, which fails as well.
  expect([bank.needsBranch, await bank.ready()]).toEqual([true, false])
  getBanks.mockResolvedValue(page(national))
  // Here `ready` must run first, as it loads the record. It still returns false, because this bank
  // needs no branch.
  expect([await bank.ready(), bank.needsBranch]).toEqual([false, false])
})
