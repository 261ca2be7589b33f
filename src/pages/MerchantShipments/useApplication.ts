// The application that the page fills in: opened, or begun, and filed.
import { reactive, watch } from 'vue'
import { act, load } from '@/api/act'
import {
  GetMerchantShipmentsHistoryList,
  GetSingleMerchantShipment,
  Submit,
  type ApplymentHistoryRow,
} from '@/api/applyment'
import { NO_ANSWER } from '@/api/failure'
import { fetched } from '@/components/fetched'
import { useRootStore } from '@/store'
import { isRecord, toList, toRecord } from '@/utils/values'
import { toFields, toForm } from './form'
import { settled } from './steps'
import { useSaving } from './useSaving'

const isFiled = ({ submit_status }: ApplymentHistoryRow) => [1, 2].includes(submit_status)

export type Application = ReturnType<typeof useApplication>

export function useApplication(organization_type: string, number: string) {
  const { project } = useRootStore().userSystemInfo
  const project_id = project?.projectappid ?? ''
  const applicant = { project_id, project_name: project?.projectname ?? '', organization_type }

  /** Those of this type, the newest first. */
  async function history() {
    const rows = toList<ApplymentHistoryRow>(await GetMerchantShipmentsHistoryList({ project_id }))
    return rows
      .filter(row => row.organization_type === organization_type)
      .sort((one, other) => (one.created_time < other.created_time ? 1 : -1))
  }

  /** Without a number, it is the one of this type that is still written. */
  async function open() {
    const rows = await history()
    const written = rows.find(row => !isFiled(row))
    const out_request_no = number || written?.out_request_no
    // Whatever is saved names only the type.
    const reached = written ?? rows[0]
    return {
      out_request_no,
      status: rows.find(row => row.out_request_no === out_request_no)?.submit_status,
      /** It can only be looked at: changes would land in the other one. */
      fixed: !!out_request_no && reached?.out_request_no !== out_request_no,
      stored: out_request_no ? await GetSingleMerchantShipment({ out_request_no }) : {},
    }
  }
  const opened = fetched(settled[organization_type] && open, {}, { is: ({ stored }) => isRecord(stored) })

  const form = reactive(toForm({}, organization_type))
  const saving = useSaving(form, applicant)
  watch(
    () => opened.value,
    now => {
      if (!now) return
      Object.assign(form, toForm(now.stored, organization_type))
      saving.begin(!now.out_request_no)
    },
  )

  /** Only the history knows where no answer came. Undefined: it could not be asked. */
  async function isFiledNow() {
    const { ok, value: rows = [] } = await load(history, { busy: '加载中' })
    const { out_request_no, status } = opened.value!
    const mine = rows.filter(row => !out_request_no || row.out_request_no === out_request_no)
    return ok ? mine.length > 0 && mine.every(row => isFiled(row) && row.submit_status !== status) : undefined
  }

  /** It may be filed already: it is not sent again before the history has said no. */
  let doubtful = false
  async function file() {
    if (!(await saving.settle())) return false
    if (!doubtful) {
      const { business_addition_desc } = toFields(form, [3])
      const call = () => Submit({ ...applicant, business_addition_desc })
      const { ok, value, text, lost } = await act(call, { busy: '加载中', silent: true, topic: 'applyment' })
      if (toRecord<{ out_request_no: string }>(value).out_request_no) return true
      if (!ok && !lost) {
        saving.refusal.value = text
        return false
      }
    }
    const filed = await isFiledNow()
    doubtful = filed === undefined
    if (filed === false) saving.refusal.value = NO_ANSWER
    return !!filed
  }

  return {
    ...saving,
    form,
    opened,
    /** What is filed is mostly only looked at. */
    saveStep(step: number) {
      if (!opened.value!.status || saving.isChanged([step])) saving.saveStep(step)
    },
    file,
  }
}
