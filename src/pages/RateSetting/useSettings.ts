// Loads, checks and saves the settings on a tab of the rate settings.
import { ref, watch, type Ref } from 'vue'
import { markSaved, mergeWithStored, trackForm, type FormPart } from '@/api/merge-with-stored'
import { isMissing } from '@/components/record'
import { useAsyncData } from '@/components/useAsyncData'
import { toast } from '@/platform/feedback'
import { mutateWithPermission } from '@/store/mutate-with-permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { toRecord } from '@/utils/values'
import type { SavingCheck } from './checks'

const needs = EnumPermissionNames.机器费率管理

/**
 * `form` is undefined until the settings have loaded. Otherwise, the operator could overwrite them without having seen
 * them.
 */
export function useSettings<Form extends object>(
  get: () => Promise<Form | true>,
  /**
   * The parts of the form by label. Each consists of some fields with their defaults for a project without settings.
   */
  fields: Record<string, Partial<Form>>,
  checks: (form: Form) => SavingCheck<Form>[],
) {
  const empty: Form = Object.assign({}, ...Object.values(fields))
  const parts = Object.entries(fields).map(([label, part]) => [
    label,
    ...Object.keys(part),
  ]) as FormPart<Form>[]
  async function loadSettings() {
    const stored = Object.entries(toRecord<Form>(await get()))
    return {
      ...empty,
      ...Object.fromEntries(stored.filter(([name, value]) => name in empty && !isMissing(value))),
    }
  }
  const settings = useAsyncData(loadSettings, {}, { needs })
  const form = ref() as Ref<Form | undefined>
  watch(
    () => settings.value,
    value => (form.value = value && trackForm({ ...value })),
  )

  /** Checks the form. If something is wrong, shows the reason and returns false. */
  function isValid() {
    const [, message, fieldToClear] = checks(form.value!).find(([holds]) => !holds) ?? []
    if (fieldToClear) Object.assign(form.value!, { [fieldToClear]: '' })
    if (message) toast(message)
    return !message
  }

  /** Saves all settings on the tab together, unless a colleague has changed any of them meanwhile. */
  async function save(send: () => Promise<unknown>, done?: string) {
    const submittedForm = form.value!
    const mergeAndSend = () =>
      mergeWithStored(submittedForm, parts, settings.loadStored, now => now).then(send)
    const { ok } = await mutateWithPermission(mergeAndSend, { needs, busy: '保存中...', done })
    if (!ok) return false
    markSaved(submittedForm)
    void settings.reload()
    return true
  }

  return { settings, form, isValid, save }
}
