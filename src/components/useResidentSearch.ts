import { reactive, shallowReactive, shallowRef, watch } from 'vue'
import {
  QueryUserInfoByCardId,
  QueryUserInfoByPhoneOrName,
  type StaffQuestion,
  type StaffRecord,
} from '@/api/resident'
import { passes, toast, type Check } from '@/platform/feedback'
import { usePage } from '@/platform/page'
import { PermissionInterceptor } from '@/store/permission'
import { EnumPermissionNames, type Needs } from '@/utils/permissions'
import { toList, toRecord } from '@/utils/values'
import { fetched } from './fetched'

export const NOBODY = '抱歉,未查询到数据~'

const nothing = { name: '', phone: '', cloud_card_id: '' }

/** All who fit what was typed. */
export const findStaff = async (question: Parameters<typeof QueryUserInfoByPhoneOrName>[0]) =>
  toList<StaffRecord>(await QueryUserInfoByPhoneOrName({ channels: -1, ...question }))

/** Whoever holds a card. */
export async function findHolder({ cloud_card_id }: Pick<StaffQuestion, 'cloud_card_id'>) {
  const holder = toRecord<StaffRecord>(await QueryUserInfoByCardId({ cloud_card_id }))
  return holder.id ? [holder as StaffRecord] : []
}

/**
 * Finds residents by what is typed, for something to be done to one of them: the marked one. The mark is on the first of
 * those who were found, and moves by a tap only: it stays with its resident while the same question is asked again. What
 * is to be done copies its resident when it begins.
 */
export function useResidentSearch({
  checks,
  call = findStaff,
  gate = () => EnumPermissionNames.用户信息查询,
  none = () => toast(NOBODY),
}: {
  /** What must be right about the typed texts, in this order. */
  checks: (typed: StaffQuestion) => Check[]
  call?: (question: StaffQuestion) => Promise<StaffRecord[]>
  /** The permission that a question needs. */
  gate?: (question: StaffQuestion) => Needs | undefined
  /** Nobody was found. Where a change is the reason, the page shows it without a word. */
  none?: (question: StaffQuestion) => void
}) {
  const { seen } = usePage()
  const asking = shallowRef(false)
  const found = fetched(
    call,
    { ...nothing },
    // After a change it shows how they are now: whoever can't be found any more doesn't stay as they were.
    { topic: ['resident', 'card'], when: () => asking.value, is: () => true },
  )

  const search = shallowReactive({
    typed: reactive({ ...nothing }),
    found,
    marked: undefined as StaffRecord | undefined,
    /** Asks for what is typed. */
    async find() {
      const question = { ...search.typed }
      if (passes(...checks(question))) await search.ask(question)
    },
    /** Asks for something else: whoever has a card now, for example. */
    async ask(question: Partial<StaffQuestion>) {
      const whole = { ...nothing, ...question }
      const needed = gate(whole)
      if (needed && !(await PermissionInterceptor(needed))) return
      asking.value = true
      Object.assign(found.query, whole)
      const residents = await found.reload()
      if (residents?.length === 0 && seen.value) none(whole)
    },
    /** Nobody is shown any more. */
    clear: () => void (asking.value = false),
  })

  watch(
    () => found.value,
    residents => {
      const same = !found.former && residents?.find(({ id }) => id === search.marked?.id)
      search.marked = same || residents?.[0]
    },
    { flush: 'sync' },
  )
  return search
}
export type ResidentSearch = ReturnType<typeof useResidentSearch>
