// For `fetched` and `usePagedList` alone: loads anew what they show, once one of their topics has changed.
import { watch } from 'vue'
import { on, type Topic } from '@/platform/events'
import { usePage } from '@/platform/page'

/** At once while the page is seen, or else when it is seen again. `reload` tells whether it could. */
export function whenChanged(
  topics: Topic[],
  reload: () => Promise<boolean>,
  {
    shown = () => true,
    take = () => false,
    begun = true,
  }: {
    /** Of what stands on a tab. */
    shown?: () => boolean
    /** May do with bringing a changed record up to date. */
    take?: (record: object) => boolean
    /** False: it has yet to be loaded at all. */
    begun?: boolean
  } = {},
) {
  const { seen } = usePage()
  const isSeen = () => seen.value && shown()
  let stale = !begun

  async function refresh() {
    if (!stale || !isSeen()) return
    stale = false
    const done = await reload()
    stale ||= !done
  }
  watch(isSeen, refresh, { immediate: true })

  for (const topic of topics)
    on('changed ' + topic, (record?: object) => {
      if (record && !stale && take(record)) return
      stale = true
      return refresh()
    })
}
