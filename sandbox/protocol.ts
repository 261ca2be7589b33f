// The format of requests and responses: fields, signature and envelope.
import { createHash } from 'node:crypto'
import type { Server } from '../src/api/paths'

export type ReceivedFields = Record<string, unknown>

/** `code` is the error code for the app. `why` tells its developer what is wrong with the request. */
export class Refusal extends Error {
  constructor(
    readonly code: string,
    readonly reason = '',
  ) {
    super(code)
  }
}

export function refuse(code: string, why?: string): never {
  throw new Refusal(code, why)
}

export const urlSafe = (text: string) =>
  Buffer.from(text).toString('base64').replaceAll('+', '-').replaceAll('/', '_')

export async function readFields(request: Request, json: boolean): Promise<ReceivedFields> {
  const body = request.method !== 'GET'
  const type = json ? 'application/json' : 'application/x-www-form-urlencoded'
  if (body && !request.headers.get('content-type')?.startsWith(type))
    refuse('error_args', `body is not ${type}`)
  if (body && json) return request.json().catch(() => refuse('error_args', 'body is broken JSON'))

  const pairs = [...new URLSearchParams(body ? await request.text() : new URL(request.url).search)]
  const fields = Object.fromEntries(pairs)
  if (Object.keys(fields).length < pairs.length) refuse('error_args', 'a field came twice')
  return fields
}

// The app signs the JSON of each value, without quotes and spaces. So 10 and "10" have the same signature, and it can
// still be checked after the values have arrived as text. Backslashes from escaping are kept.
export function signature(fields: ReceivedFields, key: string) {
  const names = Object.keys(fields).filter(
    name => name !== 'sign' && fields[name] !== '' && fields[name] !== null,
  )
  const pairs = names.sort().map(name => `${name}=${JSON.stringify(fields[name])}`)
  const text = pairs.join('&').replace(/[" ]/g, '') + `&key=${key}`
  return createHash('md5').update(text).digest('hex').toUpperCase()
}

/** Decodes the fields. Objects, arrays and null are sent as `base64_<name>`, everything else as text. */
export function decodeFields(received: ReceivedFields): ReceivedFields {
  const fields: ReceivedFields = {}
  for (const [sentAs, value] of Object.entries(received)) {
    const name = sentAs.replace(/^base64_/, '')
    if (name in fields) refuse('error_args', `${name} came twice`)
    if (typeof value === 'object') refuse('error_args', `${name} belongs into base64_${name}`)
    fields[name] = name === sentAs ? String(value) : decodeBase64(sentAs, String(value))
  }
  return fields
}

function decodeBase64(name: string, encoded: string): unknown {
  const text = Buffer.from(encoded, 'base64url').toString()
  if (urlSafe(text) !== encoded) refuse('error_args', `${name} is not URL-safe Base64`)
  try {
    const value: unknown = JSON.parse(text)
    if (typeof value === 'object') return value
  } catch {
    // Rejected below
  }
  return refuse('error_args', `${name} holds no record, list or null`)
}

interface Paging {
  page_index: number
  page_size: number
}

/**
 * Returns a page of a list in the usual format, where an empty list is the text "[]". Page -1 is the whole list.
 * `toRow` converts each entry.
 */
export function paginate<One>(
  all: One[],
  { page_index, page_size }: Paging,
): { rows: One[] | '[]'; total_count: number }
export function paginate<One, Data>(
  all: One[],
  { page_index, page_size }: Paging,
  toRow: (one: One) => Data,
): { rows: Data[] | '[]'; total_count: number }
export function paginate<One>(
  all: One[],
  { page_index, page_size }: Paging,
  toRow: (one: One) => unknown = one => one,
) {
  const pageEntries =
    page_index === -1 ? all : all.slice((page_index - 1) * page_size, page_index * page_size)
  return { rows: pageEntries.length ? pageEntries.map(one => toRow(one)) : '[]', total_count: all.length }
}

export function success(server: Server, value: unknown) {
  if (server === 'payment') return { Result: true, Tag: value ?? '', Tip: '' }
  const text = typeof value === 'string' ? value : (JSON.stringify(value) ?? '')
  return { result: true, data: urlSafe(text), err_msg: '', msg: '' }
}

export function failure(server: Server, { code, reason }: Refusal) {
  return server === 'payment'
    ? { Result: false, Tag: '', Tip: code }
    : { result: false, data: '', err_msg: code, msg: reason }
}
