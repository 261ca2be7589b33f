// A page about a period: its reports are `fetched` for that, side by side. The page is covered meanwhile.
import { onScopeDispose, reactive, watch } from 'vue'
import type { Period } from '@/api/home'
import { showBusy } from '@/platform/feedback'
import { onLateReturn } from '@/platform/page'
import { periodOf } from '@/utils/periods'

/**
 * Begins with the period that the page was opened with, or else with today. Whatever is `fetched` with it as its query loads
 * anew when it changes.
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
 * Covers the page while the reports of a new period load, until one of them fails: the others go on. What it returns loads
 * them all anew.
 */
export function coverWhile(period: Period, reports: Report[]) {
  const isDone = () =>
    reports.every(({ loading }) => !loading) ||
    reports.some(({ loading, failure, outdated }) => !loading && (failure || outdated))
  let uncover = () => {}
  function cover() {
    uncover()
    if (!isDone()) uncover = showBusy('加载中')
  }
  // By then each has asked for the new period.
  watch(() => period.start + period.end, cover, { immediate: true, flush: 'post' })
  watch(isDone, done => done && uncover())
  onScopeDispose(() => uncover())

  function reload() {
    reports.forEach(report => report.reload())
    cover()
  }
  onLateReturn(reload)
  return reload
}
