// The diagram of a hot-water plant and its sensor values. In the sample plant, a heat pump heats the water of the first
// tank. The second tank supplies the buildings, and the water that returns from there flows back into it.
import type { GetPlantDiagram } from '../../src/api/unit'
import type { PlantNode, UnitInfo } from '../../src/hybrid/html/unit_monitorings/layout'
import { answer, needs } from '../answer'
import { integer } from '../fields'
import { refuse, urlSafe } from '../protocol'
import { noise } from '../seed'
import { hasSensors, monitorOf } from './units'

type Point = number[]

/** The size and the connection points of each kind of node. */
const kinds: Record<string, [size: Point, points: string]> = {
  ammeter: [[120, 60], '0.5,0 0.5,1'],
  water_supply_pump: [[70, 128], '0,0.86 1,0.86 0.5,1'],
  water_temperature_gauge: [[157, 87], '0,0.67 1,0.67'],
  water_tank: [
    [358, 303],
    '0,0.7 1,0.7 0,0.7 1,0.7 0,0.6 1,0.6 0,0.4 1,0.4 0.9,0.85 0.1,0.85 0.2,0.89 0.8,0.89 0.7,0.925 0.3,0.925',
  ],
  electricity_meter: [[121, 101], '0.29,1 0.71,1'],
  voltmeter: [[111, 148], '0.5,1'],
  valve: [[62, 62], '0,0.5 1,0.5'],
  air_energy: [[155, 161], '0.15,0.92 0.45,0.96 0,0.7'],
  water_meter: [[207, 90], '0,0.5 1,0.5'],
  tee_pipe: [[80, 50], '0,0.7 1,0.7 0.5,0'],
  left_top_pipe: [[50, 50], '1,0.32 0.32,1'],
  right_bottom_pipe: [[50, 50], '0.68,0 0,0.68'],
  left_bottom_pipe: [[50, 50], '0.32,0 1,0.68'],
  cold_water_pipe: [[80, 26], '0,0.5 1,0.5'],
}

/** Creates a node of the diagram. Its id begins with its kind. */
function createNode(id: string, x: number, y: number, extraFields: Partial<PlantNode> = {}) {
  const name = id.replace(/_\d$/, '')
  const [size, points] = kinds[name]
  const type = name.endsWith('_pipe') ? (name === 'cold_water_pipe' ? undefined : 'tee_pipe') : 'device_node'
  const anchorPoints = points.split(' ').map(point => point.split(',').map(Number))
  return { id, type, name, x, y, size, anchorPoints, img: `/img/${name}.svg`, ...extraFields }
}

const switchOf = (id: string, x: number, y: number) => ({ id: id + '_switch', type: 'switch_node', x, y })
/** A small circle, for the corner of a cable or an open end. */
const marker = (id: string, x: number, y: number) => ({ id, type: 'anchorPoints', x, y, size: [0, 0] })

const nodes = [
  // Electricity
  createNode('electricity_meter_1', -65, 0, { label: '总电表', electricity_meter: 0 }),
  createNode('ammeter_1', -90, 130, { label: '电流表', adc_value: 7 }),
  marker('corner', -30, 337.7),
  // Heating
  createNode('air_energy_1', 0, 225, { label: '空气能' }),
  switchOf('air_energy_1', 85, 394),
  createNode('left_bottom_pipe_1', 53.75, 408),
  createNode('left_bottom_pipe_2', 7.25, 566),
  createNode('water_supply_pump_1', 170, 490, { label: '循环泵' }),
  switchOf('water_supply_pump_1', 171, 626),
  createNode('right_bottom_pipe_1', 313.4, 566),
  createNode('water_tank_1', 240, 230, { label: '加热水箱', adc_value: 0, temperature: 1, tank_height: 2.5 }),
  // Fresh water
  createNode('cold_water_pipe_1', 570, 120),
  createNode('valve_1', 480, 102, { label: '补水阀门' }),
  switchOf('valve_1', 477, 172),
  createNode('water_meter_1', 240, 88, { label: '补水水表', water_meter: 0 }),
  createNode('left_top_pipe_1', 178, 117),
  createNode('left_bottom_pipe_3', 178, 317.2),
  // Between the tanks
  createNode('valve_2', 642, 411, { label: '连通阀' }),
  switchOf('valve_2', 639, 481),
  // Supply
  createNode('water_tank_2', 748, 230, { label: '供水水箱', adc_value: 2, temperature: 3, tank_height: 2.5 }),
  createNode('left_bottom_pipe_4', 803.6, 566),
  createNode('water_temperature_gauge_1', 890, 541.7, { label: '供水温度', adc_value: 4 }),
  createNode('water_supply_pump_2', 1110, 490, { label: '供水泵' }),
  switchOf('water_supply_pump_2', 1111, 626),
  createNode('tee_pipe_1', 1233, 565),
  createNode('voltmeter_1', 1217.5, 307, { label: '供水压力', adc_value: 6 }),
  marker('supply', 1370, 600),
  // Return
  marker('return', 1370, 133),
  createNode('water_temperature_gauge_2', 1010, 74.7, { label: '回水温度', adc_value: 5 }),
  createNode('left_top_pipe_2', 686, 117),
  createNode('valve_3', 671, 272, { label: '回水阀', rotationDegrees: 270 }),
  switchOf('valve_3', 711, 279),
  createNode('left_bottom_pipe_5', 686, 317.2),
]

/** The connections of each kind. Each end is the id of a node and the index of its connection point. */
const pipes: Record<string, string[]> = {
  cable: ['electricity_meter_1:0 ammeter_1:0', 'ammeter_1:1 corner:0', 'corner:0 air_energy_1:2'],
  hot_pipe: [
    'air_energy_1:1 left_bottom_pipe_1:0',
    'left_bottom_pipe_1:1 water_tank_1:0',
    'water_tank_1:1 valve_2:0',
    'valve_2:1 water_tank_2:0',
    'water_tank_2:10 left_bottom_pipe_4:0',
    'left_bottom_pipe_4:1 water_temperature_gauge_1:0',
    'water_temperature_gauge_1:1 water_supply_pump_2:0',
    'water_supply_pump_2:1 tee_pipe_1:0',
    'tee_pipe_1:2 voltmeter_1:0',
    'tee_pipe_1:1 supply:0',
  ],
  cold_pipe: [
    'water_tank_1:13 right_bottom_pipe_1:0',
    'right_bottom_pipe_1:1 water_supply_pump_1:1',
    'water_supply_pump_1:0 left_bottom_pipe_2:1',
    'left_bottom_pipe_2:0 air_energy_1:0',
    'cold_water_pipe_1:0 valve_1:1',
    'valve_1:0 water_meter_1:1',
    'water_meter_1:0 left_top_pipe_1:0',
    'left_top_pipe_1:1 left_bottom_pipe_3:0',
    'left_bottom_pipe_3:1 water_tank_1:6',
    'return:0 water_temperature_gauge_2:1',
    'water_temperature_gauge_2:0 left_top_pipe_2:0',
    'left_top_pipe_2:1 valve_3:0',
    'valve_3:1 left_bottom_pipe_5:0',
    'left_bottom_pipe_5:1 water_tank_2:6',
  ],
}

const edges = Object.entries(pipes).flatMap(([name, all]) =>
  all.map(ends => {
    const [[source, sourceAnchor], [target, targetAnchor]] = ends.split(' ').map(end => end.split(':'))
    const anchors = { sourceAnchor: Number(sourceAnchor), targetAnchor: Number(targetAnchor) }
    return { id: ends, name, source, target, ...anchors }
  }),
)

// Checked against the type of the diagram's page, because the app passes this response on without reading it.
answer<() => Promise<UnitInfo[]>>()(
  'unit_info',
  { device_id: integer },
  needs(150, ({ fields, project }) => {
    const device = monitorOf(project, fields.device_id)
    const DeviceConfig = hasSensors(project, device) ? urlSafe(JSON.stringify({ nodes, edges })) : ''
    return [{ UnitName: device.device_name, DeviceConfig }]
  }),
)

/** Converts a temperature in ℃ to the raw value of a 12-bit A/D converter. */
const rawTemperature = (degrees: number) => {
  const ohms = 10_000 * Math.exp(3950 * (1 / (degrees + 273.15) - 1 / 298.15))
  return Math.round((4096 * 5100) / (ohms + 5100))
}
/** Converts a share of a sensor's range to the raw value. */
const rawShare = (share: number) => Math.round(496.5 + 1985.9 * share)

answer<typeof GetPlantDiagram.get_unit_data>()(
  'get_unit_data',
  { device_id: integer },
  needs(150, ({ fields, project }) => {
    const { device_id, status } = monitorOf(project, fields.device_id)
    if (status === 3) refuse('error_device_offline')
    const minute = Math.floor(Date.now() / 60_000)
    const vary = (value: number, at: number) => value * (0.98 + 0.04 * noise(device_id + at, minute))
    const rawValues = [
      rawShare(vary(1.9, 0) / 4),
      rawTemperature(vary(55, 1)),
      rawShare(vary(1.6, 2) / 4),
      rawTemperature(vary(52, 3)),
      rawTemperature(vary(50, 4)),
      rawTemperature(vary(42, 5)),
      rawShare(vary(0.36, 6)),
      rawShare(vary(0.287, 7)),
    ]
    return {
      ...Object.fromEntries(rawValues.map((rawValue, at) => [`adc_value_${at + 1}`, rawValue])),
      electricity_meter_1: 4211.37 + (minute % 10_000) / 10,
      water_meter_1: 836.42 + (minute % 1000) / 50,
      relay_status_1: 1,
      relay_status_2: 1,
    }
  }),
)
