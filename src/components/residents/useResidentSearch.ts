// Searches for residents, so that the operator can do something for one of them. `ResidentSearch` shows the form and
// the results. See `src/pages/ArtificialReturnDeposit` for an example.
import { reactive, shallowReactive, shallowRef, watch } from 'vue'
import { Failure, precheck } from '@/api/failure'
import {
  QueryUserInfoByCardId,
  QueryUserInfoByPhoneOrName,
  type StaffQuery,
  type StaffRecord,
} from '@/api/resident'
import { passes, toast, type Check } from '@/platform/feedback'
import { onLateReturn, usePage } from '@/platform/page'
import { checkPermission } from '@/store/permission'
import { isSameCard } from '@/utils/codes'
import { EnumPermissionNames, type Needs } from '@/utils/permissions'
import { pause } from '@/utils/timing'
import { toList, toRecord } from '@/utils/values'
import { useAsyncData } from '../useAsyncData'

export const NOBODY = '抱歉,未查询到数据~'
export const REPLACED = '该云卡已补卡或退卡'

const emptyQuery = { name: '', phone: '', cloud_card_id: '' }

/** Returns all residents who match the query. */
export const findStaff = async (query: Parameters<typeof QueryUserInfoByPhoneOrName>[0]) =>
  toList<StaffRecord>(await QueryUserInfoByPhoneOrName({ channels: -1, ...query }))

/** Returns the holder of a card, or an empty list. */
export async function findHolder({ cloud_card_id }: Pick<StaffQuery, 'cloud_card_id'>) {
  const holder = toRecord<StaffRecord>(await QueryUserInfoByCardId({ cloud_card_id }))
  return holder.id ? [holder as StaffRecord] : []
}

/** Servers also return residents who had the card earlier. Removes those who have another one now. */
function holdersOf({ cloud_card_id }: StaffQuery, residents: StaffRecord[]) {
  const holders = residents.filter(
    ({ cloud_card_id: currentCard }) =>
      !cloud_card_id || !currentCard || isSameCard(currentCard, cloud_card_id),
  )
  if (residents.length && !holders.length) throw new Failure(REPLACED, 'refused')
  return holders
}

/** Finds a resident in newer results. There may be several entries, one for each card that they have returned. */
function sameIn(residents: StaffRecord[], { id, cloud_card_id }: StaffRecord) {
  const entries = residents.filter(each => each.id === id)
  return entries.find(each => each.cloud_card_id === cloud_card_id) ?? entries[0]
}

/**
 * The results of a search, of which one is `marked`: the resident for whom the operator will do something. A new search
 * marks the first result. After that, only a tap marks somebody else. If the marked resident is missing when the
 * results reload, nobody is marked, so that the operator doesn't go on with the wrong one.
 */
export function useResidentSearch({
  checks,
  call = findStaff,
  needs = () => EnumPermissionNames.用户信息查询,
  onNobody = () => toast(NOBODY),
}: {
  /** The conditions for the typed texts, in the order in which they are checked. */
  checks: (typed: StaffQuery) => Check[]
  call?: (query: StaffQuery) => Promise<StaffRecord[]>
  /** The permission for a search. */
  needs?: (query: StaffQuery) => Needs | undefined
  /** Called if a search finds nobody. Not called if the results become empty later, after a change. */
  onNobody?: (query: StaffQuery) => void
}) {
  const { isVisible } = usePage()
  const hasSearched = shallowRef(false)
  const found = useAsyncData(
    async (query: StaffQuery) => holdersOf(query, await call(query)),
    { ...emptyQuery },
    // Because of `isFound`, the results disappear if a reload after a change is rejected. Otherwise the old ones would
    // stay.
    { topic: ['resident', 'card'], when: () => hasSearched.value, isFound: () => true },
  )
  onLateReturn(found.refresh)

  /** The query of the previous results, as JSON. If the new ones belong to another query, the first one is marked. */
  let lastQuery = ''
  const search = shallowReactive({
    typed: reactive({ ...emptyQuery }),
    found,
    marked: undefined as StaffRecord | undefined,
    /** Searches for the typed texts. */
    async find() {
      if (passes(...checks(search.typed))) await search.run(search.typed)
    },
    /** Runs another query, e.g. for the new holder of a card. */
    async run(query: Partial<StaffQuery>) {
      const fullQuery = { ...emptyQuery, ...query }
      const permission = needs(fullQuery)
      if (permission && !(await checkPermission(permission))) return
      hasSearched.value = true
      // If nobody is marked, mark the first result again, even if the query is the same.
      if (!search.marked) lastQuery = ''
      Object.assign(found.query, fullQuery)
      const residents = await found.reload()
      if (residents?.length === 0 && isVisible.value) onNobody(fullQuery)
    },
    /** Removes the results. */
    clear: () => void (hasSearched.value = false),
    /**
     * To be called right before a payment. An earlier payment may have changed the balance while the dialog was open.
     * If so, updates the dialog and throws, so that the operator sees the new balance first. Also throws if the results
     * are outdated and can't be reloaded within 10 seconds. If the dialog was closed or is about another resident,
     * there is nothing to check.
     */
    async checkBalance(draft: { resident: StaffRecord }, dialog: typeof draft | undefined) {
      const { id, balance, cloud_card_id } = draft.resident
      if (dialog?.resident.id !== id) return
      const isOld = () => found.loading || found.outdated
      if (isOld()) await precheck(Promise.race([found.refresh({ anew: true }), pause(10_000)]))
      if (isOld()) throw new Failure('用户信息未更新，没有提交', 'refused')
      const resident = found.value && sameIn(found.value, draft.resident)
      if (resident?.balance === balance && resident.cloud_card_id === cloud_card_id) return
      if (resident) draft.resident = resident
      throw new Failure('数据已更新，请核对后再操作', 'refused')
    },
  })

  watch(
    () => found.value,
    (residents = []) => {
      const query = JSON.stringify(found.query)
      if (query !== lastQuery) search.marked = residents[0]
      else if (search.marked) search.marked = sameIn(residents, search.marked)
      if (found.value) lastQuery = query
    },
    { flush: 'sync' },
  )
  return search
}
export type ResidentSearch = ReturnType<typeof useResidentSearch>
