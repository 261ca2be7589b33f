// Draws the receipt of a payment, with the payee's name as a watermark.
import { linesOf, prepareCanvas } from './captioned-picture'

const WIDTH = 375
const MARGIN = 24
const LINE_HEIGHT = 24
const FONT = '15px sans-serif'

interface Receipt {
  title: string
  amount: string
  rows: { label: string; value: string }[]
  payee: string
}

/** Returns the drawing as a data URL. */
export function drawVoucher({ title, amount, rows, payee }: Receipt) {
  const canvas = document.createElement('canvas')
  const surface = canvas.getContext('2d')!
  surface.font = FONT
  // Each value follows its label. If it doesn't fit, it continues on the next line with the same indent.
  const entries = rows.map(({ label, value }) => {
    const indent = MARGIN + surface.measureText(label).width
    return { label, indent, lines: linesOf(surface, [...value], WIDTH - MARGIN - indent) }
  })
  const top = 140
  const height = top + entries.reduce((sum, { lines }) => sum + lines.length * LINE_HEIGHT + 8, MARGIN)
  prepareCanvas(surface, WIDTH, height)

  surface.fillStyle = '#333'
  surface.textAlign = 'center'
  surface.font = '16px sans-serif'
  surface.fillText(title, WIDTH / 2, 48)
  surface.font = 'bold 32px sans-serif'
  surface.fillText(amount, WIDTH / 2, 94)
  surface.textAlign = 'left'
  surface.font = FONT
  let baseline = top
  for (const { label, indent, lines } of entries) {
    surface.fillStyle = '#6b7285'
    surface.fillText(label, MARGIN, baseline)
    surface.fillStyle = '#333'
    lines.forEach((line, at) => surface.fillText(line, indent, baseline + at * LINE_HEIGHT))
    baseline += lines.length * LINE_HEIGHT + 8
  }

  createWatermark(surface, payee, height)
  return canvas.toDataURL()
}

/** Repeats a text diagonally over the whole drawing. With "multiply", the receipt stays readable. */
function createWatermark(surface: CanvasRenderingContext2D, text: string, height: number) {
  surface.globalCompositeOperation = 'multiply'
  surface.fillStyle = '#ddd'
  surface.font = '16px sans-serif'
  const step = Math.ceil(surface.measureText(text).width) + 60
  const reach = Math.hypot(WIDTH, height) / 2
  surface.translate(WIDTH / 2, height / 2)
  surface.rotate(-Math.PI / 6)
  for (let y = -reach; y < reach; y += 110)
    for (let x = -reach; x < reach; x += step) surface.fillText(text, x, y)
}
