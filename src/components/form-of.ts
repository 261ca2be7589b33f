// What is typed on a page: for a new record, or on top of the stored one, once that has loaded.
import { reactive, watch } from 'vue'
import { asOpened } from '@/api/rebase'

/** Loaded anew, what is `stored` takes nothing away: `rebase` looks after what has changed there. */
export function formOf<Stored, Form extends object>(
  stored: { value?: Stored } | undefined,
  toForm: (stored?: Stored) => Form,
) {
  const form = reactive(toForm()) as Form
  watch(
    () => stored?.value,
    now => asOpened(Object.assign(form, toForm(now))),
    { once: true },
  )
  return form
}
