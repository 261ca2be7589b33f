// A rate profile as it is typed, checked and sent.
import type { RateInfo } from '@/api/rate'
import { ifChanged, type Part } from '@/api/rebase'
import type { Field, Form, Name } from '@/components/devices/rate-field'
import { blocks } from '@/components/devices/rate-fields'

const fields = blocks.flat()

/** As it was saved, or the little that is known of a new one. */
export type Known = Partial<RateInfo> & Pick<RateInfo, 'net_type'>

export const toForm = ({ id, net_type, ...rate }: Known) =>
  ({
    id,
    net_type,
    ...Object.fromEntries(fields.map(({ name, start }) => [name, rate[name] ?? start])),
  }) as Form

/** A switch and what it is for are one. */
export const parts = fields
  .filter(({ under }) => !under)
  .map(({ name, label }): Part<Form> => {
    const switched = fields.filter(({ under }) => under === name)
    return [label, name, ...switched.map(field => field.name)]
  })

export const blocksOf = ({ id }: Known | Form) =>
  blocks.map(block => block.filter(({ later }) => id || !later))

export const isOff = ({ under }: Field, form: { [name in Name]?: unknown }) => !!under && form[under] !== 1

/** What it counts for. Where its switch was off before, it stays as it was; what was typed comes back with the switch. */
export function valueIn(form: Form, field: Field, saved: Known) {
  if (field.stays || !isOff(field, form)) return form[field.name]
  return (isOff(field, saved) && saved[field.name]) || 0
}

/** The first thing that is wrong with these fields, or with all of them. */
export function faultIn(form: Form, fields = blocksOf(form).flat()) {
  for (const field of fields) {
    const { name, kind } = field
    const all = (!isOff(field, form) && field.checks?.(form[name], form)) || []
    // Whether a number fits can also depend on others.
    const checks = kind === 'text' ? ifChanged(form, name, ...all) : all
    const failed = checks.find(([holds]) => !holds)
    if (failed) return { name, refusal: failed[1], becomes: failed[2] ?? form[name] }
  }
}

/** What is sent. */
export function toRateInfo(form: Form, saved: Known) {
  const entries = blocksOf(form)
    .flat()
    .map(field => {
      const value = valueIn(form, field, saved)
      return [field.name, field.kind === 'number' ? Number(value) || 0 : value]
    })
  return { id: form.id, net_type: form.net_type, ...Object.fromEntries(entries) } as RateInfo
}
