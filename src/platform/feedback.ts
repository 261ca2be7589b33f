// Toasts and loading indicators. They belong to the app, not to a page, and are drawn above everything.
import { reactive } from 'vue'

interface Busy {
  text: string
  /** Blocks every tap while it shows. */
  masked: boolean
}

/** A question, or a message that stays until it is read. */
interface Said {
  title?: string
  text: string
  /** The operator has written it, and may want to copy it. */
  own?: boolean
  /** What came of each of several, by their names. */
  lines?: { name: string; text: string }[]
  /** Hears whether it was "确定". None: there is nothing to choose. */
  answer?: (yes: boolean) => void
}

export const feedback = reactive({
  toast: null as { text: string; icon?: 'success' | 'error' } | null,
  busy: [] as Busy[],
  /** One after the other, the first is seen. */
  said: [] as Said[],
})

let timer: ReturnType<typeof setTimeout>

/** A long text takes longer to read. */
export function toast(
  text: string,
  {
    icon,
    duration = Math.max(2000, 100 * text.length),
  }: { icon?: 'success' | 'error'; duration?: number } = {},
) {
  clearTimeout(timer)
  feedback.toast = { text, icon }
  timer = setTimeout(() => (feedback.toast = null), duration)
}

/** Asks the operator, on whichever page they are by then. */
export const ask = (text: string) => new Promise<boolean>(answer => void feedback.said.push({ text, answer }))

/** Nobody is asked any more: another operator, or another project, has taken the place. What was told stays. */
export function endQuestions() {
  for (const { answer } of feedback.said) answer?.(false)
  feedback.said = feedback.said.filter(({ answer }) => !answer)
}

/** Tells what nobody may miss: it stays until it is read, also where its page was left. */
export const tell = (text: string, more?: Omit<Said, 'text' | 'answer'>) =>
  void feedback.said.push({ text, ...more })

/** For what no server takes yet. */
export const notYet = () => toast('暂未开放', { icon: 'error' })

/** For a second tap on what is being done already. */
export const stillBusy = () => toast('正在处理，请稍候')

/** What must hold, and what is said where it doesn't. */
export type Check = [holds: unknown, refusal: string]

/** Says why the first failed check of a form failed; true when all hold. */
export function passes(...checks: Check[]) {
  const failed = checks.find(([holds]) => !holds)
  if (failed) toast(failed[1])
  return !failed
}

/** So long an answer may hold the operator up, in ms. Some connections hang for minutes. */
const PATIENCE = 10_000

/** Shows an indicator until the function that it returns is called. Several may be up at once; the newest is seen. */
export function showBusy(text = '', masked = true) {
  const mine = reactive({ text, masked })
  setTimeout(() => (mine.masked = false), PATIENCE)
  feedback.busy.push(mine)
  return () => {
    const at = feedback.busy.indexOf(mine)
    if (at >= 0) feedback.busy.splice(at, 1)
  }
}
