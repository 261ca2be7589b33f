// Encodes and signs the fields of a request.
import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { toBase64 } from 'js-base64'

export type Fields = Record<string, unknown>

/** Objects, arrays and null are sent as URL-safe Base64 of their JSON, in a field named `base64_…`. */
export const encodeObjects = (fields: Fields): Fields =>
  Object.fromEntries(
    Object.entries(fields).map(([name, value]) =>
      typeof value === 'object' ? ['base64_' + name, urlSafeBase64(JSON.stringify(value))] : [name, value],
    ),
  )

/** Keeps the "=" padding, which the servers expect. */
export const urlSafeBase64 = (text: string) => toBase64(text).replaceAll('+', '-').replaceAll('/', '_')

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789'

/** 32 random letters and digits. */
export function nonce(): string {
  // 62 characters fit four times into the 256 values of a byte. Bytes above that are dropped, so that each character is
  // equally likely.
  const bytes = [...crypto.getRandomValues(new Uint8Array(64))].filter(byte => byte < 4 * 62).slice(0, 32)
  return bytes.length < 32 ? nonce() : bytes.map(byte => LETTERS[byte % 62]).join('')
}

export function requestSign(key: string, fields: Fields) {
  const text = Object.keys(fields)
    .filter(
      name => name !== 'sign' && fields[name] !== null && fields[name] !== undefined && fields[name] !== '',
    )
    .sort()
    .map(name => `${name}=${JSON.stringify(fields[name])}`)
    .join('&')
    .replace(/[" ]/g, '')
  return bytesToHex(md5(utf8ToBytes(`${text}&key=${key}`))).toUpperCase()
}

/** Encodes the fields as a URL query or a form body. */
export const formText = (fields: Fields) =>
  Object.entries(fields)
    .map(([name, value]) => [name, typeof value === 'object' ? JSON.stringify(value) : String(value)])
    .map(pair => pair.map(encodeURIComponent).join('='))
    .join('&')
