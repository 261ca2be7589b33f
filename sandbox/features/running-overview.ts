// The totals of a device since it went online.
import type { GetDeviceRunningOverview } from '../../src/api/device'
import { answer, needs } from '../answer'
import { integer } from '../fields'
import { daysAgo, sum, sumMoney } from '../seed'
import { rowOf } from './device-records'
import { deviceOf } from './devices'
import { maintenanceOf } from './maintenance'
import { PRICES, purifierReport, PURIFIER_MODE } from './purifiers'
import { totalUsage } from './usage'
import { workOrdersOf } from './work-orders'

// Gathers the totals of one device from its usage, its work orders and its maintenance records.
// For devices in purifier mode it also sums the daily purifier reports, from which the water
// volumes, the profit and the cost are derived. For other devices the list of days stays empty.
answer<typeof GetDeviceRunningOverview>()(
  'deviceRunningOverview',
  { device_id: integer },
  needs(20, ({ fields: { device_id }, project }) => {
    const device = deviceOf(project, device_id)
    const { createat, device_mode } = rowOf(project, device)
    const usage = totalUsage(project, device)
    const { total_consume_count, total_consume_money, avg_consume_money, total_consume_energy } = usage
    const days = device_mode === PURIFIER_MODE ? purifierReport(project, device_id, createat, daysAgo(0)) : []
    const refilledLitres = sum(days, day => day.TotalRawwaterReplenishment)
    // The rate in the response is a percentage of the refilled water: 30 litres wasted of 120
    // gives 25. If nothing was refilled, the rate is 0 instead of the result of a division by
    // zero.
    const wastedLitres = sum(days, day => day.TotalWastewaterVolume)
    const profit = sumMoney(days, day => day.Profit)
    const waterMoney = PRICES.litre * refilledLitres
    // Without reports, the length 0 itself becomes the cost; otherwise the whole income would
    // appear as cost. With reports, an income of 100 and a profit of 30 give a cost of 70. If the
    // water accounts for 20 of that, the remaining 50 are reported as the money for energy.
    const cost = days.length && total_consume_money - profit
    return {
      device_create_at: createat,
      total_consume_count,
      total_consume_money,
      avg_consume_money,
      repair_total_count: workOrdersOf(project).filter(
        ({ order_type, device_addr }) => !order_type && device_addr === device_id,
      ).length,
      maintain_count: maintenanceOf(project).filter(record => record.device_id === device_id).length,
      total_consume_energy,
      total_consume_energy_money: cost - waterMoney,
      total_refill_water_volume: refilledLitres,
      total_refill_water_volume_money: waterMoney,
      total_consume_water_volume: refilledLitres - wastedLitres,
      total_waste_water_volume: wastedLitres,
      total_waste_water_volume_rate: refilledLitres && (100 * wastedLitres) / refilledLitres,
      total_cost_money: cost,
      total_profit_money: profit,
    }
  }),
)
