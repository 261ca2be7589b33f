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
import { toFields, unchangedFields, visibleRows } from './form'
import type { Form } from './rows'
import { createSaveQueue } from './save-queue'
import { steps } from './steps'

/** The last step is saved with the others, although its text is sent again when the application is filed. */
const ALL_STEPS = steps.map((_, at) => at)

export function useSaving(form: Form, applicant: Applicant, loadStored: () => Promise<Form | undefined>) {
  const saveQueue = createSaveQueue()
  onScopeDispose(saveQueue.end)
  // If the operator switches projects, drop what isn't saved yet. It must not reach the server of the new project.
  identity().session.addEventListener('abort', saveQueue.end)

  /** Why something was not saved, or not filed. */
  const errorText = ref('')

  /** The fields as they are stored on the server. Those whose stored value is unknown are missing. */
  let lastSaved = toFields(form, ALL_STEPS)
  const isChanged = (stepNumbers: number[]) =>
    Object.entries(toFields(form, stepNumbers)).some(([name, value]) => value !== lastSaved[name])

  /** Takes over what a colleague has changed in the same application. */
  async function adoptStored(stepNumbers: number[]) {
    const stored = await loadStored()
    if (!stored) return
    Object.assign(form, unchangedFields(form, stepNumbers, lastSaved, stored))
    Object.assign(lastSaved, toFields(stored, stepNumbers))
  }

  /** The steps that aren't saved yet. They are sent together, with the values that they have by then. */
  const unsavedSteps = new Set<number>()
  async function sendSteps() {
    const sentSteps = [...unsavedSteps]
    unsavedSteps.clear()
    const call = async () => {
      await adoptStored(sentSteps)
      const fields = toFields(form, sentSteps)
      // Until the server responds, it is unknown whether it has stored the new values.
      for (const name in fields) if (fields[name] !== lastSaved[name]) delete lastSaved[name]
      await SaveFields({ ...applicant, ...fields })
      Object.assign(lastSaved, fields)
    }
    const outcome = await load(call, { silent: true })
    if (!outcome.ok) for (const step of sentSteps) unsavedSteps.add(step)
    if (outcome.kind === 'refused') errorText.value = outcome.text
    return outcome
  }

  const isVisible = (name: PictureSlot) =>
    ALL_STEPS.some(step => visibleRows(step, form, false).some(row => row.name === name))

  /** Waits until everything is saved, and tries again if something has failed. Returns whether that succeeded. */
  async function settle() {
    const hide = showBusy('加载中')
    const failed = await saveQueue.settle()
    hide()
    if (!failed) return true
    const picture = steps.flatMap(({ rows }) => rows).find(({ name }) => name === failed.part)
    errorText.value = (picture ? picture.label + '：' : '') + (failed.text || NO_ANSWER)
    return false
  }

  return {
    saveQueue,
    errorText,
    /**
     * Call it when the form contains exactly what the server has stored: after loading, and after filing. A new
     * application is created on the server right before its first save.
     */
    begin(isNew: boolean) {
      lastSaved = toFields(form, ALL_STEPS)
      // The previous page may list the applications.
      const create = () => CreateMerchantShipment(applicant).finally(() => void notifyChanged('applyment'))
      if (isNew) saveQueue.begin(() => load(create, { silent: true }))
    },
    saveStep(step: number) {
      unsavedSteps.add(step)
      saveQueue.add('steps', sendSteps)
    },
    saveDraft() {
      for (const step of ALL_STEPS) unsavedSteps.add(step)
      saveQueue.enqueue('steps', sendSteps)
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
      saveQueue.add(name, async () => {
        const outcome = await load(call, { done: '上传成功', failed: '上传失败' })
        if (outcome.ok || outcome.kind !== 'refused' || isVisible(name)) return outcome
        // The slot is no longer part of the form, so the operator couldn't replace the rejected picture. Drop it.
        form[name] = undefined
        return { ok: true, value: undefined }
      })
    },
    settle,
    isChanged,
    isUnsaved: () => !saveQueue.isDone() || isChanged(ALL_STEPS),
  }
}
