// The application as a record: read from a stored one, checked and sent, all by the table of its steps.
import type { StoredShipment } from '@/api/applyment'
import type { Check } from '@/platform/feedback'
import type { Form, Row } from './rows'
import { settled, steps } from './steps'

/** In place of a day that never comes. */
export const FOREVER = '长期'

/** Two days, as JSON text. */
function toPeriod(text = ''): unknown[] {
  try {
    const days = JSON.parse(text)
    return Array.isArray(days) ? days : []
  } catch {
    return []
  }
}

/** The stored application, under the names that it is sent with. */
function rename({
  business_time,
  id_card_valid_time_end,
  ...stored
}: StoredShipment): Record<string, unknown> {
  const [start, end] = toPeriod(business_time)
  return {
    ...stored,
    business_time_start: start,
    business_time_end: stored.business_time_end || end,
    id_card_valid_time: id_card_valid_time_end === FOREVER ? FOREVER : stored.id_card_valid_time,
  }
}

function read({ kind, start }: Row, stored: unknown) {
  if (kind === 'picture') return stored ? { url: String(stored) } : undefined
  // A code that was never chosen can come as 0.
  if (kind === 'choice') return stored || ''
  if (kind === 'flag') return stored ? String(stored === 'true') : start
  return String(stored ?? '')
}

/** The form, filled whole from what is stored. */
export function toForm(stored: StoredShipment, organization_type: string) {
  const known = rename(stored)
  const rows = steps.flatMap(({ rows }) => rows)
  return {
    ...Object.fromEntries(rows.map(row => [row.name, read(row, known[row.name])])),
    organization_type,
    id_doc_type: 'IDENTIFICATION_TYPE_MAINLAND_IDCARD',
    ...settled[organization_type],
  } as Form
}

/** Text that is pasted can have breaks, which no name or address has. */
const onOneLine = (text: string) => text.replace(/[\r\n]+/g, '').trim()

/** What is sent of some steps. Pictures go by themselves. */
export function toFields(form: Form, which: number[]): Record<string, string | number> {
  const rows = which.flatMap(step => steps[step].rows).filter(({ kind }) => kind !== 'picture')
  return Object.fromEntries(
    rows.map(({ kind, name }) => {
      const value = form[name] as string | number
      return [name, kind === 'text' ? onOneLine(String(value)) : value]
    }),
  )
}

/** What a step shows. */
export const shownIn = (step: number, form: Form, needsBranch: boolean) =>
  steps[step].rows.filter(({ kind, when }) => kind !== 'hidden' && (!when || when(form, needsBranch)))

/** Whether the step is held up while it is empty. */
export const isNeeded = ({ when, check }: Row, form: Form, needsBranch: boolean) =>
  !!check && [when, check[2]].every(applies => !applies || applies(form, needsBranch))

/** What must be there before the next step, in the order in which it is asked for. */
export function checksOf(step: number, form: Form, needsBranch: boolean): Check[] {
  const needed = steps[step].rows.filter(row => isNeeded(row, form, needsBranch))
  return needed
    .sort((one, other) => one.check![0] - other.check![0])
    .map(({ name, check }) => {
      const value = form[name]
      return [typeof value === 'string' ? value.trim() : value, check![1]]
    })
}
