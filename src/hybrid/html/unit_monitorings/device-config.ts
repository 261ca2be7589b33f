// How each kind of device is drawn. Positions are in px, relative to the top left corner of the device.
export type Point = readonly [x: number, y: number]

interface Kind {
  size: Point
  title?: string
  label?: Point
  /** The position of the badge that shows the device's state. */
  badge?: Point
  /** If the device is rotated, its switch is moved by this, minus the size of the device. */
  turnedSwitch?: Point
  /**
   * The points where pipes and cables are connected, for each rotation by 90°. They are fractions of the size of the
   * unrotated device. Layouts refer to a point by its index.
   */
  anchorPoints?: readonly string[]
}

export const DeviceConfig: Record<string, Kind | undefined> = {
  ammeter: { title: '电流表', size: [120, 60], label: [12, -12] },
  water_supply_pump: {
    title: '循环泵',
    size: [70, 128],
    label: [12, -12],
    badge: [26, 103],
    turnedSwitch: [-70, -15],
    anchorPoints: [
      '0,0.86 1,0.86 0.5,1',
      '-1.58,0 -1.85,0.28 -1.58,0.54',
      '0,-0.86 -0.5,-1 -1,-0.86',
      '1.58,0 1.85,-0.28 1.58,-0.54',
    ],
  },
  water_temperature_gauge: {
    title: '水温表',
    size: [157, 87],
    label: [40, 100],
    badge: [110, 90],
    anchorPoints: ['0,0.67 1,0.67', '-0.37,0 -0.37,1.8', '0,-0.67 -1,-0.67', '0.37,0 0.37,-1.8'],
  },
  water_tank: {
    title: '水箱检测',
    size: [358, 303],
    label: [152, -15],
    badge: [220, -25],
    anchorPoints: [
      '0,0.7 1,0.7 0,0.7 1,0.7 0,0.6 1,0.6 0,0.4 1,0.4 0.9,0.85 0.1,0.85 0.2,0.89 0.8,0.89 0.7,0.925 0.3,0.925 0.65,0.98 0.45,0.98 0.5,1',
      '-0.45,0 -0.45,1.18 -0.52,0 -0.52,1.18 -0.61,0 -0.61,1.18 -0.68,0 -0.68,1.18 -0.725,0.12 -0.725,1.06 -0.755,0.24 -0.755,0.94 -0.79,0.36 -0.79,0.82 -0.82,0.48 -0.82,0.7 -0.84,0.6',
      '0,-0.8 -1,-0.8 0,-0.7 -1,-0.7 0,-0.6 -1,-0.6 0,-0.5 -1,-0.5 -0.9,-0.85 -0.1,-0.85 -0.8,-0.89 -0.2,-0.89 -0.7,-0.925 -0.3,-0.925 -0.6,-0.96 -0.4,-0.96 -0.5,-1',
      '0.45,0 0.45,-1.18 0.52,0 0.52,-1.18 0.61,0 0.61,-1.18 0.68,0 0.68,-1.18 0.725,-0.12 0.725,-1.06 0.755,-0.24 0.755,-0.94 0.79,-0.36 0.79,-0.82 0.82,-0.48 0.82,-0.7 0.84,-0.6',
    ],
  },
  electricity_meter: {
    title: '电表',
    size: [121, 101],
    label: [12, -15],
    badge: [75, -25],
    anchorPoints: ['0.29,1 0.71,1', '-0.83,0.38 -0.83,0.82', '-0.29,-1 -0.71,-1', '0.83,-0.38 0.83,-0.82'],
  },
  voltmeter: {
    title: '水压表',
    size: [111, 148],
    label: [22, -15],
    badge: [85, -25],
    anchorPoints: ['0.5,1', '-1.34,0.375', '-0.5,-1', '1.34,-0.375'],
  },
  valve: {
    title: '补水阀门',
    size: [62, 62],
    label: [5, -15],
    turnedSwitch: [-10, -10],
    anchorPoints: ['0,0.5 1,0.5', '-0.5,1 -0.5,0', '0,-0.5 -1,-0.5', '0.5,-1 0.5,0'],
  },
  air_energy: {
    title: '空气能',
    size: [155, 161],
    label: [32, -20],
    badge: [100, -30],
    turnedSwitch: [60, 100],
    anchorPoints: [
      '0.15,0.92 0.45,0.96 0,0.7',
      '-0.96,0.15 -1,0.45 -0.7,0',
      '-0.15,-0.92 -0.45,-0.96 0,-0.7',
      '0.96,-0.15 1,-0.45 0.7,0',
    ],
  },
  water_meter: {
    title: '水表',
    size: [207, 90],
    label: [62, 105],
    badge: [130, 95],
    anchorPoints: ['0,0.5 1,0.5', '-0.22,0 -0.22,2.28', '0,-0.5 -1,-0.5', '0.22,0 0.22,-2.28'],
  },
  tee_pipe: {
    size: [80, 50],
    anchorPoints: [
      '0,0.7 1,0.7 0.5,0',
      '-0.44,0 0,0.8 -0.44,1.6',
      '0,-0.7 -1,-0.7 -0.5,0',
      '0.44,0 0,-0.8 0.44,-1.6',
    ],
  },
  left_top_pipe: {
    size: [50, 50],
    anchorPoints: ['1,0.32 0.32,1', '-0.32,1 -1,0.32', '-1,-0.32 -0.32,-1', '0.32,-1 1,-0.32'],
  },
  right_top_pipe: {
    size: [50, 50],
    anchorPoints: ['0,0.32 0.68,1', '-0.32,0 -1,0.68', '0,-0.32 -0.68,-1', '0.32,-0.32 1,-0.68'],
  },
  right_bottom_pipe: {
    size: [50, 50],
    anchorPoints: ['0.68,0 0,0.68', '-0.68,0 0,0.68', '-0.68,0 0,-0.68', '0.68,0 0,-0.68'],
  },
  left_bottom_pipe: {
    size: [50, 50],
    anchorPoints: ['0.32,0 1,0.68', '0,0.32 -0.68,1', '-0.32,0 -1,-0.68', '0,-0.32 0.68,-1'],
  },
}
