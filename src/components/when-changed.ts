// Reloads `useAsyncData` and `usePagedList` when one of their topics has changed. Only for these two.
import { watch } from 'vue'
import { on, type Topic } from '@/platform/events'
import { usePage } from '@/platform/page'

/**
 * Reloads immediately if the page is visible, otherwise when it becomes visible again. `reload` returns whether it has
 * succeeded.
 */
export function whenChanged(
  topics: Topic[],
  reload: () => Promise<boolean>,
  {
    shown = () => true,
    patch = () => false,
    isLoaded = true,
  }: {
    /** For data on a tab: whether the tab is open. */
    shown?: () => boolean
    /** Tries to update the changed record without a reload. Returns whether that was possible. */
    patch?: (record: object) => boolean
    /** False if nothing has been loaded yet. */
    isLoaded?: boolean
  } = {},
) {
  const { isVisible } = usePage()
  const isSeen = () => isVisible.value && shown()
  let isOutdated = !isLoaded

  async function refresh() {
    if (!isOutdated || !isSeen()) return
    isOutdated = false
    const hasSucceeded = await reload()
    isOutdated ||= !hasSucceeded
  }
  watch(isSeen, refresh, { immediate: true })

  for (const topic of topics)
    on('changed ' + topic, (record?: object) => {
      if (record && !isOutdated && patch(record)) return
      isOutdated = true
      return refresh()
    })
}
