// Many records are sent whole. Right before that, what was changed here is put upon the record as it is now: an old copy
// never undoes what a colleague has saved meanwhile.
import { toRaw } from 'vue'
import { Failure, notSent } from './failure'

/** What a form shows: by its label, one field, or those that only hold together. */
export type Part<Form> = [label: string, ...fields: (keyof Form)[]]

/** How forms were when they opened; and what was last sent from them: where its answer was lost, that isn't a colleague's. */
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

/**
 * Brings a form up to the stored record: `read` gives that, or nothing where it is gone. What isn't in `parts` nobody sees,
 * and is taken over as it is. If somebody else has set a part to what the form doesn't hold, that is shown first, and
 * nothing is sent.
 */
export async function rebase<Stored, Form extends object>(
  form: Form,
  parts: Part<Form>[],
  read: () => Promise<Stored | undefined>,
  toForm: (stored: Stored) => Form,
) {
  const stored = await read().catch(notSent)
  if (!stored) throw new Failure('数据已不存在，没有提交', 'refused')
  const now = toForm(stored)
  const { opened, sent = opened } = known.get(toRaw(form))!
  const theirs = parts.filter(([, ...fields]) =>
    [opened, form, sent].every(before =>
      fields.some(field => textOf(now[field]) !== textOf((before as Form)[field])),
    ),
  )
  const kept = parts.filter(part => !theirs.includes(part)).flatMap(([, ...fields]) => fields)
  for (const field of Object.keys(now) as (keyof Form)[]) if (!kept.includes(field)) form[field] = now[field]
  known.set(toRaw(form), { opened: copy(now), sent: theirs.length ? sent : copy(form) })
  if (!theirs.length) return
  const names = theirs.slice(0, 3).map(([label]) => label)
  const count = theirs.length > 3 ? `等${theirs.length}项` : ''
  throw new Failure(`${names.join('、')}${count}刚被修改，请核对后再保存`, 'refused')
}
