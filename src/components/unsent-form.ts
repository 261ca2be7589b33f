// Asks before the operator leaves a long form without submitting it, because everything in it would be lost.
import { watch } from 'vue'
import { askOperator } from '@/platform/feedback'
import { closeKeyboard } from '@/platform/host'
import { onPageBack, usePage } from '@/platform/page'

/**
 * `stored` is the record that the form edits. Returns a function that must be used to submit the form. After that has
 * succeeded, the operator can leave without being asked.
 */
export function askBeforeLeaving(form: object, stored?: { value?: unknown }) {
  const page = usePage()
  /** The form as it was loaded or last submitted. */
  let savedForm = JSON.stringify(form)
  let isSubmitting = false
  watch(
    () => stored?.value,
    () => (savedForm = JSON.stringify(form)),
    { once: true },
  )
  onPageBack(() => {
    // An input method may only pass on its text when the field loses the focus.
    closeKeyboard()
    if (JSON.stringify(form) === savedForm) return false
    // The operator needn't wait for the response: if they leave, a toast shows the result.
    const reason = isSubmitting
      ? '正在提交。如果提交失败，离开后需要重新填写。'
      : '填写的内容还没有提交，离开后会丢失。'
    void askOperator(reason + '确定离开吗？').then(isConfirmed => isConfirmed && page.close())
    return true
  })

  return async (submit: () => Promise<boolean>) => {
    isSubmitting = true
    const ok = await submit().finally(() => (isSubmitting = false))
    if (ok) savedForm = JSON.stringify(form)
    return ok
  }
}
