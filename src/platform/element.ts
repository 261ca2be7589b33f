// Size and touch events for elements that draw their own content, such as charts, and the mouse wheel for rows.
import { shallowRef, watch, type Ref } from 'vue'

type Box = Readonly<Ref<HTMLElement | null>>

/** The size of the element in px. It isn't updated while another page covers the element. */
export function useSize(box: Box) {
  const size = shallowRef({ width: 0, height: 0 })
  watch(box, (element, _, onCleanup) => {
    if (!element) return
    const observer = new ResizeObserver(([entry]) => {
      const { width, height } = entry.contentRect
      size.value = { width, height }
    })
    observer.observe(element)
    onCleanup(() => observer.disconnect())
  })
  return size
}

/** Passes taps and horizontal swipes on to the element. Calls `leave` if a touch scrolls the page or starts outside. */
export function useHorizontalSwipes(box: Box, leave: () => void) {
  watch(box, (element, _, onCleanup) => {
    if (!element) return
    /** The start of a touch, held back until it is clear whether it scrolls the page. */
    let heldTouchStart: TouchEvent | undefined
    let isScrolling = false

    /** On a page that is rotated with CSS, horizontal and vertical are swapped. */
    const isTurned = () => Math.abs(element.getBoundingClientRect().width - element.offsetWidth) > 1
    function isVertical({ changedTouches: [to] }: TouchEvent) {
      const [from] = heldTouchStart!.changedTouches
      const [x, y] = [Math.abs(to.clientX - from.clientX), Math.abs(to.clientY - from.clientY)]
      return isTurned() ? x > y : y > x
    }
    function passTouchStartOn() {
      const event = heldTouchStart!
      heldTouchStart = undefined
      event.target!.dispatchEvent(event)
    }
    function onTouch(event: TouchEvent) {
      // Let the events pass that `passTouchStartOn` has dispatched.
      if (!event.isTrusted) return
      if (event.type === 'touchstart') {
        heldTouchStart = event
        isScrolling = false
      } else if (heldTouchStart) {
        isScrolling = event.type === 'touchmove' && isVertical(event)
        if (isScrolling) {
          heldTouchStart = undefined
          leave()
        } else passTouchStartOn()
      }
      if (heldTouchStart || isScrolling) event.stopPropagation()
    }
    const onTouchAnywhere = ({ target }: TouchEvent) => element.contains(target as Node) || leave()

    const listenerOptions = { capture: true, passive: true }
    const types = ['touchstart', 'touchmove', 'touchend'] as const
    types.forEach(type => element.addEventListener(type, onTouch, listenerOptions))
    addEventListener('touchstart', onTouchAnywhere, listenerOptions)
    onCleanup(() => removeEventListener('touchstart', onTouchAnywhere, listenerOptions))
  })
}

/**
 * Lets the mouse wheel scroll a row sideways: a mouse has no other way to do it. At the end of the row, the wheel scrolls
 * the page.
 */
export function scrollSideways(event: WheelEvent) {
  const row = event.currentTarget as HTMLElement
  const before = row.scrollLeft
  row.scrollLeft += event.deltaY
  if (row.scrollLeft !== before) event.preventDefault()
}
