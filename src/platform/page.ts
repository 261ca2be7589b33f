// Composables for a page: whether it is visible, and what to do when it appears again or is left.
import {
  computed,
  inject,
  onScopeDispose,
  ref,
  shallowReactive,
  shallowRef,
  watch,
  type InjectionKey,
} from 'vue'
import { chinaDate } from '@/utils/china-date'
import { on } from './events'
import { goBack, topPage, type BackHandler, type OpenPage } from './pages'

export const PAGE: InjectionKey<OpenPage> = Symbol('page')

export function usePage() {
  const page = inject(PAGE)!
  return {
    /** Whether no other page covers this one. */
    isVisible: computed(() => topPage.value === page),
    /** Closes this page, unless another one has been opened above it. */
    close: () => void (topPage.value === page && goBack()),
  }
}

/** Whether the app is on the screen. False while another one covers it. */
export const isAppVisible = ref(!document.hidden)
document.addEventListener('visibilitychange', () => (isAppVisible.value = !document.hidden))

let taps = 0
addEventListener('click', () => taps++, true)

/** When the last finger was lifted. Infinity while one is on the screen. */
let releasedAt = 0
addEventListener('pointerdown', () => (releasedAt = Infinity), true)
for (const end of ['pointerup', 'pointercancel']) addEventListener(end, () => (releasedAt = Date.now()), true)

/**
 * Whether a finger is on the screen or was just lifted. Nothing should move then, or the tap would hit the wrong thing.
 */
export const isTouched = () => Date.now() - releasedAt < 100

/**
 * For something that opens once it has loaded. Returns a function that tells whether the operator is still waiting for
 * it, or has tapped something else meanwhile.
 */
export function startWaiting() {
  const [page, tap] = [topPage.value, taps]
  return () => page === topPage.value && tap === taps
}

const MINUTE = 60_000

/** Runs when the page is opened and whenever it becomes visible again, also after another app covered it. */
export function onPageShow(show: () => void) {
  const { isVisible } = usePage()
  watch(
    () => isVisible.value && isAppVisible.value,
    isShown => isShown && show(),
    { immediate: true },
  )
}

/** Runs when the page becomes visible again, at most every ten minutes. Its data may be outdated by then. */
export function onLateReturn(refresh: () => void) {
  let refreshedAt = Date.now()
  onPageShow(() => {
    if (Date.now() - refreshedAt < 10 * MINUTE) return
    refreshedAt = Date.now()
    refresh()
  })
}

/**
 * Runs every minute while the page is visible. A run that was due while it was hidden is made up for when it appears
 * again.
 */
export function everyMinute(run: () => void) {
  const { isVisible } = usePage()
  let dueAt = Date.now() + MINUTE
  watch(
    () => isVisible.value && isAppVisible.value,
    (isShown, _, onCleanup) => {
      if (!isShown) return
      let timer: ReturnType<typeof setTimeout>
      // The phone's clock may have been set back.
      const wait = () => (timer = setTimeout(runAndWait, Math.min(dueAt - Date.now(), MINUTE)))
      function runAndWait() {
        dueAt = Date.now() + MINUTE
        wait()
        run()
      }
      wait()
      onCleanup(() => clearTimeout(timer))
    },
    { immediate: true },
  )
}

/**
 * Runs when the page opens, and soon after each midnight in China. If the page is covered then, it runs when the page
 * appears again. For periods such as "今天".
 */
export function onNewDay(run: () => void) {
  let day = ''
  function check() {
    const today = chinaDate(Date.now())
    if (today === day) return
    day = today
    run()
  }
  onPageShow(check)
  everyMinute(check)
}

/**
 * For a page that opens another one to choose something. The other page calls `emit` with the choice, and `take` gets
 * it as soon as this page is visible again.
 */
export function onPageResult<T>(event: string, take: (value: T) => void) {
  const { isVisible } = usePage()
  const result = shallowRef<{ value: T }>()
  on<T>(event, value => void (result.value = { value }))
  watch(
    () => isVisible.value && result.value,
    newResult => {
      if (!newResult) return
      result.value = undefined
      take(newResult.value)
    },
  )
}

/** Lets the page handle a back action itself, by returning true. Has no effect outside of a page. */
export function onPageBack(back: BackHandler) {
  const page = inject(PAGE, undefined)
  page?.onBack.add(back)
  onScopeDispose(() => page?.onBack.delete(back))
}

const hideConditions = shallowReactive(new Set<() => boolean>())
export const isTabBarVisible = computed(
  () => !!topPage.value?.route.tab && ![...hideConditions].some(hide => hide()),
)

/** Hides the tab bar while this page is visible and `hide` returns true. */
export function hideTabBar(hide: () => boolean) {
  const { isVisible } = usePage()
  const shouldHide = () => isVisible.value && hide()
  hideConditions.add(shouldHide)
  onScopeDispose(() => hideConditions.delete(shouldHide))
}
