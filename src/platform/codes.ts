// Finds codes in pictures: in those of the camera, and in those of the album.
import { prepareZXingModule, purgeZXingModule, readBarcodes, type ReaderOptions } from 'zxing-wasm/reader'
import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { HttpError } from './host'

const formats = {
  QR: ['QRCode', 'Aztec', 'DataMatrix', 'PDF417'],
  CODE128: ['Code128'],
} satisfies Record<string, ReaderOptions['formats']>

export type CodeKind = keyof typeof formats

const overrides = { locateFile: () => wasm }

/** Fetches what reads the codes. After a failure the next call tries again. */
export async function loadReader() {
  try {
    await prepareZXingModule({ overrides, fireImmediately: true })
  } catch {
    purgeZXingModule()
    throw new HttpError('offline')
  }
}

const canvas = document.createElement('canvas')
const context = canvas.getContext('2d', { willReadFrequently: true })!

/** Reads a part of a picture, drawn with no more points a side than `most`. */
function read(
  picture: CanvasImageSource,
  [left, top, width, height]: [number, number, number, number],
  most: number,
  options?: ReaderOptions,
) {
  const scale = Math.min(1, most / Math.max(width, height))
  canvas.width = width * scale
  canvas.height = height * scale
  context.drawImage(picture, left, top, width, height, 0, 0, canvas.width, canvas.height)
  const points = context.getImageData(0, 0, canvas.width, canvas.height)
  return readBarcodes(points, { textMode: 'Plain', ...options })
}

/** The text of a code in the middle of what the camera sees. It is asked often, so it looks for no more than that. */
export async function readFrame(video: HTMLVideoElement, kind: CodeKind) {
  const { videoWidth: width, videoHeight: height } = video
  const side = Math.min(width, height)
  const middle: [number, number, number, number] = [(width - side) / 2, (height - side) / 2, side, side]
  const quick = { formats: formats[kind], tryInvert: false, maxNumberOfSymbols: 1 }
  const [code] = await read(video, middle, 720, quick)
  return code?.text
}

/** A code in a picture of the album, of this kind if there is one, or else of any other. */
export async function readPicture(file: Blob, kind: CodeKind) {
  await loadReader()
  const picture = await createImageBitmap(file)
  const { width, height } = picture
  try {
    // Most codes are found in small, and in a fraction of the time.
    for (const most of [1500, 4000]) {
      const codes = await read(picture, [0, 0, width, height], most)
      const fitting = codes.find(({ format }) => formats[kind].some(each => each === format))
      if (codes.length) return { text: (fitting ?? codes[0]).text, fits: !!fitting }
    }
  } finally {
    // Both hold the whole picture.
    picture.close()
    canvas.width = 0
  }
}
