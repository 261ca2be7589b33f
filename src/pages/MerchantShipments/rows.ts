// What the rows of the application can be.
import type { MerchantShipment, PictureSlot } from '@/api/applyment'
import type { Picture } from '@/platform/pictures'
import type { Option } from '@/utils/options'

type Code = 'contact_type' | 'bank_account_type'

/** The application while it is filled in. What nobody has chosen or typed yet is empty. */
export interface Form
  extends Omit<MerchantShipment, Code>, Record<Code, number | ''>, Partial<Record<PictureSlot, Picture>> {
  organization_type: string
}
type Name = keyof Form

/** Some answers are asked for only in some cases. Whether a branch is needed, the chosen bank says. */
export type When = (form: Form, needsBranch: boolean) => boolean

/** Its place among the checks of the step, what is said while it is empty, and when, if not whenever it is asked for. */
type Check = [place: number, refusal: string, when?: When]

interface Look {
  when?: When
  /** The heading above it, unless the row before has the same. */
  title?: string
  note?: string
  placeholder?: string
  /** What is typed there may need several lines. */
  long?: boolean
  inputmode?: 'tel' | 'email'
  /** A picture of something that is written on a template. */
  template?: boolean
}

export interface Row extends Look {
  kind: 'text' | 'choice' | 'flag' | 'day' | 'forever' | 'picture' | 'bank' | 'region' | 'branch' | 'hidden'
  name: Name
  label: string
  /** Has a star beside its label, also where the step doesn't wait for it. */
  starred: boolean
  check?: Check
  /** What is chosen of a flag until somebody chooses. */
  start?: 'true' | 'false'
  options?: Option<string | number>[]
  /** What a picture must be like: told before it is chosen. */
  advice?: string[]
}

/** The table writes a star behind the label. */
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
/** "true" or "false". */
export const flag = (name: Name, label: string, start: 'true' | 'false') => ({
  ...row('flag')(name, label),
  start,
})
/** The switch of a day that may never come. */
export const forever = (name: Name, label: string) => row('forever')(name, label)
/** Saved with the others, but not shown by itself. */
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

/** Asks for these only in some cases. */
export const only = (when: When, rows: Row[]): Row[] => rows.map(row => ({ when, ...row }))
