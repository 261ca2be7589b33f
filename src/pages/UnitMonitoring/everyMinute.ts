import { watch } from 'vue'
import { appShown, usePage } from '@/platform/page'

/** Runs whenever the page is seen, and every minute as long as it is: for what is looked at for an hour. */
export function everyMinute(run: () => unknown) {
  const { seen } = usePage()
  watch(
    () => seen.value && appShown.value,
    (here, _, onCleanup) => {
      if (!here) return
      run()
      const clock = setInterval(run, 60_000)
      onCleanup(() => clearInterval(clock))
    },
    { immediate: true },
  )
}
