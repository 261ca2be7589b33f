// Translation, rotation and scaling with 3×3 matrices. Their nine numbers are listed column by column.
export type Matrix = readonly number[]

type Action =
  | readonly ['t', x: number, y: number]
  | readonly ['s', x: number, y: number]
  /** In radians, clockwise. */
  | readonly ['r', angle: number]
  | readonly ['m', matrix: Matrix]

const IDENTITY: Matrix = [1, 0, 0, 0, 1, 0, 0, 0, 1]

function matrixOf([kind, ...values]: Action): Matrix {
  if (kind === 'm') return values[0] as Matrix
  const [a, b] = values as number[]
  if (kind === 't') return [1, 0, 0, 0, 1, 0, a, b, 1]
  if (kind === 's') return [a, 0, 0, 0, b, 0, 0, 0, 1]
  if (kind === 'r') return [Math.cos(a), Math.sin(a), 0, -Math.sin(a), Math.cos(a), 0, 0, 0, 1]
  return IDENTITY
}

/** Returns the matrix that first applies `before`, and then one action after the other. */
export const transform = (before: Matrix = IDENTITY, actions: readonly Action[] = []): Matrix =>
  actions.map(matrixOf).reduce(
    (first, then) =>
      first.map((_, index) => {
        const [row, column] = [index % 3, index - (index % 3)]
        return [0, 1, 2].reduce((sum, i) => sum + then[row + 3 * i] * first[column + i], 0)
      }),
    [...before],
  )

/** The matrix for SVG, which omits the last row. */
export const toSvg = ([a, b, , c, d, , x, y]: Matrix) => `matrix(${[a, b, c, d, x, y]})`
