// For pages that load several reports about the same period with `useAsyncData`. A loading indicator covers the page
// meanwhile.
import { onScopeDispose, reactive, watch } from 'vue'
import type { Period } from '@/api/home'
import { showBusy } from '@/platform/feedback'
import { onLateReturn } from '@/platform/page'
import { periodOf } from '@/utils/periods'

/**
 * The period of a page. It starts with the one from the page's address, or else with today. Pass it to `useAsyncData`
 * as the query: then the report reloads when the period changes.
 */
export const usePeriod = ({ start, end }: Partial<Period> = {}): Period =>
  reactive(start && end ? { start, end } : periodOf(0))

interface Report {
  loading: boolean
  failure: string
  outdated: boolean
  reload(): unknown
}

/**
 * Shows one loading indicator while the reports load a new period. It disappears when all have loaded or one has failed.
 * Returns a function that reloads all reports. They also reload when the operator returns to the page much later.
 */
export function loadTogether(period: Period, reports: Report[]) {
  const isDone = () =>
    reports.every(({ loading }) => !loading) ||
    reports.some(({ loading, failure, outdated }) => !loading && (failure || outdated))
  let hide = () => {}
  function show() {
    hide()
    if (!isDone()) hide = showBusy('加载中')
  }
  // `flush: 'post'` makes this run after the reports have started to load the new period.
  watch(() => period.start + period.end, show, { immediate: true, flush: 'post' })
  watch(isDone, done => done && hide())
  onScopeDispose(() => hide())

  function reload() {
    reports.forEach(report => report.reload())
    show()
  }
  onLateReturn(reload)
  return reload
}
