import { reactive, watch } from 'vue'
import { useUserGroups } from '@/components/residents/useUserGroups'
import { toNewForm } from './resident-form'

/** The form for a new resident. The first group is selected by default. */
export function useNewResident() {
  const form = reactive(toNewForm())
  const groups = useUserGroups({ free: true })
  // Must be synchronous: code that awaits `groups.ready` needs the default group right after that.
  watch(
    () => groups.rows,
    rows => (form.group_id ||= rows?.[0]?.id ?? ''),
    { flush: 'sync' },
  )

  /** Clears the form for the next resident. Address, group and sex stay, because they are often the same. */
  function clear() {
    const { name, phone, cloud_card_id, deposit, credit, description } = toNewForm()
    Object.assign(form, { name, phone, cloud_card_id, deposit, credit, description })
  }

  return { form, groups, clear }
}
