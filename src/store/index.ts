// The root store: who is signed in, with which permissions, and in which project.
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
    /** The operator's record, as it was last stored on this device. */
    userInfo: {} as Partial<Operator>,
    /** True once the server of the chosen project has returned the current record. */
    operatorLoaded: false,
    /** Details of the chosen project. Empty until a page loads them. */
    projectInfo: {} as Partial<ProjectInfo>,
    /** Which home page is shown: 1 for administrators, 2 for operations staff. */
    authority: 2,
    version: '',
    /** True once the launch has either renewed the sign-in, or opened the sign-in page or the list of projects. */
    isLaunched: false,
    /** Why the launch has failed, or opening the list of projects. While this is set, a dialog offers to try again. */
    reconnectText: '',
    /** Another operator has signed in from another browser tab since this one was last used. */
    isOtherOperator: false,
  }),
  getters: {
    isPayManage: state => Number(state.userSystemInfo.is_pay_manage) === 1,
  },
  actions: {
    /** Stores the record on the device before the app uses it. */
    changeUserInfo(record: Partial<Operator>) {
      storage.set('userInfo', record)
      this.userInfo = record
    },
  },
})

const projectStores: (() => StoreGeneric)[] = []

/**
 * Defines the store of a feature. Its state belongs to the chosen project, and is reset when the project changes. Only
 * option stores are possible, because setup stores can't be reset.
 */
export function defineProjectStore<
  Id extends string,
  S extends StateTree,
  // oxlint-disable-next-line typescript/ban-types
  G extends _GettersTree<S> = {},
  // oxlint-disable-next-line typescript/ban-types
  A = {},
>(id: Id, options: Omit<DefineStoreOptions<Id, S, G, A>, 'id'> & { state: () => S }) {
  const useStore = defineStore(id, options)
  projectStores.push(() => useStore(pinia) as StoreGeneric)
  return useStore
}

/** Resets the stores of all features. */
export const resetProjectData = () => projectStores.forEach(useStore => useStore().$reset())
