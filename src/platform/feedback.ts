// Toasts, loading indicators and messages. They belong to the app rather than to a page, and are shown above
// everything.
import { reactive } from 'vue'

interface Busy {
  text: string
  /** Blocks all taps while it is shown. */
  masked: boolean
}

/** A question, or a message that stays until the operator closes it. */
interface Message {
  title?: string
  text: string
  /** The operator has written this text, so the dialog offers to copy it. */
  own?: boolean
  /** The results of several items, with their names. */
  lines?: { name: string; text: string }[]
  /** Called with true for "确定". Without it, that is the only button. */
  answer?: (yes: boolean) => void
}

export const feedback = reactive({
  toast: null as { text: string; icon?: 'success' | 'error' } | null,
  busy: [] as Busy[],
  /** A queue. The first one is shown. */
  messages: [] as Message[],
})

let timer: ReturnType<typeof setTimeout>

/** Shows a toast, by default longer for a long text. */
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

/** Asks the operator a question, whichever page is open. */
export const askOperator = (text: string) =>
  new Promise<boolean>(answer => void feedback.messages.push({ text, answer }))

/** Answers all open questions with no. For when another operator signs in, or the project changes. Messages stay. */
export function endQuestions() {
  for (const { answer } of feedback.messages) answer?.(false)
  feedback.messages = feedback.messages.filter(({ answer }) => !answer)
}

/** Shows a message that the operator must not miss. It stays until they close it, even if they leave the page. */
export const showMessage = (text: string, options?: Omit<Message, 'text' | 'answer'>) =>
  void feedback.messages.push({ text, ...options })

/** For actions that no server supports yet. */
export const toastUnavailable = () => toast('暂未开放', { icon: 'error' })

/** For a tap on something that is still running. */
export const toastBusy = () => toast('正在处理，请稍候')

/** A condition, and the message if it isn't met. */
export type Check = [isValid: unknown, message: string]

/** Validates a form. Shows the message of the first check that fails, and returns whether all of them passed. */
export function passes(...checks: Check[]) {
  const failedCheck = checks.find(([isValid]) => !isValid)
  if (failedCheck) toast(failedCheck[1])
  return !failedCheck
}

/** How long an indicator may block taps, in ms. Some connections hang for minutes. */
const MASKED_MS = 10_000

/** Shows a loading indicator. Returns a function that hides it. If there are several, the newest one is visible. */
export function showBusy(text = '', masked = true) {
  const indicator = reactive({ text, masked })
  setTimeout(() => (indicator.masked = false), MASKED_MS)
  feedback.busy.push(indicator)
  return () => {
    const index = feedback.busy.indexOf(indicator)
    if (index >= 0) feedback.busy.splice(index, 1)
  }
}
