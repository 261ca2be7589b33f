// Describes the fields that an endpoint accepts: answer('getcode', { phone }, …)
import { refuse, urlSafe, type ReceivedFields } from './protocol'

/** Converts a received value for the handler. Returns undefined if it is invalid. */
export type Field<T> = (value: unknown) => T | undefined
export type Fields = Record<string, Field<unknown> | Optional<unknown>>
type Optional<T> = { optional: Field<T> }

export type Values<F extends Fields> = {
  [K in keyof F]: F[K] extends Field<infer T> ? T : F[K] extends Optional<infer T> ? T | undefined : never
}

export function matching(pattern: RegExp): Field<string> {
  return value => (typeof value === 'string' && pattern.test(value) ? value : undefined)
}

// Numbers and booleans arrive as text, except inside an object.
function parsedText<T extends number | boolean>(pattern: RegExp): Field<T> {
  return value =>
    typeof value !== 'object' && pattern.test(String(value)) ? JSON.parse(String(value)) : undefined
}

export const text = matching(/^/)
export const phone = matching(/^1[3-9]\d{9}$/)
export const integer = parsedText<number>(/^(0|-?[1-9]\d*)$/)
export const number = parsedText<number>(/^-?\d+(\.\d+)?$/)
export const bit = parsedText<0 | 1>(/^[01]$/)
export const flag = parsedText<boolean>(/^(true|false)$/)

/** URL-safe Base64. The handler gets the decoded text. */
export const base64: Field<string> = value => {
  const text = Buffer.from(String(value), 'base64url').toString()
  return urlSafe(text) === value ? text : undefined
}

export const day = matching(/^\d{4}-\d\d-\d\d$/)
export const dateTime = matching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/)

/** Accepts only these values. Numbers must be inside an object, because all others arrive as text. */
export function oneOf<T extends string | number>(...values: T[]): Field<T> {
  return value => values.find(each => each === value)
}

export function orNull<T>(field: Field<T>): Field<T | null> {
  return value => (value === null ? null : field(value))
}

export function orEmpty<T>(field: Field<T>): Field<T | ''> {
  return value => (value === '' ? '' : field(value))
}

export function record<F extends Fields>(fields: F): Field<Values<F>> {
  return value =>
    value && typeof value === 'object' ? readValues(fields, value as ReceivedFields) : undefined
}

export function listOf<T>(field: Field<T>): Field<T[]> {
  return value => {
    const entries = Array.isArray(value) ? value.map(field) : [undefined]
    return entries.includes(undefined) ? undefined : (entries as T[])
  }
}

/** A field that can be missing. */
export function optional<T>(field: Field<T>): Optional<T> {
  return { optional: field }
}

export function readValues<F extends Fields>(fields: F, received: ReceivedFields) {
  const values: ReceivedFields = {}
  for (const name of Object.keys(received)) {
    if (!Object.hasOwn(fields, name)) refuse('error_args', `${name} is not a field of this call`)
  }
  for (const [name, field] of Object.entries(fields)) {
    const required = typeof field === 'function'
    if (received[name] === undefined && !required) continue
    if (received[name] === undefined) refuse('error_args', `${name} is missing`)
    values[name] = (required ? field : field.optional)(received[name])
    if (values[name] === undefined) refuse('error_args', `${name} can't be ${JSON.stringify(received[name])}`)
  }
  return values as Values<F>
}
