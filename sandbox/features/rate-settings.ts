// Settings for all devices of one kind in a project. A new project has none yet.
import type {
  GetBleDeviceParameters,
  GetWirelessDeviceRate,
  SaveBleDeviceParameters,
  SaveWirelessDeviceRate,
  SendWirelessDeviceRate,
} from '../../src/api/rate-setting'
import { answer, needs } from '../answer'
import { isEmpty } from '../data'
import { bit, optional, record, type Field } from '../fields'
import { refuse } from '../protocol'
import { perProject } from '../seed'

/**
 * Makes a field that returns the number, or undefined to reject the value. Both limits are
 * included. The pattern admits digits only, so "-1", "1.5" and "1e3" fail. It also stops an empty
 * string, which Number would turn into 0 and which would then pass within(0, 2).
 */
const within =
  (min: number, max: number): Field<number> =>
  value =>
    /^\d+$/.test(String(value)) && Number(value) >= min && Number(value) <= max ? Number(value) : undefined

/** Accepts a price above 0 with a limited number of decimals. It is stored as text, exactly as it was sent. */
const price =
  (max: number, decimals: number): Field<string> =>
  value =>
    Number(value) > 0 && Number(value) <= max && Number(Number(value).toFixed(decimals)) === Number(value)
      ? String(value)
      : undefined

const ble = record({
  price: price(60_000, 3),
  value: within(1, 60_000),
  pulse: within(1, 32_767),
  charge_mode: within(0, 2),
  charge_unit: within(0, 3),
  ble_modify_rate: bit,
  enable_display_rate: bit,
  enable_ble_often_open: bit,
  enable_valve_shutoff: bit,
  timeout: within(5, 1200),
  enable_holzer: bit,
  holzer: optional(within(0, 255)),
  enable_button: bit,
})

const offline = record({
  consume_switch: bit,
  max_consume_count: within(1, 255),
  unit_money: price(999_999.99, 3),
  max_consume_value: within(1, 2_147_483_647),
  unit_pulse: within(1, 32_767),
  consume_mode: within(0, 2),
})

/**
 * Both parts are optional, so an empty project answers undefined until something is saved. The
 * save calls assign to this stored object, and later reads see the change.
 */
const settingsOf = perProject(
  'rate settings',
  (_, project): { ble?: ReturnType<typeof ble>; offline?: ReturnType<typeof offline> } =>
    isEmpty(project)
      ? {}
      : {
          ble: {
            price: '0.035',
            value: 1,
            pulse: 450,
            charge_mode: 0,
            charge_unit: 0,
            ble_modify_rate: 1,
            enable_display_rate: 1,
            enable_ble_often_open: 0,
            enable_valve_shutoff: 1,
            timeout: 180,
            enable_holzer: 0,
            holzer: 20,
            enable_button: 1,
          },
          offline: {
            consume_switch: 0,
            max_consume_count: 20,
            unit_money: '0.05',
            max_consume_value: 100,
            unit_pulse: 450,
            consume_mode: 0,
          },
        },
)

answer<typeof GetBleDeviceParameters>()(
  'getBledeviceparamenters',
  {},
  needs(46, ({ project }) => settingsOf(project).ble),
)
answer<typeof SaveBleDeviceParameters>()(
  'saveBledeviceparamenters',
  { bledeviceparamenters: ble },
  needs(46, ({ fields: { bledeviceparamenters }, project }) => {
    const { enable_holzer, holzer } = bledeviceparamenters
    // Refuses when exactly one of the two is there. Switch 1 without holzer compares true with
    // true, and switch 0 with holzer 20 compares false with false, so both are refused. Switch 1
    // with 20, or switch 0 without a value, passes.
    if ((holzer === undefined) === !!enable_holzer) refuse('error_args', 'holzer comes with its switch only')
    const settings = settingsOf(project)
    // Merging keeps a stored value whose key the new object lacks. If nothing was saved before,
    // spreading undefined adds nothing.
    settings.ble = { ...settings.ble, ...bledeviceparamenters }
  }),
)

answer<typeof GetWirelessDeviceRate>()(
  'getWirelessDeviceRate',
  {},
  needs(46, ({ project }) => settingsOf(project).offline),
)
answer<typeof SaveWirelessDeviceRate>()(
  'saveWirelessDeviceRate',
  { wirelessdevicerate: offline },
  needs(46, ({ fields: { wirelessdevicerate }, project }) => {
    // Any mode other than 0 needs a unit_pulse of exactly 1. Mode 0 with 450 passes, while mode 1
    // with 450 is refused.
    if (wirelessdevicerate.consume_mode && wirelessdevicerate.unit_pulse !== 1)
      refuse('error_args', 'only what is metered has pulses')
    // Replaces the whole object, which loses nothing because all fields of this record are
    // required.
    settingsOf(project).offline = wirelessdevicerate
  }),
)
// Depends on an earlier save, or on the initial settings: with nothing stored it refuses. The
// settings in the request have to be valid, but they are not stored here.
answer<typeof SendWirelessDeviceRate>()(
  'sendWirelessDeviceRate',
  { wirelessdevicerate: offline },
  needs(46, ({ project }) => void (settingsOf(project).offline ?? refuse('error_rate_not_exists'))),
)
