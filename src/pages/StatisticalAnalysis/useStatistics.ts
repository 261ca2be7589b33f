// The filters of the statistics page and the data for its cards.
import { inject, provide, reactive, ref, type InjectionKey } from 'vue'
import type { PlaceIds } from '@/api/device'
import type { Period } from '@/api/home'
import { useAsyncData } from '@/components/useAsyncData'
import { onLateReturn } from '@/platform/page'
import { useDeviceAdmin } from '@/store/device-admin'
import { places, placesAt, scopeText } from '@/utils/buildings'
import { allTypesOption, metersWater, typeOptions, typesWithService } from '@/utils/devices'
import { periodOf } from '@/utils/periods'
import { EnumPermissionNames } from '@/utils/permissions'
import {
  statistics,
  statisticsOnTab,
  type Answer,
  type LoadStatistic,
  type Scope,
  type Statistic,
} from './statistics'

/** The device types to choose from, in this order. */
export const machinesList = [allTypesOption, ...typeOptions(typesWithService, [0, 1, 2, 4, 5])]

/** The name of a place, like "3号楼/全部". Empty for all buildings. */
export function placeOf({ building_id, floor_id, room_id }: PlaceIds) {
  if (!building_id) return ''
  const buildings = places(useDeviceAdmin().buildingInfo, { all: true })
  return scopeText(placesAt(buildings, [building_id, floor_id, room_id]))
}

const defaultScope: Omit<Scope, keyof Period> = {
  preset: -1,
  building_id: '',
  floor_id: '',
  room_id: '',
  device_type: -1,
  chargeoption: 0,
  hasOwnFilters: false,
}

/**
 * A statistic, which is loaded by calling `load`. Data that belongs to other filters is never shown.
 * `previousPeriod` is the same statistic for the previous period, if the two are compared.
 */
export function useStatistic<Name extends Statistic>(name: Name) {
  const query = reactive<Scope>({ start: '', end: '', ...defaultScope })
  const createData = (call: LoadStatistic<Answer<Name>>) =>
    useAsyncData(call, query, {
      needs: EnumPermissionNames.数据分析,
      when: () => !!query.start,
      previous: 'hidden',
    })
  const statistic = statistics[name] as LoadStatistic<Answer<Name>>
  const answer = createData(statistic)
  const previousPeriod = statistic.loadPrevious && createData(statistic.loadPrevious)
  return Object.assign(answer, {
    previousPeriod,
    load(scope: Scope) {
      Object.assign(query, scope)
      return Promise.all([answer.reload(), previousPeriod?.reload()])
    },
  })
}

/** The billing method of a device type. 0: litres, 1: seconds, 2: uses. */
const chargeOf = (type: number) => (type === -1 || metersWater(type) ? 0 : type === 5 ? 1 : 2)

/** Creates the filters and the data for the page. Its cards get them from `useStatisticsPage`. */
export function provideStatistics(indexTab: number) {
  const tab = ref(indexTab)
  const scope = reactive<Scope>({ ...defaultScope, preset: 0, ...periodOf(0) })
  const names = Object.keys(statistics) as Statistic[]
  const answers = Object.fromEntries(names.map(name => [name, useStatistic(name)])) as {
    [Name in Statistic]: ReturnType<typeof useStatistic<Name>>
  }
  /** How often the page has loaded. Each time, the cards drop their own filters. */
  const reloads = ref(0)

  function reload() {
    // "今天" may stand for another day than when it was selected.
    if (scope.preset >= 0) Object.assign(scope, periodOf(scope.preset))
    // Only the first tab can be filtered by device type.
    const query = { ...scope, device_type: tab.value ? -1 : scope.device_type }
    // When the page opens on the first tab, load the second one in advance.
    const preloadedNames = reloads.value || tab.value ? [] : statisticsOnTab(1, query)
    reloads.value++
    return Promise.all(
      [...statisticsOnTab(tab.value, query), ...preloadedNames].map(name => answers[name].load(query)),
    )
  }

  /** Reloads with the usual billing method of the device type, which replaces the one chosen for the buildings. */
  function resetBillingAndReload() {
    scope.chargeoption = chargeOf(scope.device_type)
    return reload()
  }

  function chooseTab(index: number) {
    if (index === tab.value) return
    tab.value = index
    Object.assign(scope, { building_id: '', floor_id: '', room_id: '' })
    void resetBillingAndReload()
  }

  onLateReturn(() => {
    for (const name of statisticsOnTab(tab.value, scope)) {
      void answers[name].refresh()
      void answers[name].previousPeriod?.refresh()
    }
  })
  void reload()

  const page = { tab, scope, answers, reloads, reload, resetBillingAndReload, chooseTab }
  provide(STATISTICS, page)
  return page
}

const STATISTICS: InjectionKey<ReturnType<typeof provideStatistics>> = Symbol('statistics')
export const useStatisticsPage = () => inject(STATISTICS)!
