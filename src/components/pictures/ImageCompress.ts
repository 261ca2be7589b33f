// Compresses pictures, and converts them to data URLs for the servers.
import { Failure, precheck } from '@/api/failure'
import { load } from '@/api/run-call'
import { redraw, type Picture } from '@/platform/pictures'

const MAX_SIDE = 2000

/** Reduces a size so that the longer side is 2000 px at most. */
export function fit(width: number, height: number): [number, number] {
  if (width <= MAX_SIDE && height <= MAX_SIDE) return [width, height]
  return width > height
    ? [MAX_SIDE, Math.floor(height / (width / MAX_SIDE))]
    : [Math.floor(width / (height / MAX_SIDE)), MAX_SIDE]
}

/** The JPEG quality for a file of this size. Undefined if the file is too large. */
export function qualityOf(bytes: number) {
  const megabytes = Math.floor((bytes / 1024 / 1024) * 1000) / 1000
  if (megabytes > 10) return undefined
  return megabytes >= 5 ? 0.7 : megabytes >= 3 ? 0.85 : 0.9
}

/** The limits for servers that only accept small pictures, in bytes. Larger PNGs than `png` are converted to JPEG. */
const SMALL_LIMITS = { file: 3 * 1024 * 1024, png: 1_000_000, quality: 0.6 }

/**
 * Converts the pictures of a form to texts. A new picture becomes a data URL; one that is already stored keeps its URL.
 * If a picture is too large or can't be read, rejects with a message for the operator.
 */
export async function compressToBase64(pictures: Picture[], small = false) {
  const texts: string[] = []
  // One after the other, because a phone has too little memory for several large pictures.
  for (const [at, picture] of pictures.entries()) {
    if ('url' in picture) {
      texts.push(picture.url)
      continue
    }
    if (small && picture.size > SMALL_LIMITS.file) throw new Failure('文件大小不能超过 3mb', 'refused')
    const quality = small ? SMALL_LIMITS.quality : qualityOf(picture.size)
    if (!quality) throw new Failure('图片过大，请重新选择！', 'refused')
    // Some files have no type, but a name with an extension.
    const isPng =
      /[./]png$/i.test(picture.type || picture.name) && !(small && picture.size > SMALL_LIMITS.png)
    const type = isPng ? 'image/png' : 'image/jpeg'
    try {
      texts.push(await redraw(picture, { size: fit, type, quality }))
    } catch {
      throw new Failure(`第${at + 1}张图片格式格式错误，请重新上传~`, 'refused')
    }
  }
  return texts
}

/** Like `compressToBase64`, with a loading indicator. */
export const shrinkPictures = (pictures: Picture[], busy = '图片处理中...', small = false) =>
  load(() => compressToBase64(pictures, small), { busy, masked: true })

/**
 * Like `shrinkPictures`, for submitting a form. If the operator leaves the form meanwhile, the submission is cancelled.
 * If the form edits a stored record, pass its `recordId`: then the submission goes on.
 */
export function picturesToSend(
  pictures: Picture[],
  { recordId, busy = '图片处理中...' }: { recordId?: string | number; busy?: string } = {},
) {
  if (recordId) return shrinkPictures(pictures, busy)
  return load(() => precheck(compressToBase64(pictures)), { busy, masked: true })
}
