// Many records are sent whole. Right before that, what was changed here is put upon the record as it is now: an old copy
// never undoes what a colleague has saved meanwhile.
import { toRaw } from 'vue'
import { Failure, notSent } from './failure'

/** What a form shows: by its label, one field, or those that only hold together. */
export type Part<Form> = [label: string, ...fields: (keyof Form)[]]

/** How forms were when they opened; and at the last try: where its answer was lost, that isn't a colleague's. */
const known = new WeakMap<object, { opened: object; sent?: object }>()
const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value))

/** To be said of a form as it opens, a `RecordDialog` does so; and of one that stays open, with what was `stored` of it. */
export function asOpened<Form extends object>(form: Form, stored = form) {
  known.set(toRaw(form), { opened: copy(stored) })
  return form
}

/** The record as this form knows it, without what was changed here. */
export const storedOf = <Form extends object>(form: Form) => known.get(toRaw(form))!.opened as Form

/** Some servers write numbers as texts, as people do, and know no order in what was ticked. */
const textOf = (value: unknown) =>
  JSON.stringify(value, (_, each) => {
    if (Array.isArray(each)) return [...each].sort()
    return typeof each === 'number' || /^\d+\.\d+$/.test(each) ? String(Number(each)) : each
  })

/** Of a picture that was sent, only the server knows the address. A file has no text. */
const hasNewPicture = (value: unknown) =>
  Array.isArray(value) && value.some(each => JSON.stringify(each) === '{}')

/**
 * Brings a form up to the stored record: `read` gives that, or nothing where it is gone. What isn't in `parts` nobody sees,
 * and is taken over as it is. If somebody else has set a part to what the form doesn't hold, that is shown first, and
 * nothing is sent. `asStored` tells how a form reads once it was saved, where not all of it is.
 */
export async function rebase<Stored, Form extends object>(
  form: Form,
  parts: Part<Form>[],
  read: () => Promise<Stored | undefined>,
  toForm: (stored: Stored) => Form,
  asStored = (form: Form) => form,
) {
  const stored = await read().catch(notSent)
  if (!stored) throw new Failure('数据已不存在，没有提交', 'refused')
  const now = toForm(stored)
  const { opened, sent = opened } = known.get(toRaw(form))!
  const differs = (before: object, field: keyof Form) =>
    textOf((before as Form)[field]) !== textOf(now[field]) &&
    !(before === sent && hasNewPicture((sent as Form)[field]))
  const theirs = parts.filter(([, ...fields]) =>
    [opened, asStored(form), sent].every(before => fields.some(field => differs(before, field))),
  )
  const kept = parts.filter(part => !theirs.includes(part)).flatMap(([, ...fields]) => fields)
  for (const field of Object.keys(now) as (keyof Form)[]) if (!kept.includes(field)) form[field] = now[field]
  known.set(toRaw(form), { opened: copy(now), sent: copy(asStored(form)) })
  if (!theirs.length) return
  const names = theirs.slice(0, 3).map(([label]) => label)
  const count = theirs.length > 3 ? `等${theirs.length}项` : ''
  throw new Failure(`${names.join('、')}${count}刚被修改，请核对后再保存`, 'refused')
}
