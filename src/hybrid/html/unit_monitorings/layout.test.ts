/*
 * Checks matrix composition by itself, then the pipe ends and switch rotations derived from it,
 * and finally how encoded JSON becomes a layout in spite of bad fields.
 */
import { encodeURI as encode } from 'js-base64'
import { expect, test } from 'vitest'
import { endsOf, readLayout, turnOf, type PlantNode, type UnitLayout } from './layout'
import { transform } from './matrix'

/**
 * Rounding hides floating-point residue such as cos(π/2) ≈ 6e-17. Adding 0 turns -0 into 0,
 * because `toEqual` treats the two as different.
 */
const roundAll = (numbers: readonly number[]) => numbers.map(number => Math.round(number * 1000) / 1000 + 0)

test.each<[string, Parameters<typeof transform>, number[]]>([
  ['without actions, the matrix stays the same', [], [1, 0, 0, 0, 1, 0, 0, 0, 1]],
  [
    'a shape is rotated first, and moved then',
    [
      undefined,
      [
        ['r', Math.PI / 2],
        ['t', 5, 7],
      ],
    ],
    [0, 1, 0, -1, 0, 0, 5, 7, 1],
  ],
  [
    'zooming a shape that was moved also scales its distance',
    [[1, 0, 0, 0, 1, 0, 5, 7, 1], [['s', 2, 3]]],
    [2, 0, 0, 0, 3, 0, 10, 21, 1],
  ],
  [
    'a shape can be transformed by another matrix',
    [[1, 0, 0, 0, 1, 0, 5, 7, 1], [['m', [0, 1, 0, -1, 0, 0, 0, 0, 1]]]],
    [0, 1, 0, -1, 0, 0, -7, 5, 1],
  ],
  ['an unknown action is ignored', [undefined, [['x', 5] as never]], [1, 0, 0, 0, 1, 0, 0, 0, 1]],
])('%s', (_, args, expected) => expect(roundAll(transform(...args))).toEqual(expected))

test('if a pump is rotated, its pipes and its switch follow', () => {
  const pump = {
    name: 'water_supply_pump',
    x: 500,
    y: 300,
    size: [70, 128],
    anchorPoints: [[0, 0.86]],
  } as const
  const pieces = [
    { ...pump, id: 'water_supply_pump_1', type: 'device_node', rotationDegrees: 180 },
    { id: 'water_supply_pump_1_switch', type: 'switch_node', x: 0, y: 0, size: [0, 0] },
    { ...pump, id: 'water_supply_pump_2' },
  ]
  const layout = { nodes: pieces as unknown as PlantNode[], edges: [] } satisfies UnitLayout
  const pipe = { id: '', name: 'hot_pipe', source: pieces[0].id, target: pieces[2].id, sourceAnchor: 1 }
  // The turned pump ignores its own `anchorPoints` and uses the configured ones for two quarter
  // turns. The other pump isn't turned, so its own point counts: 300 + 0.86 × 128 = 410.08.
  expect(endsOf(pipe, layout)!.map(roundAll)).toEqual([
    [465, 172],
    [500, 410.08],
  ])
  // The switch gets a single quarter turn, even though its pump is turned by 180°. It is moved by
  // the configured offset minus the pump's size: -70 - 70 = -140 and -15 - 128 = -143.
  expect(roundAll(turnOf(layout.nodes[1], layout))).toEqual([0, 1, 0, -1, 0, 0, -140, -143, 1])
  expect(endsOf({ ...pipe, target: 'gone' }, layout)).toBeUndefined()
})

test("a node with invalid fields doesn't affect the others", () => {
  const nodes = [
    { id: 'a', name: 'valve', x: '5', size: 7, anchorPoints: [5], rotationDegrees: 'x', label: 1 },
    { id: 'b', name: 'ammeter', x: 100, y: 50, rotationDegrees: 180 },
    'c',
    null,
  ]
  const layout = readLayout(encode(JSON.stringify({ nodes, edges: ['d', null] })))!
  // The second node has no connection points, so the pipe leads to its centre.
  expect(endsOf({ id: '', name: '', source: 'a', target: 'b' }, layout)!.map(roundAll)).toEqual([
    [5, 0],
    [40, 20],
  ])
  // `null` is dropped from the list, whereas 'c' stays as a node with an empty label.
  expect(layout.nodes.map(({ label }) => label)).toEqual(['1', '电流表', ''])
})

test.each(['', '%%%', encode('null'), encode('{}'), encode('{"nodes":[]}')])(
  'the text %o contains no diagram',
  text => expect(readLayout(text)).toBeUndefined(),
)
