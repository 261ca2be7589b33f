// Picked pictures become texts for the servers, smaller on the way.
import { askedFirst, load } from '@/api/act'
import { Failure } from '@/api/failure'
import { redraw, type Picture } from '@/platform/pictures'

const LONGEST = 2000

/** The longer side is at most 2000. */
export function fit(width: number, height: number): [number, number] {
  if (width <= LONGEST && height <= LONGEST) return [width, height]
  return width > height
    ? [LONGEST, Math.floor(height / (width / LONGEST))]
    : [Math.floor(width / (height / LONGEST)), LONGEST]
}

/** How well a file of so many bytes is drawn again; undefined: it is too large. */
export function qualityOf(bytes: number) {
  const megabytes = Math.floor((bytes / 1024 / 1024) * 1000) / 1000
  if (megabytes > 10) return undefined
  return megabytes >= 5 ? 0.7 : megabytes >= 3 ? 0.85 : 0.9
}

/** What a server takes that wants them small, in bytes. There, photos that are PNGs would be too large. */
const SMALL = { file: 3 * 1024 * 1024, png: 1_000_000, quality: 0.6 }

/**
 * The pictures of a form as texts: of a new one its data URL, of one that was stored before the address that it has. It
 * fails with a text for the operator.
 */
export async function compressToBase64(pictures: Picture[], small = false) {
  const texts: string[] = []
  // One after the other: a phone's memory holds few large pictures.
  for (const [at, picture] of pictures.entries()) {
    if ('url' in picture) {
      texts.push(picture.url)
      continue
    }
    if (small && picture.size > SMALL.file) throw new Failure('文件大小不能超过 3mb', 'refused')
    const quality = small ? SMALL.quality : qualityOf(picture.size)
    if (!quality) throw new Failure('图片过大，请重新选择！', 'refused')
    // A file tells its type, or has a name that does.
    const isPng = /[./]png$/i.test(picture.type || picture.name) && !(small && picture.size > SMALL.png)
    const type = isPng ? 'image/png' : 'image/jpeg'
    try {
      texts.push(await redraw(picture, { size: fit, type, quality }))
    } catch {
      throw new Failure(`第${at + 1}张图片格式格式错误，请重新上传~`, 'refused')
    }
  }
  return texts
}

/** The same while the operator waits for it. */
export const shrinkPictures = (pictures: Picture[], busy = '图片处理中...', small = false) =>
  load(() => compressToBase64(pictures, small), { busy, masked: true })

/**
 * The same for a form that is being sent. A change `of` a stored record is saved all the same for whoever leaves meanwhile;
 * anything new is called off.
 */
export function picturesToSend(
  pictures: Picture[],
  { of, busy = '图片处理中...' }: { of?: string | number; busy?: string } = {},
) {
  if (of) return shrinkPictures(pictures, busy)
  return load(() => askedFirst(compressToBase64(pictures)), { busy, masked: true })
}
