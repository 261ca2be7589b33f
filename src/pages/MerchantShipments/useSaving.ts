// Saves the application while it is being written: its steps and its pictures. All of it can be done twice, and nobody
// waits for it: so it is sent with `load`, which leaves the page and its toasts alone.
import { onScopeDispose, ref } from 'vue'
import { load } from '@/api/act'
import {
  CreateMerchantShipment,
  SaveFields,
  UploadImg,
  type Applicant,
  type PictureSlot,
} from '@/api/applyment'
import { NO_ANSWER } from '@/api/failure'
import { identity } from '@/api/identity'
import { shrinkPictures } from '@/components/pictures/ImageCompress'
import { changed } from '@/platform/events'
import { showBusy } from '@/platform/feedback'
import { shownIn, toFields } from './form'
import type { Form } from './rows'
import { createSaves } from './saves'
import { steps } from './steps'

/** What a draft keeps: all steps. The words of the last one go with the filing, too. */
const WRITTEN = steps.map((_, at) => at)

export function useSaving(form: Form, applicant: Applicant, newest: () => Promise<Form | undefined>) {
  const saves = createSaves()
  onScopeDispose(saves.end)
  // The next project's server must not get what is left.
  identity().session.addEventListener('abort', saves.end)

  /** Why something was not saved, or not filed. */
  const refusal = ref('')

  /** What the server holds of the steps. */
  let told = toFields(form, WRITTEN)
  const isChanged = (which: number[]) =>
    Object.entries(toFields(form, which)).some(([name, value]) => value !== told[name])

  /** What wasn't changed here is taken over as it is by now: a colleague may write the same application. */
  async function takeOver(which: number[]) {
    const now = await newest()
    if (!now) return
    for (const [name, value] of Object.entries(toFields(form, which)))
      if (value === told[name]) Object.assign(form, { [name]: now[name as keyof Form] })
    Object.assign(told, toFields(now, which))
  }

  /** The steps that have yet to be saved. They go together, as they are by then. */
  const due = new Set<number>()
  async function sendSteps() {
    const sent = [...due]
    due.clear()
    const call = async () => {
      await takeOver(sent)
      const fields = toFields(form, sent)
      // Until there is an answer, nobody knows which of them the server holds.
      for (const name in fields) if (fields[name] !== told[name]) delete told[name]
      await SaveFields({ ...applicant, ...fields })
      Object.assign(told, fields)
    }
    const outcome = await load(call, { silent: true })
    if (!outcome.ok) for (const step of sent) due.add(step)
    if (outcome.refused) refusal.value = outcome.text
    return outcome
  }

  const isShown = (name: PictureSlot) =>
    WRITTEN.some(step => shownIn(step, form, false).some(row => row.name === name))

  /** Waits for all that is to be saved, and tells whether it is. */
  async function settle() {
    const hide = showBusy('加载中')
    const failed = await saves.settle()
    hide()
    if (!failed) return true
    const picture = steps.flatMap(({ rows }) => rows).find(({ name }) => name === failed.part)
    refusal.value = (picture ? picture.label + '：' : '') + (failed.text || NO_ANSWER)
    return false
  }

  return {
    saves,
    refusal,
    /** The form holds what the server does. A new application is made there with the first save. */
    begin(isNew: boolean) {
      told = toFields(form, WRITTEN)
      // A list of them may lie below.
      const create = () => CreateMerchantShipment(applicant).finally(() => void changed('applyment'))
      if (isNew) saves.begin(() => load(create, { silent: true }))
    },
    saveStep(step: number) {
      due.add(step)
      saves.add('steps', sendSteps)
    },
    saveDraft() {
      for (const step of WRITTEN) due.add(step)
      saves.keep('steps', sendSteps)
      return settle()
    },
    /** Only what can be sent takes its slot. */
    async choosePicture(name: PictureSlot, picture: File) {
      const { ok, value } = await shrinkPictures([picture], '加载中')
      if (!ok) return
      form[name] = picture
      const [, file] = value[0].split(',')
      const call = () => UploadImg({ ...applicant, file, desc: name })
      saves.add(name, async () => {
        const outcome = await load(call, { done: '上传成功', failed: '上传失败' })
        if (outcome.ok || outcome.lost || isShown(name)) return outcome
        // It is asked for no more, so nobody could choose another one in its place.
        form[name] = undefined
        return { ok: true, value: undefined }
      })
    },
    settle,
    isChanged,
    isUnsaved: () => !saves.done() || isChanged(WRITTEN),
  }
}
