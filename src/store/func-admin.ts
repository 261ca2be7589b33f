import { load } from '@/api/act'
import { GetFuncConfig, type AppConfig } from '@/api/app-setting'
import { toRecord } from '@/utils/values'
import { featureStore } from '.'

export const useFuncAdmin = featureStore('FuncAdmin', {
  state: () => ({
    /** The settings of the residents' app, as they were last read. */
    funcConfig: {} as Partial<AppConfig>,
  }),
  actions: {
    async GetFuncConfig(params: { platform: number }) {
      const outcome = await load(() => GetFuncConfig(params))
      if (outcome.ok) this.funcConfig = toRecord<AppConfig>(outcome.value)
      return outcome
    },
  },
})
