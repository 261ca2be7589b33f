// Dialogs and sheets above the pages: which one is on top, where the focus goes, and how to use them with a keyboard or
// a mouse.
import { computed, inject, shallowReactive, watch } from 'vue'
import { closeKeyboard, focusedElement, focusedField, isComposing } from './host'
import { PAGE } from './page'
import { runBackHandlers, topPage, type OpenPage } from './pages'

interface Popup {
  /** Undefined if it is above all pages. */
  page?: OpenPage
  /** It opens below the page's header, which stays usable. */
  belowBar?: boolean
}

/** The open popups, the last one on top. */
const popups = shallowReactive(new Set<Popup>())
/** The top popup on the current page. Nothing behind it can be used. */
export const topPopup = computed(() => [...popups].findLast(({ page }) => !page || page === topPage.value))

/**
 * Registers a popup that is open while `show` returns true. A back action closes it before anything else. Returns
 * whether it is on top.
 */
export function usePopup(show: () => boolean, back: () => void, belowBar = false) {
  const page = inject(PAGE, undefined)
  const popup = { page, belowBar }
  function close() {
    back()
    return true
  }
  watch(
    show,
    (open, _, onCleanup) => {
      if (!open) return
      popups.add(popup)
      // Added last, it is called before the page's other handlers.
      page?.onBack.add(close)
      onCleanup(() => {
        popups.delete(popup)
        page?.onBack.delete(close)
      })
    },
    { immediate: true },
  )
  return computed(() => topPopup.value === popup)
}

/**
 * Which element had the focus when something else came on top. It gets the focus back, so that people with a keyboard
 * continue at the same row of a list.
 */
const previousFocus = new WeakMap<object, HTMLElement | null>()
watch(
  () => topPopup.value ?? topPage.value,
  (current, previous) => {
    closeKeyboard()
    if (previous) previousFocus.set(previous, focusedElement())
    const activeElement = document.activeElement as HTMLElement | null
    // A frame would still receive the key events.
    if (activeElement?.closest('[inert]')) activeElement.blur()
    // The header stays usable, and may have the focus already.
    if (current && document.activeElement === document.body)
      previousFocus.get(current)?.focus({ preventScroll: true })
  },
  { flush: 'post' },
)

// When the on-screen keyboard opens, the page gets smaller. Keep the focused field visible.
addEventListener('resize', () => focusedField()?.scrollIntoView({ block: 'nearest' }))

// If a click opens another page, the second click of a double click lands there. Firefox would select the text.
let lastMouseDown: MouseEvent | undefined
addEventListener('mousedown', event => {
  if (event.detail > 1 && event.target !== lastMouseDown?.target) event.preventDefault()
  lastMouseDown = event
})

/** Whether the mouse was moved between these events. A hand is never completely still. */
const hasMoved = (from: MouseEvent, to: MouseEvent) =>
  Math.hypot(to.clientX - from.clientX, to.clientY - from.clientY) > 4

// Ignore the click after a text was selected with the mouse. It would open the record whose number is to be copied.
// Clicks elsewhere must work: clicking a button doesn't remove an earlier selection.
addEventListener(
  'click',
  event => {
    // For the Enter key, `detail` is 0.
    const isDrag = event.detail && lastMouseDown && hasMoved(lastMouseDown, event)
    const selection = getSelection()!
    if (isDrag && !selection.isCollapsed && selection.containsNode(event.target as Node, true))
      event.stopPropagation()
  },
  true,
)

// ---- Keyboard control

/** Elements that Vant uses as buttons. The browser doesn't click them on Enter or Space. */
const customButtons =
  ':is([role=button], [role=checkbox], [role=radio], [role=switch], [role=tab]):not(button)'
const wheel = '.van-picker-column'
const wheelRow = '.van-picker-column__item'
/** In these, the arrow keys choose the next one. */
const rows = `${wheelRow}, [role=radio], [role=tab]`
const groups = `${wheel}, [role=radiogroup], [role=tablist]`
const steps: Record<string, number> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }

/** Makes Tab stop once at each wheel of a picker, at the selected row. */
function setWheelTabStops() {
  for (const row of document.querySelectorAll<HTMLElement>(wheelRow))
    row.tabIndex = row.matches(`${wheelRow}--selected:not([aria-hidden=true] *)`) ? 0 : -1
}

function chooseNext(row: HTMLElement, group: Element, step: number) {
  const groupRows = [...group.querySelectorAll<HTMLElement>(rows)]
  const next = groupRows[groupRows.indexOf(row) + step]
  next?.click()
  next?.focus({ preventScroll: true })
  return next
}

function press(element: HTMLElement) {
  // The row is selected already, so Enter confirms the picker.
  const sheet = element.matches(wheelRow) && element.closest('.van-popup')
  ;(sheet ? sheet.querySelector<HTMLElement>('.van-picker__confirm') : element)?.click()
}

addEventListener('keydown', event => {
  const { key, altKey, repeat } = event
  if (isComposing(event) || altKey) return
  const element = event.target as HTMLElement
  const group = steps[key] && element.closest(groups)
  if (key === 'Escape' && topPopup.value?.page) runBackHandlers()
  else if (key === 'Tab') setWheelTabStops()
  else if (group) {
    event.preventDefault()
    chooseNext(element, group, steps[key])
  } else if ((key === 'Enter' || key === ' ') && element.matches(customButtons)) {
    event.preventDefault()
    if (!repeat) press(element)
  }
})

// ---- The wheels of pickers. Vant only moves them by touch.

const ROW_HEIGHT = 44
/** How far the mouse wheel was turned, in px, since it last moved a picker by a row. */
let wheelDistance = 0
addEventListener(
  'wheel',
  ({ target, deltaY }) => {
    const column = (target as Element).closest(wheel)
    let row = column?.querySelector<HTMLElement>(`${wheelRow}--selected`)
    if (!row) return
    wheelDistance += deltaY
    for (let steps = Math.trunc(Math.abs(wheelDistance) / ROW_HEIGHT); row && steps > 0; steps--)
      row = chooseNext(row, column!, Math.sign(wheelDistance))
    wheelDistance %= ROW_HEIGHT
  },
  { passive: true },
)

/** The wheel that the mouse is dragging. */
let draggedWheel: Element | null | undefined
/** Passes a mouse event on to the dragged wheel as a touch. */
const dispatchTouch = (type: string, mouse: MouseEvent) =>
  draggedWheel!.dispatchEvent(Object.assign(new Event(type, { cancelable: true }), { touches: [mouse] }))

addEventListener('mousemove', event => {
  if (!draggedWheel && event.buttons === 1 && lastMouseDown && hasMoved(lastMouseDown, event)) {
    draggedWheel = (lastMouseDown.target as Element).closest(wheel)
    if (draggedWheel) dispatchTouch('touchstart', lastMouseDown)
  }
  if (draggedWheel) dispatchTouch('touchmove', event)
})
addEventListener('mouseup', event => {
  if (draggedWheel) dispatchTouch('touchend', event)
  draggedWheel = undefined
})
