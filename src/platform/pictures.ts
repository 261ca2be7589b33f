// Pictures as the browser handles them. It turns a photo upright by itself, wherever it shows or draws it.
import { computed, onScopeDispose, watch } from 'vue'

/** What a file field gives, or a picture that has an address already. */
export type Picture = File | { url: string }

/** The addresses of a list of pictures. A file has none of its own: what it gets here ends when it leaves the list. */
export function useAddresses(pictures: () => Picture[]) {
  const made = new Map<File, string>()
  const addressOf = (file: File) => {
    if (!made.has(file)) made.set(file, URL.createObjectURL(file))
    return made.get(file)!
  }
  const addresses = computed(() =>
    pictures().map(picture => ('url' in picture ? picture.url : addressOf(picture))),
  )

  const release = (kept: string[]) => {
    for (const [file, address] of made) {
      if (kept.includes(address)) continue
      URL.revokeObjectURL(address)
      made.delete(file)
    }
  }
  watch(addresses, release, { flush: 'post' })
  onScopeDispose(() => release([]))
  return addresses
}

interface Drawing {
  /** The new size, from the one that is seen. */
  size: (width: number, height: number) => [number, number]
  type: 'image/jpeg' | 'image/png'
  /** From 0 to 1. */
  quality: number
}

/** Draws a picture anew, and gives it as a data URL. */
export async function redraw(file: File, { size, type, quality }: Drawing) {
  const address = URL.createObjectURL(file)
  const image = new Image()
  const canvas = document.createElement('canvas')
  try {
    await new Promise((loaded, failed) => {
      Object.assign(image, { onload: loaded, onerror: failed, src: address })
    })
    ;[canvas.width, canvas.height] = size(image.naturalWidth, image.naturalHeight)
    const surface = canvas.getContext('2d')!
    surface.imageSmoothingQuality = 'high'
    // What is transparent would turn black.
    if (type === 'image/jpeg') {
      surface.fillStyle = '#fff'
      surface.fillRect(0, 0, canvas.width, canvas.height)
    }
    surface.drawImage(image, 0, 0, canvas.width, canvas.height)
    const text = canvas.toDataURL(type, quality)
    // All that comes of a surface which is larger than the device allows.
    if (text === 'data:,') throw new Error('The picture is too large to be drawn')
    return text
  } finally {
    // Old phones run out of memory before these are cleared away by themselves.
    canvas.width = canvas.height = 0
    URL.revokeObjectURL(address)
  }
}
