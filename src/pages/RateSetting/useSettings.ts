import { ref, watch, type Ref } from 'vue'
import { Failure, notSent } from '@/api/failure'
import { fetched } from '@/components/fetched'
import { isNone } from '@/components/record'
import { toast } from '@/platform/feedback'
import { change } from '@/store/change'
import { EnumPermissionNames } from '@/utils/permissions'
import { toRecord } from '@/utils/values'
import type { SavingCheck } from './checks'

const gate = EnumPermissionNames.机器费率管理

/** The settings of a tab as a form. Until they are there, there is none: nothing is saved over them unseen. */
export function useSettings<Form extends object>(
  get: () => Promise<Form>,
  /** What stands there where the project has none yet. */
  empty: Form,
  checks: (form: Form) => SavingCheck<Form>[],
) {
  async function read() {
    const told = Object.entries(toRecord<Form>(await get()))
    return {
      ...empty,
      ...Object.fromEntries(told.filter(([name, value]) => name in empty && !isNone(value))),
    }
  }
  const settings = fetched(read, {}, { gate })
  const form = ref() as Ref<Form | undefined>
  watch(
    () => settings.value,
    value => (form.value = value && { ...value }),
  )

  /** Otherwise it says what is wrong first. */
  function isSound() {
    const [, refusal, emptied] = checks(form.value!).find(([holds]) => !holds) ?? []
    if (emptied) Object.assign(form.value!, { [emptied]: '' })
    if (refusal) toast(refusal)
    return !refusal
  }

  const isAlike = (one: Form, other: Form) =>
    Object.keys(empty).every(name => String(one[name as keyof Form]) === String(other[name as keyof Form]))

  /** All are sent at once. What a colleague has set since they were loaded is shown first, not undone unseen. */
  const save = (send: () => Promise<unknown>, done?: string) =>
    change(
      async () => {
        const now = await read().catch(notSent)
        // A save whose answer was lost has left what is typed.
        if (!isAlike(now, settings.value!) && !isAlike(now, form.value!)) {
          settings.value = now
          throw new Failure('配置刚被修改，请核对后再保存', 'refused')
        }
        await send()
      },
      { gate, busy: '保存中...', done },
    )

  return { settings, form, isSound, save }
}
