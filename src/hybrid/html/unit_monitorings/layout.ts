// Reads the layout of a plant's diagram from the server's data, and calculates the positions of nodes and pipes.
import { decode } from 'js-base64'
import { toList, toRecord } from '@/utils/values'
import { DeviceConfig, type Point } from './device-config'
import { transform, type Matrix } from './matrix'

export interface UnitInfo {
  UnitName?: string
  /** A `UnitLayout` as JSON in URL-safe Base64. */
  DeviceConfig?: string
}

/** The index of a sensor channel among those of the same kind. Empty if there is none. */
export type Index = number | ''

export interface PlantNode {
  id: string
  /** Missing if the node is only a picture. */
  type?: 'device_node' | 'switch_node' | 'tee_pipe' | 'anchorPoints'
  /** The key in `DeviceConfig`. */
  name: string
  label: string
  img?: string
  /** The top left corner of the node, around which it is rotated. */
  x: number
  y: number
  size: Point
  anchorPoints?: Point[]
  /** Clockwise: 0, 90, 180 or 270. */
  rotationDegrees?: number
  adc_value?: Index
  temperature?: Index
  /** In metres. */
  tank_height?: number
  electricity_meter?: Index
  electricity_array?: number
  water_meter?: Index
  water_electricity_array?: number
}

interface Pipe {
  id: string
  name: string
  source: string
  target: string
  sourceAnchor?: number
  targetAnchor?: number
}

export interface UnitLayout {
  nodes: PlantNode[]
  edges: Pipe[]
}

const toNumber = (value: unknown) => Number(value) || 0

function toPoint(value: unknown): Point {
  const [x, y] = toList(value)
  return [toNumber(x), toNumber(y)]
}

/**
 * Returns undefined if the text contains no layout. Invalid fields of a node are replaced, so that the others can still
 * be shown.
 */
export function readLayout(text = ''): UnitLayout | undefined {
  try {
    const { nodes, edges } = toRecord<UnitLayout>(JSON.parse(decode(text)))
    const validNodes = toList<Partial<PlantNode>>(nodes).map(node => {
      const { size = [0, 0], title } = DeviceConfig[node.name ?? ''] ?? {}
      return {
        ...node,
        label: String(node.label ?? title ?? ''),
        x: toNumber(node.x),
        y: toNumber(node.y),
        size: node.size ? toPoint(node.size) : size,
        anchorPoints: node.anchorPoints && toList(node.anchorPoints).map(toPoint),
      } as PlantNode
    })
    return validNodes.length ? { nodes: validNodes, edges: toList(edges) } : undefined
  } catch {
    return undefined
  }
}

/** The number of clockwise rotations by 90°, from 0 to 3. */
const turnsOf = ({ rotationDegrees = 0 }: PlantNode) => Math.round(rotationDegrees / 90) & 3
const rotationMatrix = (node: PlantNode) => transform(undefined, [['r', (turnsOf(node) * Math.PI) / 2]])

/** Returns the rotation of a node around its corner. A switch is rotated and moved together with its device. */
export function turnOf(node: PlantNode, { nodes }: UnitLayout): Matrix {
  if (node.type !== 'switch_node') return rotationMatrix(node)
  const device = nodes.find(({ id }) => id + '_switch' === node.id)
  if (!device || !turnsOf(device)) return transform()
  const [width, height] = device.size
  const switchOffset = DeviceConfig[device.name]?.turnedSwitch
  return transform(undefined, [
    ['r', Math.PI / 2],
    switchOffset ? ['t', switchOffset[0] - width, switchOffset[1] - height] : ['t', width, height],
  ])
}

/** Returns the point where a pipe is connected to a node. If the node has no such point, this is its centre. */
function connectionPoint(node: PlantNode, anchor = 0): Point {
  const turns = turnsOf(node)
  const defaultPoints = DeviceConfig[node.name]?.anchorPoints?.[turns]
    ?.split(' ')
    .map(point => point.split(',').map(Number))
  const points = turns ? defaultPoints : (node.anchorPoints ?? defaultPoints)
  const [width, height] = node.size
  const anchorPoint = points?.[anchor]
  if (anchorPoint) return [node.x + anchorPoint[0] * width, node.y + anchorPoint[1] * height]
  const centre = transform(undefined, [
    ['t', width / 2, height / 2],
    ['m', rotationMatrix(node)],
    ['t', node.x, node.y],
  ])
  return [centre[6], centre[7]]
}

/** Returns both ends of a pipe or cable. Undefined if one of its nodes is missing. */
export function endsOf({ source, target, sourceAnchor, targetAnchor }: Pipe, { nodes }: UnitLayout) {
  const [from, to] = [source, target].map(end => nodes.find(({ id }) => id === end))
  return from && to && [connectionPoint(from, sourceAnchor), connectionPoint(to, targetAnchor)]
}
