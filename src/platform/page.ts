// What a page can ask of its place among the open pages.
import { computed, inject, onScopeDispose, ref, shallowReactive, watch, type InjectionKey } from 'vue'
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

/** Runs when the page is opened, and whenever it is seen again. */
export function onPageShow(show: () => void) {
  watch(usePage().seen, seen => seen && show(), { immediate: true })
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
