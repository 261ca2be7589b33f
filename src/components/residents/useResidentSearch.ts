// Finds residents by what is typed, for something to be done to one of them. ResidentSearch shows it, and
// `src/pages/ArtificialReturnDeposit` is the one to look at.
import { reactive, shallowReactive, shallowRef, watch } from 'vue'
import { askedFirst } from '@/api/act'
import { Failure } from '@/api/failure'
import {
  QueryUserInfoByCardId,
  QueryUserInfoByPhoneOrName,
  type StaffQuestion,
  type StaffRecord,
} from '@/api/resident'
import { passes, toast, type Check } from '@/platform/feedback'
import { onLateReturn, usePage } from '@/platform/page'
import { permitted } from '@/store/permission'
import { isSameCard } from '@/utils/codes'
import { EnumPermissionNames, type Needs } from '@/utils/permissions'
import { pause } from '@/utils/timing'
import { toList, toRecord } from '@/utils/values'
import { fetched } from '../fetched'

export const NOBODY = '抱歉,未查询到数据~'
export const REPLACED = '该云卡已补卡或退卡'

const nothing = { name: '', phone: '', cloud_card_id: '' }

/** All who fit what was typed. */
export const findStaff = async (question: Parameters<typeof QueryUserInfoByPhoneOrName>[0]) =>
  toList<StaffRecord>(await QueryUserInfoByPhoneOrName({ channels: -1, ...question }))

/** Whoever holds a card. */
export async function findHolder({ cloud_card_id }: Pick<StaffQuestion, 'cloud_card_id'>) {
  const holder = toRecord<StaffRecord>(await QueryUserInfoByCardId({ cloud_card_id }))
  return holder.id ? [holder as StaffRecord] : []
}

/** Servers also tell who held a card before. By now they have another one: nobody asks for that with the old one. */
function holdersOf({ cloud_card_id }: StaffQuestion, residents: StaffRecord[]) {
  const holders = residents.filter(
    ({ cloud_card_id: own }) => !cloud_card_id || !own || isSameCard(own, cloud_card_id),
  )
  if (residents.length && !holders.length) throw new Failure(REPLACED, 'refused')
  return holders
}

/** Them in a later answer. Where returned cards are told as well, somebody may stand there once for each. */
function sameIn(residents: StaffRecord[], { id, cloud_card_id }: StaffRecord) {
  const theirs = residents.filter(each => each.id === id)
  return theirs.find(each => each.cloud_card_id === cloud_card_id) ?? theirs[0]
}

/**
 * The one in question is marked: after a new search, the first of those who were found. From then on the mark moves by a
 * tap only: asked again, the same question marks nobody where its resident is missing. What is to be done copies its
 * resident when it begins.
 */
export function useResidentSearch({
  checks,
  call = findStaff,
  needs = () => EnumPermissionNames.用户信息查询,
  none = () => toast(NOBODY),
}: {
  /** What must be right about the typed texts, in this order. */
  checks: (typed: StaffQuestion) => Check[]
  call?: (question: StaffQuestion) => Promise<StaffRecord[]>
  /** The permission that a question needs. */
  needs?: (question: StaffQuestion) => Needs | undefined
  /** Nobody was found. Where a change is the reason, the page shows it without a word. */
  none?: (question: StaffQuestion) => void
}) {
  const { seen } = usePage()
  const asking = shallowRef(false)
  const found = fetched(
    async (question: StaffQuestion) => holdersOf(question, await call(question)),
    { ...nothing },
    // After a change it shows how they are now: whoever can't be found any more doesn't stay as they were.
    { topic: ['resident', 'card'], when: () => asking.value, is: () => true },
  )
  onLateReturn(found.refresh)

  /** The question whose first has been marked. */
  let answered = ''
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
      const needed = needs(whole)
      if (needed && !(await permitted(needed))) return
      asking.value = true
      if (!search.marked) answered = ''
      Object.assign(found.query, whole)
      const residents = await found.reload()
      if (residents?.length === 0 && seen.value) none(whole)
    },
    /** Nobody is shown any more. */
    clear: () => void (asking.value = false),
    /**
     * Right before money moves: what an earlier payment has done meanwhile, below the open dialog, must be seen first. On
     * a bad network the residents may still have to be loaded anew. Whoever has closed the dialog meanwhile, and searched
     * for the next one, can be shown nothing.
     */
    async checkBalance(draft: { resident: StaffRecord }, dialog: typeof draft | undefined) {
      const { id, balance, cloud_card_id } = draft.resident
      if (dialog?.resident.id !== id) return
      const isOld = () => found.loading || found.outdated
      if (isOld()) await askedFirst(Promise.race([found.refresh({ anew: true }), pause(10_000)]))
      if (isOld()) throw new Failure('用户信息未更新，没有提交', 'refused')
      const now = found.value && sameIn(found.value, draft.resident)
      if (now?.balance === balance && now.cloud_card_id === cloud_card_id) return
      if (now) draft.resident = now
      throw new Failure('数据已更新，请核对后再操作', 'refused')
    },
  })

  watch(
    () => found.value,
    (residents = []) => {
      const question = JSON.stringify(found.query)
      if (question !== answered) search.marked = residents[0]
      else if (search.marked) search.marked = sameIn(residents, search.marked)
      if (found.value) answered = question
    },
    { flush: 'sync' },
  )
  return search
}
export type ResidentSearch = ReturnType<typeof useResidentSearch>
