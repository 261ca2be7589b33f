// Picked pictures become texts for the servers, smaller on the way.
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
export function qualityOf(bytes = 0) {
  const megabytes = Math.floor((bytes / 1024 / 1024) * 1000) / 1000
  if (megabytes > 10) return undefined
  return megabytes >= 5 ? 0.7 : megabytes >= 3 ? 0.85 : 0.9
}

/** A file tells its type or has a name that does; an address is the one or the other. */
const typeOf = (source: File | string) => {
  const told = typeof source === 'string' ? source.replace(/[;?#].*/s, '') : source.type || source.name
  return /[./]png$/i.test(told) ? 'image/png' : 'image/jpeg'
}

/**
 * Gives the data URL of the picture at an address or, of a list of pictures, the JSON text of the list of theirs.
 * `isCompress` false leaves them their size. It fails with a text for the operator.
 */
export async function CompressAndToBase64(source: string | Picture[], isCompress: boolean): Promise<string> {
  const size = isCompress ? fit : (...seen: [number, number]) => seen
  const draw = async (picture: File | string, quality: number, refusal: string) => {
    try {
      return await redraw(picture, { size, type: typeOf(picture), quality })
    } catch {
      throw new Failure(refusal, 'refused')
    }
  }

  if (typeof source === 'string') return draw(source, 0.85, '图片格式错误,请重新上传!')

  const texts: string[] = []
  // One after the other: a phone's memory holds few large pictures.
  for (const [at, picture] of source.entries()) {
    const quality = qualityOf(picture.size)
    if (!quality) throw new Failure('图片过大，请重新选择！', 'refused')
    const refusal = `第${at + 1}张图片格式格式错误，请重新上传~`
    texts.push(
      'path' in picture
        ? await draw(picture.path, 1, refusal)
        : await draw('url' in picture ? picture.url : picture, quality, refusal),
    )
  }
  return JSON.stringify(texts)
}

/** The pictures of a form as they are sent: one that was stored before, which has an address, stays as it is. */
export async function picturesToSend(pictures: Picture[]): Promise<string[]> {
  const chosen = pictures.filter(picture => !('url' in picture))
  const texts: string[] = chosen.length ? JSON.parse(await CompressAndToBase64(chosen, true)) : []
  return pictures.map(picture => ('url' in picture ? picture.url : texts.shift()!))
}
