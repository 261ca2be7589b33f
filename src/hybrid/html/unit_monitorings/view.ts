// Moving and zooming the diagram: one finger drags it, two fingers zoom it.
import { shallowRef } from 'vue'
import { transform } from './matrix'

const MIN_SCALE = 0.5
const MAX_SCALE = 8

interface Box {
  x: number
  y: number
  width: number
  height: number
}

/** `box` is the area that the diagram covers before it is moved, in the coordinates of `svg`. */
export function useView(svg: () => SVGSVGElement, box: () => Box) {
  const view = shallowRef(transform())
  const fingers = new Map<number, DOMPoint>()

  /** The centre between the fingers, and their distance. */
  function pinch() {
    const [one, other = one] = fingers.values()
    return {
      x: (one.x + other.x) / 2,
      y: (one.y + other.y) / 2,
      distance: Math.hypot(one.x - other.x, one.y - other.y) || 1,
    }
  }

  /** Stores where a finger is. Only the first two count. */
  function track({ pointerId, clientX, clientY }: PointerEvent) {
    const point = new DOMPoint(clientX, clientY).matrixTransform(svg().getScreenCTM()!.inverse())
    if (fingers.size < 2 || fingers.has(pointerId)) fingers.set(pointerId, point)
  }

  function move(event: PointerEvent) {
    if (!fingers.has(event.pointerId)) return
    const before = pinch()
    track(event)
    const now = pinch()
    const [scale] = view.value
    const zoom = Math.min(MAX_SCALE, Math.max(MIN_SCALE, (scale * now.distance) / before.distance)) / scale
    const movedView = transform(view.value, [
      ['t', -before.x, -before.y],
      ['s', zoom, zoom],
      ['t', now.x, now.y],
    ])
    view.value = transform(movedView, [['t', ...toCentre(movedView[0], movedView[6], movedView[7])]])
  }

  /**
   * Returns how far to move the diagram so that it still covers the centre of the screen. Otherwise it could be dragged
   * out of sight.
   */
  function toCentre(scale: number, left: number, top: number) {
    const { x, y, width, height } = box()
    const correction = (start: number, size: number, offset: number) => {
      const [first, middle] = [start * scale + offset, start + size / 2]
      return Math.max(0, middle - first - size * scale) + Math.min(0, middle - first)
    }
    return [correction(x, width, left), correction(y, height, top)] as const
  }

  const release = ({ pointerId }: PointerEvent) => void fingers.delete(pointerId)
  return {
    view,
    gestures: { pointerdown: track, pointermove: move, pointerup: release, pointercancel: release },
  }
}
