import { call } from './call'

/** What the residents' app of a project offers and how it behaves, in one of its three forms. */
export interface AppConfig {
  /** 0: the phone app, 1: the WeChat mini program, 2: the Alipay mini program. */
  platform: number
  /** What a top-up is called. */
  alipay_trade_model_subject: string
  [setting: string]: number | string
}

export const GetFuncConfig = call<{ platform: number }, AppConfig>('getFuncConfig')
export const UpdateFuncConfig = call<{ appconfig: AppConfig }>('updateFuncConfig')
