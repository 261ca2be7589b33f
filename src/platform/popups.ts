// What opens above the pages, and how it is used without a finger: what is on top has the focus, and hears the keys.
import { computed, inject, shallowReactive, watch } from 'vue'
import { closeKeyboard, fieldNow, focused } from './device'
import { PAGE } from './page'
import { handled, topPage, type OpenPage } from './pages'

interface Popup {
  /** None: it lies above all of them. */
  page?: OpenPage
  /** It hangs below the bar of its page, which stays in use. */
  belowBar?: boolean
}

/** Those that are open, the last one on top. */
const popups = shallowReactive(new Set<Popup>())
/** What lies behind it is out of reach. */
export const topPopup = computed(() => [...popups].findLast(({ page }) => !page || page === topPage.value))

/** For what is open while `show` holds: the back key closes it first. Tells whether it is on top. */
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
      // Whatever else its page answers comes after it.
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

/** What had the focus when something else came on top. It is given back: a list goes on at the same row. */
const left = new WeakMap<object, HTMLElement | null>()
watch(
  () => topPopup.value ?? topPage.value,
  (now, before) => {
    closeKeyboard()
    if (before) left.set(before, focused())
    const at = document.activeElement as HTMLElement | null
    // A frame would hear the keys all the same.
    if (at?.closest('[inert]')) at.blur()
    // A bar that stays in use can have it already.
    if (now && document.activeElement === document.body) left.get(now)?.focus({ preventScroll: true })
  },
  { flush: 'post' },
)

// An open keyboard leaves less of the page: what is typed into stays in sight.
addEventListener('resize', () => fieldNow()?.scrollIntoView({ block: 'nearest' }))

// A double click on a button that leads away ends on what stands there next. Firefox would mark its text.
let clicked: EventTarget | null
addEventListener('mousedown', event => {
  if (event.detail > 1 && event.target !== clicked) event.preventDefault()
  clicked = event.target
})

// ---- Keys

/** What the kit draws as a button is none to the browser, which clicks only its own. */
const drawn = ':is([role=button], [role=checkbox], [role=radio], [role=switch], [role=tab]):not(button)'
const wheelRow = '.van-picker-column__item'
/** Of these, arrows choose the next one. */
const rows = `${wheelRow}, [role=radio], [role=tab]`
const groups = '.van-picker-column, [role=radiogroup], [role=tablist]'
const steps: Record<string, number> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }

/** Tab stops at each wheel once, at its chosen row. */
function leadPastWheels() {
  for (const row of document.querySelectorAll<HTMLElement>(wheelRow))
    row.tabIndex = row.matches(`${wheelRow}--selected:not([aria-hidden=true] *)`) ? 0 : -1
}

function chooseNext(at: HTMLElement, group: Element, step: number) {
  const all = [...group.querySelectorAll<HTMLElement>(rows)]
  const next = all[all.indexOf(at) + step]
  next?.click()
  next?.focus({ preventScroll: true })
}

function press(at: HTMLElement) {
  // A wheel stands where it was turned to: what is left to do is to confirm.
  const sheet = at.matches(wheelRow) && at.closest('.van-popup')
  ;(sheet ? sheet.querySelector<HTMLElement>('.van-picker__confirm') : at)?.click()
}

addEventListener('keydown', event => {
  const { key, isComposing, altKey, repeat } = event
  if (isComposing || altKey) return
  const at = event.target as HTMLElement
  const group = steps[key] && at.closest(groups)
  if (key === 'Escape' && topPopup.value?.page) handled(true)
  else if (key === 'Tab') leadPastWheels()
  else if (group) {
    event.preventDefault()
    chooseNext(at, group, steps[key])
  } else if ((key === 'Enter' || key === ' ') && at.matches(drawn)) {
    event.preventDefault()
    if (!repeat) press(at)
  }
})
