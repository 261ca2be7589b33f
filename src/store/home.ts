// The shortcuts to functions on the home page.
import { storage } from '@/platform/storage'
import { findFunction, toShortcut, type FunctionEntry } from '@/utils/functions'
import { MAINTENANCE_GROUP } from '@/utils/settings'
import { toList } from '@/utils/values'
import { defineProjectStore, useRootStore } from '.'
import { isUnlocked } from './functions'

/** The maximum number of shortcuts. */
export const MAX_SHORTCUTS = 5

const financeShortcuts = ['用户列表', '消费总览', '财务报表', '资金流水', '充值统计']
const fieldShortcuts = ['设备报修', '订单投诉', '设备管理', '预警提示', '公告管理']

/** The shortcuts of each group of operators, until somebody chooses others. */
const defaults: Record<string, string[] | undefined> = {
  [MAINTENANCE_GROUP]: financeShortcuts,
  超级管理员: financeShortcuts,
  财务: financeShortcuts,
  运维人员: fieldShortcuts,
}

export const useHome = defineProjectStore('Home', {
  state: () => ({
    /** The shortcuts of this project. All operators who use this device share them. */
    commonFunc: [] as FunctionEntry[],
    /** The storage key of these shortcuts. Reset with them, so that they are never saved for another project. */
    commonFuncKey: '',
  }),
  actions: {
    readCommonFunc() {
      const root = useRootStore()
      const { projectappid } = root.userSystemInfo.project ?? {}
      if (!projectappid) return
      this.commonFuncKey = projectappid + '_commonFunc'
      const storedShortcuts = toList<FunctionEntry>(storage.get(this.commonFuncKey))
      // Permissions are unknown until the operator's record has loaded. Until then, show all that are stored.
      if (!root.operatorLoaded) return void (this.commonFunc = storedShortcuts)
      const defaultTitles = defaults[root.userInfo.group_name ?? ''] ?? []
      const shortcuts = storedShortcuts.length
        ? storedShortcuts
        : defaultTitles.map(title => toShortcut(findFunction(title)!))
      this.commonFunc = shortcuts.filter(isUnlocked)
    },
    /** Saves the shortcuts. Those that other operators have chosen, but this one may not see, are kept. */
    changeCommonFunc(list: FunctionEntry[]) {
      const visibleTitles = new Set([...this.commonFunc, ...list].map(({ title }) => title))
      const hiddenShortcuts = toList<FunctionEntry>(storage.get(this.commonFuncKey)).filter(
        ({ title }) => !visibleTitles.has(title),
      )
      if (this.commonFuncKey) storage.set(this.commonFuncKey, [...list, ...hiddenShortcuts])
      this.commonFunc = list
    },
  },
})
