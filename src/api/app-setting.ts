// The settings of the residents' app.
import { call } from './call'

/** The settings of the residents' app, in one of its three versions. */
export interface AppConfig {
  /** 0: the phone app, 1: the WeChat mini program, 2: the Alipay mini program. */
  platform: number
  /** The title of a top-up in the payment app. */
  alipay_trade_model_subject: string
  [setting: string]: number | string
}

export const GetFuncConfig = call<{ platform: number }, AppConfig>('getFuncConfig')
export const UpdateFuncConfig = call<{ appconfig: AppConfig }>('updateFuncConfig')
