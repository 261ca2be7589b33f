// Opens an existing application or starts a new one, and files it.
import { reactive, watch } from 'vue'
import { GetSingleMerchantShipment, SubmitMerchantShipment } from '@/api/applyment'
import { Failure, NO_ANSWER } from '@/api/failure'
import { mutate } from '@/api/run-call'
import { useAsyncData } from '@/components/useAsyncData'
import { showMessage } from '@/platform/feedback'
import { usePage } from '@/platform/page'
import { useRootStore } from '@/store'
import { isRecord, toRecord } from '@/utils/values'
import { applicationsOf, findFiled, isFiled } from './find-applications'
import { toFields, toForm } from './form'
import { fixedValues } from './steps'
import { useSaving } from './useSaving'

export type Application = ReturnType<typeof useApplication>

export function useApplication(organization_type: string, number: string) {
  const page = usePage()
  const { project } = useRootStore().userSystemInfo
  const project_id = project?.projectappid ?? ''
  const applicant = { project_id, project_name: project?.projectname ?? '', organization_type }

  /**
   * Loads the application with this number. Without a number, loads the draft with this legal form, if there is one.
   */
  async function open() {
    const rows = await applicationsOf(applicant)
    const draft = rows.find(row => !isFiled(row))
    const out_request_no = number || draft?.out_request_no
    // Requests that save something contain the legal form, but no number. The server applies them to this one.
    const saveTarget = draft ?? rows[0]
    return {
      out_request_no,
      wasFiled: rows.some(row => row.out_request_no === out_request_no && isFiled(row)),
      /** Whether the application can only be viewed, because changes would be saved in another one. */
      isReadOnly: !!out_request_no && saveTarget?.out_request_no !== out_request_no,
      stored: out_request_no ? await GetSingleMerchantShipment({ out_request_no }) : {},
    }
  }
  const record = useAsyncData(
    // For an unknown legal form, nothing is loaded.
    fixedValues[organization_type] && open,
    {},
    { isFound: ({ stored }) => isRecord(stored) },
  )

  const form = reactive(toForm({}, organization_type))
  /** The number of the draft that was created when the form was saved for the first time. */
  let createdNumber: string | undefined
  /** Loads the current state of the application. Undefined if the server doesn't list it yet. */
  async function latestApplication() {
    if (!record.value?.out_request_no)
      createdNumber ??= (await applicationsOf(applicant)).find(row => !isFiled(row))?.out_request_no
    const out_request_no = record.value?.out_request_no || createdNumber
    if (out_request_no) return toForm(await GetSingleMerchantShipment({ out_request_no }), organization_type)
  }
  const saving = useSaving(form, applicant, latestApplication)
  watch(
    () => record.value,
    application => {
      if (!application) return
      Object.assign(form, toForm(application.stored, organization_type))
      saving.begin(!application.out_request_no)
    },
  )

  async function send() {
    // `settle` has already shown what couldn't be saved.
    if (!(await saving.settle())) throw new Failure('', 'refused')
    const { business_addition_desc } = toFields(form, [3])
    const reply = await SubmitMerchantShipment({ ...applicant, business_addition_desc })
    // Only a response with a number confirms that the application was filed.
    if (!toRecord<{ out_request_no: string }>(reply).out_request_no)
      throw new Failure(NO_ANSWER, 'unanswered')
  }

  async function file() {
    const { wasFiled, out_request_no } = record.value!
    const { ok, text } = await mutate(send, {
      busy: '加载中',
      silent: true,
      topic: 'applyment',
      recordId: organization_type,
      once: {
        kind: 'filing',
        what: '商户进件',
        searchKey: { project_id, organization_type, again: wasFiled ? out_request_no : undefined },
        find: findFiled,
        // Compared as JSON, in which every file is `{}`. So use the time when it was last changed.
        sent: Object.values(form).map(each => (each instanceof File ? each.lastModified : each)),
      },
    })
    // If the operator has left the page, they need a dialog. Otherwise, they would believe that the application was
    // filed.
    if (text && !page.isVisible.value) showMessage('商户进件：' + text, { title: '提交失败' })
    else if (text) saving.errorText.value = text
    return ok
  }

  return {
    ...saving,
    form,
    record,
    /** Saves a step. Filed applications are usually only viewed, so they are only saved if the step was changed. */
    saveStep(step: number) {
      if (!record.value!.wasFiled || saving.isChanged([step])) saving.saveStep(step)
    },
    file,
  }
}
