// The pages of the dashboard, by their routes.
import type { Component } from 'vue'

type Page = () => Promise<{ default: Component }>

// These pages have several routes, and show different data for each.
const water: Page = () => import('./pages/WaterAnalysis/WaterAnalysis.vue')
const alarms: Page = () => import('./pages/Alarms/Alarms.vue')

export const routes: Record<string, Page> = {
  test: () => import('./pages/Test.vue'),
  // For developers who add a page; see main.ts.
  ...(import.meta.env.DEV && { example: () => import('./pages/Example.vue') }),

  // Finance
  financeOperateManage: () => import('./pages/FinanceOperateManage/FinanceOperateManage.vue'),
  capitalFlow: () => import('./pages/CapitalFlow/CapitalFlow.vue'),
  incomeExpenditureDetails: () => import('./pages/CapitalFlow/IncomeExpenditureDetails.vue'),

  // Devices and their water
  dataAnalysisTemperature: water,
  dataAnalysisWater: water,
  deviceDetail: () => import('./pages/DeviceDetail/DeviceDetail.vue'),
  deviceRunLog: () => import('./pages/DeviceRunLog.vue'),

  // Alarms
  warningPrompt: alarms,
  buildingWarningPrompt: alarms,
  floorWarningPrompt: alarms,
  deviceWarningDetail: () => import('./pages/Alarms/DeviceWarningDetail.vue'),

  // Hot-water units
  unitMonitoring: () => import('./pages/UnitMonitoring.vue'),
  costControl: () => import('./pages/CostControl.vue'),

  // In landscape
  horizontalScreen: () => import('./pages/HorizontalScreen.vue'),
  tableFullScreen: () => import('./pages/TableFullScreen.vue'),
}

export const notFound: Page = () => import('./pages/NotFound.vue')
