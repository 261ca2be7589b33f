// The dashboard's pages, by the routes that the app opens them with.
import { h, type Component } from 'vue'

type Page = () => Promise<{ default: Component }>

/** An empty page stands in while the page itself is still to come. */
const soon =
  (title: string): Page =>
  async () => {
    const { default: Soon } = await import('./pages/Soon.vue')
    return { default: () => h(Soon, { title }) }
  }

/** One page for what is known of the water: how warm it was, or how fast it ran. */
const waterPage =
  (kind: 'temperature' | 'velocity'): Page =>
  async () => {
    const [{ default: WaterAnalysis }, kinds] = await Promise.all([
      import('./pages/WaterAnalysis/WaterAnalysis.vue'),
      import('./pages/WaterAnalysis/water'),
    ])
    return { default: () => h(WaterAnalysis, { of: kinds[kind] }) }
  }

export const routes: Record<string, Page> = {
  test: () => import('./pages/Test.vue'),
  // The one that CONTRIBUTING.md shows.
  ...(import.meta.env.DEV && { example: () => import('./pages/Example.vue') }),

  // Finance
  financeOperateManage: soon('财务运营管理'),
  capitalFlow: soon('资金流水'),
  incomeExpenditureDetails: soon('收支明细'),

  // Devices and their water
  dataAnalysisTemperature: waterPage('temperature'),
  dataAnalysisWater: waterPage('velocity'),
  deviceDetail: soon('设备详情'),
  deviceRunLog: soon('运行日志'),

  // Alarms
  warningPrompt: soon('楼栋预警'),
  buildingWarningPrompt: soon('楼栋预警统计'),
  floorWarningPrompt: soon('楼层预警列表'),
  deviceWarningDetail: soon('预警详情'),

  // Hot-water units
  unitMonitoring: soon('机组总览'),
  costControl: soon('能源成本设置'),

  // In landscape
  horizontalScreen: () => import('./pages/HorizontalScreen.vue'),
  tableFullScreen: soon('统计表格'),
}

export const notFound: Page = () => import('./pages/NotFound.vue')
