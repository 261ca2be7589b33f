// How the fields of a request are encoded and signed.
import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { toBase64 } from 'js-base64'

export type Fields = Record<string, unknown>

/** Records, lists and null travel as URL-safe Base64 of their JSON text, under a name of their own. */
export const encodeObjects = (fields: Fields): Fields =>
  Object.fromEntries(
    Object.entries(fields).map(([name, value]) =>
      typeof value === 'object' ? ['base64_' + name, urlSafeBase64(JSON.stringify(value))] : [name, value],
    ),
  )

/** With the "=" at its end: servers want it. */
export const urlSafeBase64 = (text: string) => toBase64(text).replaceAll('+', '-').replaceAll('/', '_')

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789'

/** 32 random letters and digits. */
export function nonce(): string {
  // The 62 letters fit four times into a byte; drawing again above them keeps all equally likely.
  const drawn = [...crypto.getRandomValues(new Uint8Array(64))].filter(byte => byte < 4 * 62).slice(0, 32)
  return drawn.length < 32 ? nonce() : drawn.map(byte => LETTERS[byte % 62]).join('')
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

/** The fields as a query or a form body. */
export const formText = (fields: Fields) =>
  Object.entries(fields)
    .map(([name, value]) => [name, typeof value === 'object' ? JSON.stringify(value) : String(value)])
    .map(pair => pair.map(encodeURIComponent).join('='))
    .join('&')
