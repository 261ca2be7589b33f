// The data of a form: empty for a new record, or that of a stored one as soon as it has loaded.
import { reactive, watch } from 'vue'
import { trackForm } from '@/api/merge-with-stored'

/**
 * If `stored` reloads later, the form stays as it is, so that nothing typed is lost. `mergeWithStored` merges what has
 * changed in the stored record.
 */
export function formOf<Stored, Form extends object>(
  stored: { value?: Stored } | undefined,
  toForm: (stored?: Stored) => Form,
) {
  const form = reactive(toForm()) as Form
  watch(
    () => stored?.value,
    now => trackForm(Object.assign(form, toForm(now))),
    { once: true },
  )
  return form
}
