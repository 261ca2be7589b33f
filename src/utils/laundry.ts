// The programmes of washing machines and the temperatures of dryers, by model.
import { options, type Option, type Table } from './options'
import { EnumTempLevel } from './orders'

/** The programmes by model, with their numbers. Models that are listed together have the same ones. */
const modes = {
  'DEFAULT-2': '1 单脱, 2 快洗, 3 标准洗, 4 大物洗',
  'DEFAULT-4, DEFAULT-6': '1 单脱水, 2 一洗一漂一脱水, 3 两洗一漂一脱水, 4 两洗两漂一脱水',
  'KR-WD8, QV-WD8': `1 标准, 2 快速, 3 大物, 4 单脱, 5 桶自洁,
    106 标准+超净漂洗, 107 快速+超净漂洗, 108 大物+超净漂洗,
    116 标准+40 度, 118 大物+40 度, 119 标准+超净漂洗+40 度, 121 大物+超净漂洗+40 度,
    122 标准+60 度, 124 大物+60 度, 125 标准+超净漂洗+60 度, 127 大物+超净漂洗+60 度`,
  'KR-WD13-5, QV-WD13-5': `1 普通混合, 2 白色特脏, 3 混纺尼龙, 4 单脱, 5 桶自洁, 8 精致衣物,
    113 普通混合+加强洗, 114 白色特脏+加强洗, 115 混纺尼龙+加强洗`,
  'KR-WP6-5, QV-WP6-5, KR-WPD6-5, QV-WPD6-5': '1 标准, 2 快速, 3 大物, 4 单脱, 5 桶自洁',
  'KR-SP6-5, QV-SP6-5': '1 标准, 2 轻污, 3 重污, 4 单脱, 5 桶自洁',
  'HAIER-SXB60-0869UB, HAILE-SXB60-0869UB': '1 标准, 2 快速洗, 3 大物, 4 单脱, 5 桶自洁',
  'HAIER-SXG90-B636UB, HAILE-SXG90-B636UB': `1 常用/标准, 2 速洗/快速洗, 3 大物, 4 单脱, 5 桶自洁, 8 轻柔,
    106 标准+超净漂洗, 107 快速+超净漂洗, 108 大物+超净漂洗, 109 轻柔+超净漂洗,
    110 标准+超净漂洗+加强洗, 111 快速+超净漂洗+加强洗, 112 大物+超净漂洗+加强洗,
    113 标准+加强洗, 114 快速+加强洗, 115 大物+加强洗, 116 标准+40度, 117 快速+40度, 118 大物+40度,
    119 标准+超净漂洗+40度, 120 快速+超净漂洗+40度, 121 大物+超净漂洗+40度,
    122 标准+60度, 123 快速+60度, 124 大物+60度,
    125 标准+超净漂洗+60度, 126 快速+超净漂洗+60度, 127 大物+超净漂洗+60度`,
  'HAIER-SXB80-51UB, HAIER-SXB65-51UB, HAILE-SXB80-51UB, HAILE-SXB65-51UB':
    '1 常用/标准, 2 速洗/快速洗, 3 大物, 4 单脱, 5 桶自洁',
  'HAIER-SXB60-58RQ, HAILE-SXB60-58RQ':
    '1 常用/标准, 2 速洗/快速洗, 3 大物, 4 单脱, 5 桶自洁, 6 轻污, 7 重污',
  'HAIER-SXB80-69DZ, HAIER-SXQ1UB智慧洗鞋机, HAILE-SXQ1UB智慧洗鞋机, HAILE-SXB80-69DZ':
    '1 常用/标准, 2 轻污/速洗/快速洗, 3 重污/大物, 4 单脱, 5 桶自洁',
  'HAILE-SXG100-B1426UZ': `1 羽绒, 3 筒自洁, 6 单脱水, 7 牛仔, 8 内衣净/换季洗, 10 标准, 13 衬衣, 15 轻柔,
    16 烫烫净, 19 快速, 20 大物/大件洗, 21 运动服, 27 手洗/新衣洗, 40 加强洗/顽渍洗`,
}

const readModes = (list: string): Table =>
  Object.fromEntries(list.split(/,\s+/).map(mode => mode.split(/ (.*)/)))

/** The programmes of each model, by their numbers. */
export const modesByModel: { readonly [model: string]: Table | undefined } = Object.fromEntries(
  Object.entries(modes).flatMap(([models, list]) =>
    models.split(', ').map(model => [model, readModes(list)]),
  ),
)

/** Returns the name of a programme, or its number if it has none. For "DEFAULT" machines, it depends on the network. */
export function modeName(model: string, mode: number, networkType: number) {
  const key = model === 'DEFAULT' ? `DEFAULT-${networkType}` : model
  return modesByModel[key]?.[mode] ?? mode
}

const programmes = (model: string) => options(modesByModel[model] ?? {})
const defaultProgrammes = options(readModes('1 标准, 2 快速, 3 大物, 4 单脱, 5 桶自洁'))

/** In price lists, these models have their own programmes. All others share the same list. */
const modelsWithOwnPrices = /^((QV|KR)-(SP6-5|WD8|WD13-5)|HAILE-SXG100-B1426UZ|HAI(ER|LE)-SXG90-B636UB)$/

/** Returns the programmes of a model that can have a price. */
export function programmesToPrice(model: string): Option<number>[] {
  if (model === 'DEFAULT') return programmes('DEFAULT-4')
  return modelsWithOwnPrices.test(model)
    ? programmes(model)
    : options(readModes('1 标准, 2 轻污/速洗/快速洗, 3 重污/大物, 4 单脱, 5 桶自洁'))
}

/** Returns the programmes for a new price list. Only some models have default prices. */
export function firstProgrammes(model: string): { name: string; value: number; price?: number }[] {
  if (/^((QV|KR)-SP6-5|KR-WP6-5)$/.test(model))
    return [
      { value: 4, name: '单脱', price: 1 },
      { value: 1, name: '标准', price: 2 },
      { value: 2, name: '轻污', price: 3 },
      { value: 3, name: '重污', price: 4 },
      { value: 5, name: '桶自洁', price: 1 },
    ]
  if (/^HAI(ER|LE)-SXB60-58RQ$/.test(model))
    return [...defaultProgrammes, ...options({ 6: '轻污', 7: '重污' })]
  return model === 'DEFAULT' || modelsWithOwnPrices.test(model) ? programmesToPrice(model) : defaultProgrammes
}

/** Returns the programmes for testing a model. */
export function programmesToTest(model: string): Option<number>[] {
  const modelProgrammes = programmes(model === 'DEFAULT' ? 'DEFAULT-4' : model)
  if (!modelProgrammes.length) return defaultProgrammes
  return /^HAI(ER|LE)-/.test(model)
    ? [...modelProgrammes, { name: '深度桶自洁', value: 128 }]
    : modelProgrammes
}

const levels = (...codes: number[]) => options(EnumTempLevel, { codes })

/** Returns the temperatures of a dryer that can have a price. */
export function levelsToPrice(model: string) {
  if (/^(QV|KR)-DD6$/.test(model)) return levels(2, 4)
  return isFourLevels(model) ? levels(1, 2, 3, 4) : levels(2, 3, 4)
}

const isFourLevels = (model: string) =>
  /^((QV|KR)-DD13-5|HAIER-SGDZ13\.6-5107UB|HAILE-SGDZ136-5108UB|HAI(ER|LE)-SGDN90-636UB)$/.test(model)

/** Returns the temperatures and default prices for a new price list. Undefined if the model is unknown. */
export const firstLevels = (model: string) =>
  /^(QV|KR)-DD(6|8)$/.test(model) || isFourLevels(model)
    ? levelsToPrice(model).map(({ name, value: temp_level }) => ({
        temp_level,
        price: { 1: 0.7, 2: 0.8, 3: 0.9, 4: 1 }[temp_level]!,
        value: 10,
        name,
      }))
    : undefined

/** Returns the temperatures for testing a dryer. */
export function levelsToTest(model: string) {
  if (model === 'QV-DD6') return levels(2, 4)
  return model === 'QV-DD13-5' ? levels(1, 2, 3, 4) : levels(2, 3, 4)
}

/** Whether a test of this model has to be ended by resetting the machine. */
export const endsByReset = (model: string) =>
  /^(QV|KR)-(WP6-5|WPD6-5|WD13-5|WD8|DD13-5|DD6|DD8|SP6-5)$/.test(model)
