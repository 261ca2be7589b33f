// Reads QR codes and barcodes from the camera and from pictures.
import { prepareZXingModule, purgeZXingModule, readBarcodes, type ReaderOptions } from 'zxing-wasm/reader'
import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { HttpError } from './host-types'

const formats = {
  QR: ['QRCode', 'Aztec', 'DataMatrix', 'PDF417'],
  CODE128: ['Code128'],
} satisfies Record<string, ReaderOptions['formats']>

export type CodeKind = keyof typeof formats

const overrides = { locateFile: () => wasm }

/** Loads the decoder. If that fails, the next call tries again. */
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

/** Reads an area of a picture, scaled down to at most `maxSize` pixels per side. */
function read(
  picture: CanvasImageSource,
  [left, top, width, height]: [number, number, number, number],
  maxSize: number,
  options?: ReaderOptions,
) {
  const scale = Math.min(1, maxSize / Math.max(width, height))
  canvas.width = width * scale
  canvas.height = height * scale
  context.drawImage(picture, left, top, width, height, 0, 0, canvas.width, canvas.height)
  const pixels = context.getImageData(0, 0, canvas.width, canvas.height)
  return readBarcodes(pixels, { textMode: 'Plain', ...options })
}

/**
 * Reads a code in the centre of the camera's picture. Called several times a second, so it only looks for one code of
 * this kind.
 */
export async function readFrame(video: HTMLVideoElement, kind: CodeKind) {
  const { videoWidth: width, videoHeight: height } = video
  const side = Math.min(width, height)
  const centre: [number, number, number, number] = [(width - side) / 2, (height - side) / 2, side, side]
  const quick = { formats: formats[kind], tryInvert: false, maxNumberOfSymbols: 1 }
  const [code] = await read(video, centre, 720, quick)
  return code?.text
}

/** Reads a code from a picture file, preferably one of this kind. `isOfKind` tells whether it is. */
export async function readPicture(file: Blob, kind: CodeKind) {
  await loadReader()
  const picture = await createImageBitmap(file)
  const { width, height } = picture
  try {
    // Most codes are found in a small copy of the picture, which is much faster.
    for (const maxSize of [1500, 4000]) {
      const codes = await read(picture, [0, 0, width, height], maxSize)
      const match = codes.find(({ format }) => formats[kind].some(each => each === format))
      if (codes.length) return { text: (match ?? codes[0]).text, isOfKind: !!match }
    }
  } finally {
    // Both hold a copy of the picture, so free their memory.
    picture.close()
    canvas.width = 0
  }
}
