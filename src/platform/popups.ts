// Dialogs and sheets above the pages: which one is on top, where the focus goes, and how to use them with a keyboard or
// a mouse.
import { computed, inject, shallowReactive, watch } from 'vue'
import { closeKeyboard, focused, focusedField, isComposing } from './host'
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
const left = new WeakMap<object, HTMLElement | null>()
watch(
  () => topPopup.value ?? topPage.value,
  (now, before) => {
    closeKeyboard()
    if (before) left.set(before, focused())
    const at = document.activeElement as HTMLElement | null
    // A frame would still receive the key events.
    if (at?.closest('[inert]')) at.blur()
    // The header stays usable, and may have the focus already.
    if (now && document.activeElement === document.body) left.get(now)?.focus({ preventScroll: true })
  },
  { flush: 'post' },
)

// When the on-screen keyboard opens, the page gets smaller. Keep the focused field visible.
addEventListener('resize', () => focusedField()?.scrollIntoView({ block: 'nearest' }))

// If a click opens another page, the second click of a double click lands there. Firefox would select the text.
let pressed: MouseEvent | undefined
addEventListener('mousedown', event => {
  if (event.detail > 1 && event.target !== pressed?.target) event.preventDefault()
  pressed = event
})

/** Whether the mouse was moved between these events. A hand is never completely still. */
const hasMoved = (from: MouseEvent, to: MouseEvent) =>
  Math.hypot(to.clientX - from.clientX, to.clientY - from.clientY) > 4

// Ignore the click after a text was selected with the mouse. It would open the record whose number is to be copied.
addEventListener(
  'click',
  event => {
    // For the Enter key, `detail` is 0.
    const isDrag = event.detail && pressed && hasMoved(pressed, event)
    if (isDrag && !getSelection()!.isCollapsed) event.stopPropagation()
  },
  true,
)

// ---- Keyboard control

/** Elements that Vant uses as buttons. The browser doesn't click them on Enter or Space. */
const drawn = ':is([role=button], [role=checkbox], [role=radio], [role=switch], [role=tab]):not(button)'
const wheel = '.van-picker-column'
const wheelRow = '.van-picker-column__item'
/** In these, the arrow keys choose the next one. */
const rows = `${wheelRow}, [role=radio], [role=tab]`
const groups = `${wheel}, [role=radiogroup], [role=tablist]`
const steps: Record<string, number> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }

/** Makes Tab stop once at each wheel of a picker, at the selected row. */
function leadPastWheels() {
  for (const row of document.querySelectorAll<HTMLElement>(wheelRow))
    row.tabIndex = row.matches(`${wheelRow}--selected:not([aria-hidden=true] *)`) ? 0 : -1
}

function chooseNext(at: HTMLElement, group: Element, step: number) {
  const all = [...group.querySelectorAll<HTMLElement>(rows)]
  const next = all[all.indexOf(at) + step]
  next?.click()
  next?.focus({ preventScroll: true })
  return next
}

function press(at: HTMLElement) {
  // The row is selected already, so Enter confirms the picker.
  const sheet = at.matches(wheelRow) && at.closest('.van-popup')
  ;(sheet ? sheet.querySelector<HTMLElement>('.van-picker__confirm') : at)?.click()
}

addEventListener('keydown', event => {
  const { key, altKey, repeat } = event
  if (isComposing(event) || altKey) return
  const at = event.target as HTMLElement
  const group = steps[key] && at.closest(groups)
  if (key === 'Escape' && topPopup.value?.page) runBackHandlers()
  else if (key === 'Tab') leadPastWheels()
  else if (group) {
    event.preventDefault()
    chooseNext(at, group, steps[key])
  } else if ((key === 'Enter' || key === ' ') && at.matches(drawn)) {
    event.preventDefault()
    if (!repeat) press(at)
  }
})

// ---- The wheels of pickers. Vant only moves them by touch.

const ROW_HEIGHT = 44
/** How far the mouse wheel was turned, in px, since it last moved a picker by a row. */
let turned = 0
addEventListener(
  'wheel',
  ({ target, deltaY }) => {
    const column = (target as Element).closest(wheel)
    let row = column?.querySelector<HTMLElement>(`${wheelRow}--selected`)
    if (!row) return
    turned += deltaY
    for (let steps = Math.trunc(Math.abs(turned) / ROW_HEIGHT); row && steps > 0; steps--)
      row = chooseNext(row, column!, Math.sign(turned))
    turned %= ROW_HEIGHT
  },
  { passive: true },
)

/** The wheel that the mouse is dragging. */
let dragged: Element | null | undefined
/** Passes a mouse event on to the dragged wheel as a touch. */
const touch = (type: string, at: MouseEvent) =>
  dragged!.dispatchEvent(Object.assign(new Event(type, { cancelable: true }), { touches: [at] }))

addEventListener('mousemove', event => {
  if (!dragged && event.buttons === 1 && pressed && hasMoved(pressed, event)) {
    dragged = (pressed.target as Element).closest(wheel)
    if (dragged) touch('touchstart', pressed)
  }
  if (dragged) touch('touchmove', event)
})
addEventListener('mouseup', event => {
  if (dragged) touch('touchend', event)
  dragged = undefined
})
