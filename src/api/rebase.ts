// Many records are sent whole. Right before that, what was changed here is put upon the record as it is now: an old copy
// never undoes what a colleague has saved meanwhile.
import { toRaw } from 'vue'
import { tell } from '@/platform/feedback'
import { Failure, notSent } from './failure'

/** What a form shows: by its label, one field, or those that only hold together. */
export type Part<Form> = [label: string, ...fields: (keyof Form)[]]

/** The record as each form knows it, and what was sent last: where its answer was lost, that isn't a colleague's. */
const known = new WeakMap<object, { opened: object; sent?: object }>()
const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value))

/** A form begins so, as `formOf` and `RecordDialog` do it. */
export function asOpened<Form extends object>(form: Form, stored = form) {
  known.set(toRaw(form), { opened: copy(stored) })
  return form
}

/** Of one that stays open after a save: from now on, what was sent is what is stored. */
export const wasSaved = (form: object) =>
  void known.set(toRaw(form), { opened: known.get(toRaw(form))!.sent! })

/** The record as this form knows it, without what was changed here. */
export const storedOf = <Form extends object>(form: Form) => known.get(toRaw(form))!.opened as Form

/** The checks of a field, once it was changed: whatever stands there already blocks no other change. */
export function ifChanged<Form extends object, Check extends [holds: unknown, refusal: string, ...unknown[]]>(
  form: Form,
  field: keyof Form,
  ...checks: Check[]
) {
  const { [field]: stored } = (known.get(toRaw(form))?.opened ?? {}) as Partial<Form>
  return stored !== undefined && stored !== '' && stored === form[field] ? [] : checks
}

/** Some servers write numbers as texts, as people do, and know no order in what was ticked. */
const textOf = (value: unknown) =>
  JSON.stringify(value, (_, each) => {
    if (Array.isArray(each)) return [...each].sort()
    return typeof each === 'number' || /^\d+\.\d+$/.test(each) ? String(Number(each)) : each
  })

const signs: Record<string, string> = { nbsp: ' ', lt: '<', gt: '>', amp: '&' }

/** What is read of a text; of a whole page, as an `HtmlEditor` writes it, line by line. */
const toRead = (text: string) =>
  text
    .replace(/^<!DOCTYPE.*?<body>(.*)/s, (_, body: string) =>
      body
        .replace(/(<br>)?<\/(p|div|h\d|pre)>|<br>/g, '\n')
        .replace(/<[^>]*>/g, '')
        .replace(/&(nbsp|lt|gt|amp);/g, (_, name) => signs[name]),
    )
    .trim()

/** Nobody wants to write it again. Ids, times, numbers and addresses have no words. */
const isLong = (text: string) => text.length > 10 && /\p{Lo}|\s\p{L}/u.test(text)

/** A file has no text. */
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
  const all = Object.keys(now) as (keyof Form)[]
  const { opened, sent = opened } = known.get(toRaw(form)) as { opened: Form; sent?: Form }
  // Of a picture that was sent, only the server knows the address.
  for (const field of all) if (hasNewPicture(sent[field])) sent[field] = now[field]
  const isStored = (held: Form, fields: (keyof Form)[]) =>
    fields.every(field => textOf(held[field]) === textOf(now[field]))
  const theirs = parts.filter(
    ([, ...fields]) => ![opened, asStored(form), sent].some(held => isStored(held, fields)),
  )
  const kept = parts.filter(part => !theirs.includes(part)).flatMap(([, ...fields]) => fields)
  const written = theirs
    .flatMap(([, ...fields]) => fields)
    .filter(field => form[field] !== opened[field] && typeof form[field] === 'string')
    .map(field => toRead(form[field] as string))
    .filter(isLong)
  for (const field of all) if (!kept.includes(field)) form[field] = now[field]
  known.set(toRaw(form), { opened: copy(now), sent: copy(asStored(form)) })
  if (!theirs.length) return
  const names = theirs.slice(0, 3).map(([label]) => label)
  const count = theirs.length > 3 ? `等${theirs.length}项` : ''
  const change = `${names.join('、')}${count}刚被修改`
  // It goes from its field, but is not lost.
  if (written.length) tell(written.join('\n\n'), { title: `${change}，您填写的是`, own: true })
  throw new Failure(`${change}，请核对后再保存`, 'refused')
}
