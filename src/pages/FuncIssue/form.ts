// The form of a rate profile: creates it, checks it, and converts it to the record for the server.
import { ifChanged, type FormPart } from '@/api/merge-with-stored'
import type { RateInfo } from '@/api/rate'
import type { Field, Form, Name } from '@/components/devices/rate-field'
import { blocks } from '@/components/devices/rate-fields'

const fields = blocks.flat()

/** The stored profile. A new one only has a network type. */
export type SavedRate = Partial<RateInfo> & Pick<RateInfo, 'net_type'>

export const toForm = ({ id, net_type, ...rate }: SavedRate) =>
  ({
    id,
    net_type,
    ...Object.fromEntries(fields.map(({ name, start }) => [name, rate[name] ?? start])),
  }) as Form

/** The parts for `mergeWithStored`. A switch and the fields that depend on it belong together. */
export const parts = fields
  .filter(({ parentSwitch }) => !parentSwitch)
  .map(({ name, label }): FormPart<Form> => {
    const dependentFields = fields.filter(({ parentSwitch }) => parentSwitch === name)
    return [label, name, ...dependentFields.map(field => field.name)]
  })

export const blocksOf = ({ id }: SavedRate | Form) =>
  blocks.map(block => block.filter(({ editOnly }) => id || !editOnly))

export const isOff = ({ parentSwitch }: Field, form: { [name in Name]?: unknown }) =>
  !!parentSwitch && form[parentSwitch] !== 1

/**
 * Returns the value that takes effect. While the switch of a field is off, that is 0, or the stored value if the switch
 * was off before. What the operator has typed is kept in the form, and takes effect when they turn the switch on again.
 */
export function effectiveValue(form: Form, field: Field, saved: SavedRate) {
  if (field.alwaysSent || !isOff(field, form)) return form[field.name]
  return (isOff(field, saved) && saved[field.name]) || 0
}

/** Returns the first error in these fields, or in the whole form. */
export function firstError(form: Form, fields = blocksOf(form).flat()) {
  for (const field of fields) {
    const { name, kind } = field
    const all = (!isOff(field, form) && field.checks?.(form[name], form)) || []
    // Texts are only checked if they were changed. Numbers are always checked, because they can depend on other fields.
    const checks = kind === 'text' ? ifChanged(form, name, ...all) : all
    const failedCheck = checks.find(([holds]) => !holds)
    if (failedCheck) return { name, message: failedCheck[1], corrected: failedCheck[2] ?? form[name] }
  }
}

/** Converts the form to the record for the server. */
export function toRateInfo(form: Form, saved: SavedRate) {
  const entries = blocksOf(form)
    .flat()
    .map(field => {
      const value = effectiveValue(form, field, saved)
      return [field.name, field.kind === 'number' ? Number(value) || 0 : value]
    })
  return { id: form.id, net_type: form.net_type, ...Object.fromEntries(entries) } as RateInfo
}
