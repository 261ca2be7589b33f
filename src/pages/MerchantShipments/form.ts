// Converts a stored application to a form, checks the form, and converts it to the fields for the server. All of this
// uses the table in steps.ts.
import type { StoredShipment } from '@/api/applyment'
import type { Check } from '@/platform/feedback'
import { withoutBlanks } from '@/utils/checks'
import type { Form, Row } from './rows'
import { fixedValues, steps } from './steps'

/** The value of a date if something doesn't expire. */
export const FOREVER = '长期'

/** Parses a JSON text with a start and an end date. Returns an empty list if it is invalid. */
function toPeriod(text = ''): unknown[] {
  try {
    const days = JSON.parse(text)
    return Array.isArray(days) ? days : []
  } catch {
    return []
  }
}

/** Converts a stored application to the field names that are used for saving. */
function toSavedNames({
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

function toFormValue({ kind, start, withoutSpaces }: Row, stored: unknown) {
  if (kind === 'picture') return stored ? { url: String(stored) } : undefined
  // The server may return 0 if nothing was chosen.
  if (kind === 'choice') return stored || ''
  if (kind === 'flag') return stored ? String(stored === 'true') : start
  const text = String(stored ?? '')
  // Former versions of the app have stored numbers with spaces.
  return withoutSpaces ? withoutBlanks(text) : text
}

/** Converts a stored application to a form with all fields. Those that were never saved get their initial values. */
export function toForm(stored: StoredShipment, organization_type: string) {
  const storedFields = toSavedNames(stored)
  const rows = steps.flatMap(({ rows }) => rows)
  return {
    ...Object.fromEntries(rows.map(row => [row.name, toFormValue(row, storedFields[row.name])])),
    organization_type,
    id_doc_type: 'IDENTIFICATION_TYPE_MAINLAND_IDCARD',
    ...fixedValues[organization_type],
  } as Form
}

/** Removes line breaks, which may come with pasted text. */
const onOneLine = (text: string) => text.replace(/[\r\n]+/g, '').trim()

/**
 * Returns the fields of some steps for saving them. Pictures are not included, because they are uploaded separately.
 */
export function toFields(form: Form, stepNumbers: number[]): Record<string, string | number> {
  const rows = stepNumbers.flatMap(step => steps[step].rows).filter(({ kind }) => kind !== 'picture')
  return Object.fromEntries(
    rows.map(({ kind, name }) => {
      const value = form[name] as string | number
      return [name, kind === 'text' ? onOneLine(String(value)) : value]
    }),
  )
}

/** The bank, its branch and their place only make sense together. */
const BANK_FIELDS = ['account_bank', 'bank_address_code', 'bank_branch_id', 'bank_name']

/** Returns the stored values of the fields that the operator hasn't changed since they were last saved. */
export function unchangedFields(
  form: Form,
  stepNumbers: number[],
  lastSaved: Record<string, string | number>,
  stored: Form,
) {
  const fields = toFields(form, stepNumbers)
  const isChanged = (name: string) => fields[name] !== lastSaved[name]
  const names = Object.keys(fields) as (keyof Form)[]
  return Object.fromEntries(
    names
      .filter(name => !(BANK_FIELDS.includes(name) ? BANK_FIELDS : [name]).some(isChanged))
      .map(name => [name, stored[name]]),
  )
}

/** The visible rows of a step. */
export const visibleRows = (step: number, form: Form, needsBranch: boolean) =>
  steps[step].rows.filter(({ kind, when }) => kind !== 'hidden' && (!when || when(form, needsBranch)))

/** Whether the row must be filled in before the next step. */
export const isMandatory = ({ when, check }: Row, form: Form, needsBranch: boolean) =>
  !!check && [when, check[2]].every(applies => !applies || applies(form, needsBranch))

/** The checks before the next step, in the order in which the operator is told about them. */
export function checksOf(step: number, form: Form, needsBranch: boolean): Check[] {
  const mandatoryRows = steps[step].rows.filter(row => isMandatory(row, form, needsBranch))
  return mandatoryRows
    .sort((one, other) => one.check![0] - other.check![0])
    .map(({ name, check }) => {
      const value = form[name]
      return [typeof value === 'string' ? value.trim() : value, check![1]]
    })
}
