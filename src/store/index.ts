// What the whole app shares: who is signed in, with which rights, on which project.
import {
  createPinia,
  defineStore,
  type _GettersTree,
  type DefineStoreOptions,
  type StateTree,
  type StoreGeneric,
} from 'pinia'
import type { SignIn } from '@/api/identity'
import type { Operator } from '@/api/operator'
import type { ProjectInfo } from '@/api/platform'
import { storage } from '@/platform/storage'

export const pinia = createPinia()

export const useRootStore = defineStore('root', {
  state: () => ({
    userSystemInfo: {} as SignIn,
    /** The operator's record as this device last saw it. */
    userInfo: {} as Partial<Operator>,
    /** True once the chosen project's server has confirmed the record. */
    operatorLoaded: false,
    /** What the platform tells of the chosen project; empty until a page has asked. */
    projectInfo: {} as Partial<ProjectInfo>,
    /** The home page: 1 for administrators, 2 for operations. */
    authority: 2,
    version: '',
    /** The launch has decided where the operator goes. */
    isLaunched: false,
    /** The launch couldn't renew the sign-in, and why. */
    isShowReconnect: false,
    reconnectText: '',
    /** Since this tab was used last, somebody else has signed in in another one. */
    isOtherOperator: false,
  }),
  getters: {
    isPayManage: state => Number(state.userSystemInfo.is_pay_manage) === 1,
  },
  actions: {
    /** Written to the device before the app acts on it. */
    changeUserInfo(record: Partial<Operator>) {
      storage.set('userInfo', record)
      this.userInfo = record
    },
  },
})

const features: (() => StoreGeneric)[] = []

/** Makes the store of a feature. Its data belongs to the chosen project: what has no beginning to go back to can't be one. */
export function featureStore<
  Id extends string,
  S extends StateTree,
  // oxlint-disable-next-line typescript/ban-types
  G extends _GettersTree<S> = {},
  // oxlint-disable-next-line typescript/ban-types
  A = {},
>(id: Id, options: Omit<DefineStoreOptions<Id, S, G, A>, 'id'> & { state: () => S }) {
  const useStore = defineStore(id, options)
  features.push(() => useStore(pinia) as StoreGeneric)
  return useStore
}

/** Puts every feature's store back to its start. */
export const resetProjectData = () => features.forEach(useStore => useStore().$reset())
