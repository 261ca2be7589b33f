// Saves the application as a draft while the operator fills it in: the fields of each step, and the pictures. Uses
// `load` rather than `mutate`, because saving twice does no harm, and the page must stay usable meanwhile.
import { onScopeDispose, ref } from 'vue'
import {
  CreateMerchantShipment,
  SaveFields,
  UploadImg,
  type Applicant,
  type PictureSlot,
} from '@/api/applyment'
import { NO_ANSWER } from '@/api/failure'
import { identity } from '@/api/identity'
import { load } from '@/api/run-call'
import { shrinkPictures } from '@/components/pictures/ImageCompress'
import { notifyChanged } from '@/platform/events'
import { showBusy } from '@/platform/feedback'
import { shownIn, toFields, unchangedFields } from './form'
import type { Form } from './rows'
import { createSaveQueue } from './save-queue'
import { steps } from './steps'

/** The last step is saved with the others, although its text is sent again when the application is filed. */
const ALL_STEPS = steps.map((_, at) => at)

export function useSaving(form: Form, applicant: Applicant, loadStored: () => Promise<Form | undefined>) {
  const saves = createSaveQueue()
  onScopeDispose(saves.end)
  // If the operator switches projects, drop what isn't saved yet. It must not reach the server of the new project.
  identity().session.addEventListener('abort', saves.end)

  /** Why something was not saved, or not filed. */
  const refusal = ref('')

  /** The fields as they are stored on the server. Those whose stored value is unknown are missing. */
  let lastSaved = toFields(form, ALL_STEPS)
  const isChanged = (which: number[]) =>
    Object.entries(toFields(form, which)).some(([name, value]) => value !== lastSaved[name])

  /** Takes over what a colleague has changed in the same application. */
  async function adoptStored(which: number[]) {
    const now = await loadStored()
    if (!now) return
    Object.assign(form, unchangedFields(form, which, lastSaved, now))
    Object.assign(lastSaved, toFields(now, which))
  }

  /** The steps that aren't saved yet. They are sent together, with the values that they have by then. */
  const unsaved = new Set<number>()
  async function sendSteps() {
    const sent = [...unsaved]
    unsaved.clear()
    const call = async () => {
      await adoptStored(sent)
      const fields = toFields(form, sent)
      // Until the server responds, it is unknown whether it has stored the new values.
      for (const name in fields) if (fields[name] !== lastSaved[name]) delete lastSaved[name]
      await SaveFields({ ...applicant, ...fields })
      Object.assign(lastSaved, fields)
    }
    const outcome = await load(call, { silent: true })
    if (!outcome.ok) for (const step of sent) unsaved.add(step)
    if (outcome.kind === 'refused') refusal.value = outcome.text
    return outcome
  }

  const isShown = (name: PictureSlot) =>
    ALL_STEPS.some(step => shownIn(step, form, false).some(row => row.name === name))

  /** Waits until everything is saved, and tries again if something has failed. Returns whether that succeeded. */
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
    /**
     * Call it when the form contains exactly what the server has stored: after loading, and after filing. A new
     * application is created on the server right before its first save.
     */
    begin(isNew: boolean) {
      lastSaved = toFields(form, ALL_STEPS)
      // A page below this one may list the applications.
      const create = () => CreateMerchantShipment(applicant).finally(() => void notifyChanged('applyment'))
      if (isNew) saves.begin(() => load(create, { silent: true }))
    },
    saveStep(step: number) {
      unsaved.add(step)
      saves.add('steps', sendSteps)
    },
    saveDraft() {
      for (const step of ALL_STEPS) unsaved.add(step)
      saves.keep('steps', sendSteps)
      return settle()
    },
    /**
     * Puts a picture into its slot and uploads it. A picture that can't be sent, e.g. because it is too large, doesn't
     * get into the slot.
     */
    async choosePicture(name: PictureSlot, picture: File) {
      const { ok, value } = await shrinkPictures([picture], '加载中')
      if (!ok) return
      form[name] = picture
      const [, file] = value[0].split(',')
      const call = () => UploadImg({ ...applicant, file, desc: name })
      saves.add(name, async () => {
        const outcome = await load(call, { done: '上传成功', failed: '上传失败' })
        if (outcome.ok || outcome.kind !== 'refused' || isShown(name)) return outcome
        // The slot is no longer part of the form, so the operator couldn't replace the rejected picture. Drop it.
        form[name] = undefined
        return { ok: true, value: undefined }
      })
    },
    settle,
    isChanged,
    isUnsaved: () => !saves.done() || isChanged(ALL_STEPS),
  }
}
