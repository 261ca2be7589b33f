// Tokens are signed texts rather than entries in a list. So they stay valid when the sandbox restarts, which it does
// whenever one of its files is saved.
import { createHmac, randomUUID } from 'node:crypto'

const minute = 60_000
const lifetimes = { access: 24 * 60 * minute, refresh: 30 * 24 * 60 * minute }
type Kind = keyof typeof lifetimes

const signatureOf = (text: string) => createHmac('sha256', 'sandbox').update(text).digest('hex').slice(0, 16)

export function issueToken(kind: Kind, phone: string) {
  const text = [kind, phone, Date.now() + lifetimes[kind], randomUUID().slice(0, 8)].join('.')
  return `${text}.${signatureOf(text)}`
}

// A renewed token stays valid for some minutes, for requests that are still running.
const renewedUntil = new Map<string, number>()
export const retire = (token: string) => void renewedUntil.set(token, Date.now() + 5 * minute)

/** The phone number of a token's owner. Undefined if the token is unknown or expired. */
export function tokenPhone(kind: Kind, token: string) {
  const [tokenKind, phone, end] = token.split('.')
  const isGenuine =
    tokenKind === kind && token.endsWith(`.${signatureOf(token.slice(0, token.lastIndexOf('.')))}`)
  return isGenuine && Date.now() < Math.min(Number(end), renewedUntil.get(token) ?? Infinity)
    ? phone
    : undefined
}
