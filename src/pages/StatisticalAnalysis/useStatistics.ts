// What the statistics page is asked for, and what it was told.
import { inject, provide, reactive, ref, type InjectionKey } from 'vue'
import type { PlaceIds } from '@/api/device'
import type { Period } from '@/api/home'
import { fetched } from '@/components/fetched'
import { onLateReturn } from '@/platform/page'
import { useDeviceAdmin } from '@/store/device-admin'
import { places, placesAt, scopeText } from '@/utils/buildings'
import { choice, everyType, metersWater, served } from '@/utils/devices'
import { periodOf } from '@/utils/periods'
import { EnumPermissionNames } from '@/utils/permissions'
import { askedOn, statistics, type Answer, type Scope, type Statistic } from './statistics'

/** The types of devices, in the order in which the page names them. */
export const machinesList = [everyType, ...choice(served, [0, 1, 2, 4, 5])]

/** "3号楼/全部"; nothing where it is about all buildings. */
export function placeOf({ building_id, floor_id, room_id }: PlaceIds) {
  if (!building_id) return ''
  const buildings = places(useDeviceAdmin().buildingInfo, { all: true })
  return scopeText(placesAt(buildings, [building_id, floor_id, room_id]))
}

const everything: Omit<Scope, keyof Period> = {
  preset: -1,
  building_id: '',
  floor_id: '',
  room_id: '',
  device_type: -1,
  chargeoption: 0,
  own: false,
}

/** One statistic, once it is asked for. What answers another question is never shown. */
export function useStatistic<Name extends Statistic>(name: Name) {
  const query = reactive<Scope>({ start: '', end: '', ...everything })
  const answer = fetched(statistics[name] as (scope: Scope) => Promise<Answer<Name>>, query, {
    needs: EnumPermissionNames.数据分析,
    when: () => !!query.start,
    strict: true,
  })
  return Object.assign(answer, {
    ask(scope: Scope) {
      Object.assign(query, scope)
      return answer.reload()
    },
  })
}

/** What devices of a type charge for: litres, seconds or times. */
const chargeOf = (type: number) => (type === -1 || metersWater(type) ? 0 : type === 5 ? 1 : 2)

/** What the page asks for, and what it was told. Its cards find it with `useStatisticsPage`. */
export function provideStatistics(indexTab: number) {
  const tab = ref(indexTab)
  const scope = reactive<Scope>({ ...everything, preset: 0, ...periodOf(0) })
  const names = Object.keys(statistics) as Statistic[]
  const answers = Object.fromEntries(names.map(name => [name, useStatistic(name)])) as {
    [Name in Statistic]: ReturnType<typeof useStatistic<Name>>
  }
  /** Each one ends what the cards have asked for by themselves. */
  const reloads = ref(0)

  function reload() {
    // "今天" may be another day by now.
    if (scope.preset >= 0) Object.assign(scope, periodOf(scope.preset))
    // Only the first tab is about one type of devices.
    const asked = { ...scope, device_type: tab.value ? -1 : scope.device_type }
    // From the first tab, the next one is there before anybody looks at it.
    const ahead = reloads.value || tab.value ? [] : askedOn(1, asked)
    reloads.value++
    return Promise.all([...askedOn(tab.value, asked), ...ahead].map(name => answers[name].ask(asked)))
  }

  /** The same with the measure that belongs to the type of devices, whatever was chosen for the buildings. */
  function restart() {
    scope.chargeoption = chargeOf(scope.device_type)
    return reload()
  }

  function chooseTab(index: number) {
    if (index === tab.value) return
    tab.value = index
    Object.assign(scope, { building_id: '', floor_id: '', room_id: '' })
    void restart()
  }

  onLateReturn(() => askedOn(tab.value, scope).forEach(name => answers[name].refresh()))
  void reload()

  const page = { tab, scope, answers, reloads, reload, restart, chooseTab }
  provide(STATISTICS, page)
  return page
}

const STATISTICS: InjectionKey<ReturnType<typeof provideStatistics>> = Symbol('statistics')
export const useStatisticsPage = () => inject(STATISTICS)!
