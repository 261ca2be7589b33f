// What a part that draws itself, like a chart, must know of its box.
import { shallowRef, watch, type Ref } from 'vue'

type Box = Readonly<Ref<HTMLElement | null>>

/** Its size in px. While another page covers it, nothing changes. */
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

/**
 * What is in the box hears of a finger that taps or goes sideways. One that scrolls the page, or comes down elsewhere,
 * calls `leave`.
 */
export function useFinger(box: Box, leave: () => void) {
  watch(box, (element, _, onCleanup) => {
    if (!element) return
    /** The touch that began, until it is clear what it is. */
    let begin: TouchEvent | undefined
    let scrolling = false

    /** In a page that is turned by its styles, the directions are turned too. */
    const isTurned = () => Math.abs(element.getBoundingClientRect().width - element.offsetWidth) > 1
    function goesUp({ changedTouches: [to] }: TouchEvent) {
      const [from] = begin!.changedTouches
      const [x, y] = [Math.abs(to.clientX - from.clientX), Math.abs(to.clientY - from.clientY)]
      return isTurned() ? x > y : y > x
    }
    function handOn() {
      const event = begin!
      begin = undefined
      event.target!.dispatchEvent(event)
    }
    function judge(event: TouchEvent) {
      // What was handed on comes by again.
      if (!event.isTrusted) return
      if (event.type === 'touchstart') {
        begin = event
        scrolling = false
      } else if (begin) {
        scrolling = event.type === 'touchmove' && goesUp(event)
        if (scrolling) {
          begin = undefined
          leave()
        } else handOn()
      }
      if (begin || scrolling) event.stopPropagation()
    }
    const elsewhere = ({ target }: TouchEvent) => element.contains(target as Node) || leave()

    const quietly = { capture: true, passive: true }
    const types = ['touchstart', 'touchmove', 'touchend'] as const
    types.forEach(type => element.addEventListener(type, judge, quietly))
    addEventListener('touchstart', elsewhere, quietly)
    onCleanup(() => removeEventListener('touchstart', elsewhere, quietly))
  })
}
