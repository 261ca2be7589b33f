// Functions for pictures. Photos needn't be rotated: browsers show and draw them upright.
import { computed, onScopeDispose, watch } from 'vue'

/** A file from a file input, or a picture that already has a URL. */
export type Picture = File | { url: string }

/** The URLs for a list of pictures. A file gets an object URL, which is revoked when the file leaves the list. */
export function useAddresses(pictures: () => Picture[]) {
  const objectUrls = new Map<File, string>()
  const addressOf = (file: File) => {
    if (!objectUrls.has(file)) objectUrls.set(file, URL.createObjectURL(file))
    return objectUrls.get(file)!
  }
  const addresses = computed(() =>
    pictures().map(picture => ('url' in picture ? picture.url : addressOf(picture))),
  )

  const release = (usedAddresses: string[]) => {
    for (const [file, address] of objectUrls) {
      if (usedAddresses.includes(address)) continue
      URL.revokeObjectURL(address)
      objectUrls.delete(file)
    }
  }
  watch(addresses, release, { flush: 'post' })
  onScopeDispose(() => release([]))
  return addresses
}

interface Drawing {
  /** Returns the new size for the original one. */
  size: (width: number, height: number) => [number, number]
  type: 'image/jpeg' | 'image/png'
  /** From 0 to 1. */
  quality: number
}

/** Draws a picture in another size or format. Returns a data URL. */
export async function redraw(file: File, { size, type, quality }: Drawing) {
  const address = URL.createObjectURL(file)
  const image = new Image()
  const canvas = document.createElement('canvas')
  try {
    await new Promise((resolve, reject) => {
      Object.assign(image, { onload: resolve, onerror: reject, src: address })
    })
    ;[canvas.width, canvas.height] = size(image.naturalWidth, image.naturalHeight)
    const surface = canvas.getContext('2d')!
    surface.imageSmoothingQuality = 'high'
    // JPEG has no transparency. Transparent areas would turn black.
    if (type === 'image/jpeg') {
      surface.fillStyle = '#fff'
      surface.fillRect(0, 0, canvas.width, canvas.height)
    }
    surface.drawImage(image, 0, 0, canvas.width, canvas.height)
    const text = canvas.toDataURL(type, quality)
    // This is the result if the canvas is larger than the device supports.
    if (text === 'data:,') throw new Error('The picture is too large to be drawn')
    return text
  } finally {
    // Free the memory now. Old phones run out of it before the garbage collector runs.
    canvas.width = canvas.height = 0
    URL.revokeObjectURL(address)
  }
}
