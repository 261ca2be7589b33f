import { reactive, watch } from 'vue'
import { useUserGroups } from '@/components/residents/useUserGroups'
import { toNewForm } from './resident-form'

/** What is entered of a newcomer, who is in the first group until another one is chosen. */
export function useNewResident() {
  const form = reactive(toNewForm())
  const groups = useUserGroups({ free: true })
  // At once: whoever waits for the groups goes on with the first.
  watch(
    () => groups.rows,
    rows => (form.group_id ||= rows?.[0]?.id ?? ''),
    { flush: 'sync' },
  )

  /** Makes room for the next one, who often lives nearby. */
  function clear() {
    const { name, phone, cloud_card_id, deposit, credit, description } = toNewForm()
    Object.assign(form, { name, phone, cloud_card_id, deposit, credit, description })
  }

  return { form, groups, clear }
}
