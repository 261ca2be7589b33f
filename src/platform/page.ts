// What a page can ask of its place among the open pages.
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
import { on } from './events'
import { goBack, topPage, type OpenPage } from './pages'

export const PAGE: InjectionKey<OpenPage> = Symbol('page')

export function usePage() {
  const page = inject(PAGE)!
  return {
    /** True while no other page covers this one. */
    seen: computed(() => topPage.value === page),
    /** Closes this page, unless another one is above it by now. */
    close: () => void (topPage.value === page && goBack()),
  }
}

/** False while another app covers this one. */
export const appShown = ref(!document.hidden)
document.addEventListener('visibilitychange', () => (appShown.value = !document.hidden))

let taps = 0
addEventListener('click', () => taps++, true)

let released = 0
addEventListener('pointerdown', () => (released = Infinity), true)
for (const end of ['pointerup', 'pointercancel']) addEventListener(end, () => (released = Date.now()), true)

/** A finger is on the screen, or its tap is on the way: what moved now would be tapped in place of what was meant. */
export const isTouched = () => Date.now() - released < 100

/** For what opens once it has loaded: tells then whether the operator still waits, or has gone on to something else. */
export function startWaiting() {
  const [page, tap] = [topPage.value, taps]
  return () => page === topPage.value && tap === taps
}

/** Runs when the page is opened, and whenever it is seen again: other apps cover it, too. */
export function onPageShow(show: () => void) {
  const { seen } = usePage()
  watch(
    () => seen.value && appShown.value,
    here => here && show(),
    { immediate: true },
  )
}

/** Runs when the page is seen again after a while, for figures that have grown meanwhile. */
export function onLateReturn(refresh: () => void) {
  const { seen } = usePage()
  let asked = Date.now()
  watch(
    () => seen.value && appShown.value,
    here => {
      if (!here || Date.now() - asked < 10 * 60_000) return
      asked = Date.now()
      refresh()
    },
  )
}

const MINUTE = 60_000

/** Runs every minute as long as the page is seen, or once it is again: for what is looked at for an hour. */
export function everyMinute(run: () => void) {
  const { seen } = usePage()
  let due = Date.now() + MINUTE
  watch(
    () => seen.value && appShown.value,
    (here, _, onCleanup) => {
      if (!here) return
      let clock: ReturnType<typeof setTimeout>
      // The phone's clock may have been put back.
      const wait = () => (clock = setTimeout(go, Math.min(due - Date.now(), MINUTE)))
      function go() {
        due = Date.now() + MINUTE
        wait()
        run()
      }
      wait()
      onCleanup(() => clearTimeout(clock))
    },
    { immediate: true },
  )
}

/** Takes over what the page above has chosen and `emit`s, once this one is seen again, or is by then. */
export function onHandedBack<T>(event: string, take: (value: T) => void) {
  const { seen } = usePage()
  const handed = shallowRef<{ value: T }>()
  on<T>(event, value => void (handed.value = { value }))
  watch(
    () => seen.value && handed.value,
    now => {
      if (!now) return
      handed.value = undefined
      take(now.value)
    },
  )
}

/** Lets the page answer a system back itself, by returning true. Outside a page nobody asks. */
export function onPageBack(back: (byKey: boolean) => boolean) {
  const page = inject(PAGE, undefined)
  page?.onBack.add(back)
  onScopeDispose(() => page?.onBack.delete(back))
}

const hiding = shallowReactive(new Set<() => boolean>())
export const tabBarShown = computed(() => !!topPage.value?.route.tab && ![...hiding].some(hide => hide()))

/** Hides the tab bar while this page is seen and `hide` holds. */
export function hideTabBar(hide: () => boolean) {
  const { seen } = usePage()
  const mine = () => seen.value && hide()
  hiding.add(mine)
  onScopeDispose(() => hiding.delete(mine))
}
