// The functions that stand on the home page.
import { storage } from '@/platform/storage'
import { entryOf, functionOf, type FunctionEntry } from '@/utils/functions'
import { MAINTENANCE_GROUP } from '@/utils/settings'
import { toList } from '@/utils/values'
import { featureStore, useRootStore } from '.'
import { isUnlocked } from './functions'

/** So many functions have room on the home page. */
export const MOST_COMMON = 5

const finance = ['用户列表', '消费总览', '财务报表', '资金流水', '充值统计']
const field = ['设备报修', '订单投诉', '设备管理', '预警提示', '公告管理']

/** What an operator's group finds on the home page before anybody has chosen. */
const defaults: Record<string, string[] | undefined> = {
  [MAINTENANCE_GROUP]: finance,
  超级管理员: finance,
  财务: finance,
  运维人员: field,
}

export const useHome = featureStore('Home', {
  state: () => ({
    /** What the operators of this device want to have at hand in this project. */
    commonFunc: [] as FunctionEntry[],
    /** Where that is kept: a choice never lands in another project. */
    commonFuncKey: '',
  }),
  actions: {
    readCommonFunc() {
      const root = useRootStore()
      const { projectappid } = root.userSystemInfo.project ?? {}
      if (!projectappid) return
      this.commonFuncKey = projectappid + '_commonFunc'
      const stored = toList<FunctionEntry>(storage.get(this.commonFuncKey))
      // Who may not use a function any more is known once the server has told who the operator is.
      if (!root.operatorLoaded) return void (this.commonFunc = stored)
      const usual = defaults[root.userInfo.group_name ?? ''] ?? []
      const chosen = stored.length ? stored : usual.map(title => entryOf(functionOf(title)!))
      this.commonFunc = chosen.filter(isUnlocked)
    },
    /** What others have chosen on this device, and this operator is not shown, stays. */
    changeCommonFunc(list: FunctionEntry[]) {
      const seen = new Set([...this.commonFunc, ...list].map(({ title }) => title))
      const unseen = toList<FunctionEntry>(storage.get(this.commonFuncKey)).filter(
        ({ title }) => !seen.has(title),
      )
      if (this.commonFuncKey) storage.set(this.commonFuncKey, [...list, ...unseen])
      this.commonFunc = list
    },
  },
})
