// Draws a picture with text above and below it, for saving in the photo album.

/** Canvas pixels per px. High, because saved pictures are enlarged and printed. */
const SHARPNESS = 4

/** Sets the size of the canvas in px and fills it with white. Many albums show transparent areas as black. */
export function prepareCanvas(surface: CanvasRenderingContext2D, width: number, height: number) {
  surface.canvas.width = width * SHARPNESS
  surface.canvas.height = height * SHARPNESS
  surface.scale(SHARPNESS, SHARPNESS)
  surface.fillStyle = '#fff'
  surface.fillRect(0, 0, width, height)
}

/** Breaks a text into lines of at most this width. It is passed as a list of characters. */
export function linesOf(surface: CanvasRenderingContext2D, characters: string[], width: number) {
  const lines = ['']
  for (const character of characters) {
    const longer = lines.at(-1) + character
    if (lines.at(-1) && surface.measureText(longer).width > width) lines.push(character)
    else lines[lines.length - 1] = longer
  }
  return lines
}

/**
 * Draws a square picture with a title above and a text below it. The size of the drawing depends on that of the picture
 * on the page. Returns a data URL.
 */
export function caption(picture: HTMLImageElement, title: string, text: string) {
  const canvas = document.createElement('canvas')
  const surface = canvas.getContext('2d')!
  const side = picture.width
  const width = side + 20
  const middle = width / 2
  const textFont = 'bold 16px sans-serif'

  surface.font = textFont
  const lines = linesOf(
    surface,
    Array.from(text, character => character + ' '),
    width,
  )
  const baseline = (line: number) => 0.7 * side + 16 * line + 55

  // The drawing grows with a long name.
  prepareCanvas(surface, width, Math.max(side + 100, baseline(lines.length)))
  surface.fillStyle = '#000'
  surface.textAlign = 'center'
  surface.font = 'bold 20px sans-serif'
  surface.fillText(title, middle, 20)
  surface.drawImage(picture, 0.15 * side + 10, 30, 0.7 * side, 0.7 * side)
  surface.font = textFont
  lines.forEach((line, at) => surface.fillText(line, middle, baseline(at)))
  return canvas.toDataURL()
}
