// Many records can only be saved as a whole. Right before that, `mergeWithStored` reads the stored record again and
// merges the operator's changes into it. Otherwise an outdated copy would undo what a colleague has saved meanwhile.
import { toRaw } from 'vue'
import { showMessage } from '@/platform/feedback'
import { Failure, throwNotSent } from './failure'

/** A part of a form: its label, and the field that it edits. Several fields if they only make sense together. */
export type FormPart<Form> = [label: string, ...fields: (keyof Form)[]]

/**
 * For each form, the stored record as the operator last saw it, and what the form sent last. If the response to a save
 * was lost, the server may have stored what was sent. That must not be taken for a colleague's change.
 */
const trackedForms = new WeakMap<object, { lastSeen: object; lastSent?: object }>()
const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value))

/** Remembers what was stored when a form is opened. `formOf` and `RecordDialog` call this. */
export function trackForm<Form extends object>(form: Form, stored = form) {
  trackedForms.set(toRaw(form), { lastSeen: copy(stored) })
  return form
}

/** For a form that stays open after it was saved: what was sent is now what is stored. */
export const markSaved = (form: object) =>
  void trackedForms.set(toRaw(form), { lastSeen: trackedForms.get(toRaw(form))!.lastSent! })

/** The stored record as this form knows it, without the operator's changes. */
export const storedValues = <Form extends object>(form: Form) =>
  trackedForms.get(toRaw(form))!.lastSeen as Form

/**
 * Returns the checks only if the field was changed, or if there was no stored value. A stored value that fails them
 * must not keep the operator from changing other fields.
 */
export function ifChanged<
  Form extends object,
  Check extends [isValid: unknown, message: string, ...unknown[]],
>(form: Form, field: keyof Form, ...checks: Check[]) {
  const { [field]: stored } = (trackedForms.get(toRaw(form))?.lastSeen ?? {}) as Partial<Form>
  return stored !== undefined && stored !== '' && stored === form[field] ? [] : checks
}

/**
 * Makes values comparable. Servers and people write the same number in different ways, and the order of selected
 * options doesn't matter.
 */
const textOf = (value: unknown) =>
  JSON.stringify(value, (_, each) => {
    if (Array.isArray(each)) return [...each].sort()
    return typeof each === 'number' || /^\d+\.\d+$/.test(each) ? String(Number(each)) : each
  })

const entities: Record<string, string> = { nbsp: ' ', lt: '<', gt: '>', amp: '&' }

/** The plain text of a value. HTML pages, as written by `HtmlEditor`, are reduced to their lines of text. */
const readableText = (text: string) =>
  text
    .replace(/^<!DOCTYPE.*?<body>(.*)/s, (_, body: string) =>
      body
        .replace(/(<br>)?<\/(p|div|h\d|pre)>|<br>/g, '\n')
        .replace(/<[^>]*>/g, '')
        .replace(/&(nbsp|lt|gt|amp);/g, (_, name) => entities[name]),
    )
    .trim()

/** Whether the operator would hate to type this text again. Ids, times, numbers and URLs contain no words. */
const isLong = (text: string) => text.length > 10 && /\p{Lo}|\s\p{L}/u.test(text)

/** A `File` becomes `{}` in JSON. */
const hasNewPicture = (value: unknown) =>
  Array.isArray(value) && value.some(each => JSON.stringify(each) === '{}')

/**
 * Merges a form with the stored record. Call it right before saving.
 *
 * If a colleague has changed one of the `parts` meanwhile, the form shows their value, and `mergeWithStored` throws, so
 * that the operator can check it before saving again. All other fields are taken over as they are stored. So `parts`
 * must contain every field that the operator can see: what they type into any other is lost.
 *
 * `read` returns undefined if the record no longer exists. `asStored` converts a form to what the server will store, if
 * it doesn't store everything.
 */
export async function mergeWithStored<Stored, Form extends object>(
  form: Form,
  parts: FormPart<Form>[],
  read: () => Promise<Stored | undefined>,
  toForm: (stored: Stored) => Form,
  asStored = (form: Form) => form,
) {
  const stored = await read().catch(throwNotSent)
  if (!stored) throw new Failure('数据已不存在，没有提交', 'refused')
  const current = toForm(stored)
  const allFields = Object.keys(current) as (keyof Form)[]
  const { lastSeen, lastSent = lastSeen } = trackedForms.get(toRaw(form)) as {
    lastSeen: Form
    lastSent?: Form
  }
  // An uploaded picture gets its URL from the server, so there is nothing to compare.
  for (const field of allFields) if (hasNewPicture(lastSent[field])) lastSent[field] = current[field]
  const isStored = (version: Form, fields: (keyof Form)[]) =>
    fields.every(field => textOf(version[field]) === textOf(current[field]))
  /** The parts that a colleague has changed. */
  const changedParts = parts.filter(
    ([, ...fields]) => ![lastSeen, asStored(form), lastSent].some(version => isStored(version, fields)),
  )
  const unchangedParts = parts.filter(part => !changedParts.includes(part))
  const ownFields = unchangedParts.flatMap(([, ...fields]) => fields)
  /** Long texts of the operator that the colleague's values replace. */
  const replacedTexts = changedParts
    .flatMap(([, ...fields]) => fields)
    .filter(field => form[field] !== lastSeen[field] && typeof form[field] === 'string')
    .map(field => readableText(form[field] as string))
    .filter(isLong)
  for (const field of allFields) if (!ownFields.includes(field)) form[field] = current[field]
  trackedForms.set(toRaw(form), { lastSeen: copy(current), lastSent: copy(asStored(form)) })
  if (!changedParts.length) return
  const names = changedParts.slice(0, 3).map(([label]) => label)
  const count = changedParts.length > 3 ? `等${changedParts.length}项` : ''
  const change = `${names.join('、')}${count}刚被修改`
  // The form now shows the colleague's value. Show the operator their own text once more, so that it isn't lost.
  if (replacedTexts.length)
    showMessage(replacedTexts.join('\n\n'), { title: `${change}，您填写的是`, own: true })
  throw new Failure(`${change}，请核对后再保存`, 'refused')
}
