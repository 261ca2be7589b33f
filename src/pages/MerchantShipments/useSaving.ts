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
import { CompressAndToBase64 } from '@/components/ImageCompress'
import { showBusy } from '@/platform/feedback'
import { toFields } from './form'
import type { Form } from './rows'
import { createSaves } from './saves'
import { steps } from './steps'

/** The last step is not saved: it goes with the filing. */
const WRITTEN = [0, 1, 2]

export function useSaving(form: Form, applicant: Applicant) {
  const saves = createSaves()
  onScopeDispose(saves.end)

  /** Why something was not saved, or not filed. */
  const refusal = ref('')

  /** What the server holds of the steps. */
  let told = toFields(form, WRITTEN)
  const isChanged = (which: number[]) =>
    Object.entries(toFields(form, which)).some(([name, value]) => value !== told[name])

  /** The steps that have yet to be saved. They go together, as they are by then. */
  const due = new Set<number>()
  function save(which: number[]) {
    for (const step of which) due.add(step)
    saves.add('steps', sendSteps)
  }
  async function sendSteps() {
    const sent = [...due]
    due.clear()
    const fields = toFields(form, sent)
    const call = () => SaveFields({ ...applicant, ...fields })
    const outcome = await load(call, { silent: true })
    if (outcome.ok) Object.assign(told, fields)
    else for (const step of sent) due.add(step)
    if (outcome.text && !outcome.lost) refusal.value = outcome.text
    return outcome
  }

  /** Makes one picture after the other ready to be sent. */
  let making: Promise<unknown> = Promise.resolve()
  async function sendPicture(name: PictureSlot, picture: File, former?: Form[PictureSlot]) {
    const { ok, value } = await load(() => CompressAndToBase64([picture], true))
    if (ok) {
      const [, file] = JSON.parse(value)[0].split(',')
      const call = () => UploadImg({ ...applicant, file, desc: name })
      saves.add(name, () => load(call, { done: '上传成功', failed: '上传失败' }))
    } else if (form[name] === picture) form[name] = former
  }

  /** Waits for all that is to be saved, and tells whether it is. */
  async function settle() {
    const hide = showBusy('加载中')
    await making
    const failed = await saves.settle()
    hide()
    if (!failed) return true
    const picture = steps.flatMap(({ rows }) => rows).find(({ name }) => name === failed.part)
    refusal.value = (picture ? picture.label.replace('*', '') + '：' : '') + (failed.text || NO_ANSWER)
    return false
  }

  return {
    saves,
    refusal,
    /** The form holds what the server does. A new application is made there with the first save. */
    begin(isNew: boolean) {
      told = toFields(form, WRITTEN)
      if (isNew) saves.begin(() => load(() => CreateMerchantShipment(applicant), { silent: true }))
    },
    save,
    saveDraft() {
      save(WRITTEN)
      return settle()
    },
    choosePicture(name: PictureSlot, picture: File) {
      const former = form[name]
      form[name] = picture
      making = making.then(() => sendPicture(name, picture, former))
    },
    settle,
    isChanged,
    isUnsaved: () => !saves.done() || isChanged(WRITTEN),
  }
}
