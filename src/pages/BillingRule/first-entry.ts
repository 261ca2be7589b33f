// The default prices for a device group that is added to a charge rule.
import type { ChargeRuleEntry, ChargeUnit } from '@/api/charge-rule'
import type { DeviceGroupRow } from '@/api/device-group'
import { firstLevels, firstProgrammes } from '@/utils/laundry'
import { portsOf } from './childCpn/form'

/**
 * Returns just the fields that differ from the general defaults in `firstEntry`. Types with ports
 * return early and never reach the switch.
 */
function pricesOf({ device_type, device_model }: DeviceGroupRow): Partial<ChargeRuleEntry> {
  // Type 2 gives 端口1 to 端口3, type 4 gives two names, and other types give an empty list.
  const ports = Array.from({ length: portsOf(device_type) }, (_, at) => `端口${at + 1}`)
  if (ports.length)
    return { charge_group: ports.map(name => ({ name, price: 0.05, value: 1, temp_level: 0 })) }
  switch (device_type) {
    case 0:
      return { charge_units: [{ price: 0.05, threshold: 1, value: 1 }] }
    // With `fixed_value_enable` at 1, `kindOf` picks the package kind, so 180 is read as a
    // duration without a threshold.
    case 5:
      return {
        consume_unit_value: 3_600_000,
        charge_option: 'timing',
        fixed_value_enable: 1,
        // Packages. `value` is their duration in seconds, and they have no threshold. Once saved, they are in
        // `charge_group`.
        charge_units: [
          { price: 0.3, value: 180 },
          { price: 0.5, value: 300 },
          { price: 1, value: 600 },
        ] as ChargeUnit[],
      }
    default:
      // Programmes are used only if there are no levels for the model, which is also how an
      // unknown dryer gets them.
      return { charge_group: firstLevels(device_model) ?? firstProgrammes(device_model) }
  }
}

/**
 * `pricesOf` must be spread last to override the defaults: for type 5, `consume_unit_value` goes
 * from 30 to 3,600,000 and `charge_option` from metering to timing.
 */
export const firstEntry = (group: DeviceGroupRow): ChargeRuleEntry => ({
  device_group_id: String(group.id),
  device_group_name: group.name,
  device_model: group.device_model,
  device_type: group.device_type,
  charge_option: 'metering',
  settle_type: 'single',
  consume_unit_value: 30,
  charge_money: 1,
  charge_units: [],
  charge_group: [],
  deduction_mode: 0,
  fixed_value_enable: 0,
  free_threshold_enable: 0,
  free_value: 0,
  min_consume_enable: 0,
  min_consume_money: 0,
  min_consume_value: 0,
  trade_name: '',
  ...pricesOf(group),
})
