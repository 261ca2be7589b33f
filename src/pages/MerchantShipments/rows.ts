// Defines the kinds of rows in the application form.
import type { MerchantShipment, PictureSlot } from '@/api/applyment'
import type { Picture } from '@/platform/pictures'
import type { Option } from '@/utils/options'

type Code = 'contact_type' | 'bank_account_type'

/** The application while the operator is filling it in. Missing values are empty texts, missing pictures undefined. */
export interface Form
  extends Omit<MerchantShipment, Code>, Record<Code, number | ''>, Partial<Record<PictureSlot, Picture>> {
  organization_type: string
}
type Name = keyof Form

/** A condition for a row. `needsBranch` says whether the chosen bank requires a branch. */
export type When = (form: Form, needsBranch: boolean) => boolean

/**
 * Makes a row mandatory.
 * - `place`: its position among the checks of the step
 * - `message`: shown if the row is empty
 * - `when`: when the row is mandatory. If omitted, whenever it is part of the form.
 */
type Check = [place: number, message: string, when?: When]

interface Look {
  when?: When
  /** The heading above the row. If the previous row has the same one, it isn't repeated. */
  title?: string
  note?: string
  placeholder?: string
  /** The text may need several lines. */
  long?: boolean
  inputmode?: 'tel' | 'email'
  /** For numbers and e-mail addresses. Removes spaces, which are often pasted with them. */
  withoutSpaces?: boolean
  /** The picture is of a document for which there is a template. */
  template?: boolean
}

export interface Row extends Look {
  kind: 'text' | 'choice' | 'flag' | 'day' | 'forever' | 'picture' | 'bank' | 'region' | 'branch' | 'hidden'
  name: Name
  label: string
  /** Shows a star beside the label. Some rows have one although they aren't mandatory. */
  starred: boolean
  check?: Check
  /** The initial value of a flag. */
  start?: 'true' | 'false'
  options?: Option<string | number>[]
  /** The requirements for a picture. They are shown before the operator chooses one. */
  advice?: string[]
}

/** Creates a function for rows of this kind. A label that ends with "*" gets a star. */
const row = (kind: Row['kind']) => (name: Name, label: string, check?: Check, look?: Look) => ({
  kind,
  name,
  label: label.replace('*', ''),
  starred: label.endsWith('*'),
  check,
  ...look,
})
export const text = row('text')
export const day = row('day')
export const bank = row('bank')
export const region = row('region')
export const branch = row('branch')
/** A choice between yes and no. The value is "true" or "false". */
export const flag = (name: Name, label: string, start: 'true' | 'false') => ({
  ...row('flag')(name, label),
  start,
})
/** Asks whether something never expires. It has the same `name` as the row for the date. */
export const forever = (name: Name, label: string) => row('forever')(name, label)
/** A field that is saved, but has no separate row on the page. */
export const hidden = (name: Name, check?: Check) => row('hidden')(name, '', check)

export const choice = (
  name: Name,
  label: string,
  options: Option<string | number>[],
  ...more: [check?: Check, look?: Look]
) => ({ ...row('choice')(name, label, ...more), options })

export const picture = (
  name: PictureSlot,
  label: string,
  advice: string[] = [],
  ...more: [check?: Check, look?: Look]
) => ({ ...row('picture')(name, label, ...more), advice })

/** Only shows these rows if a condition is met. */
export const only = (when: When, rows: Row[]): Row[] => rows.map(row => ({ when, ...row }))
