// What the texts of scanned codes say.
import { CARD_QR_HOST } from './settings'

/** A value of an address's query, whatever the case of its name. */
export function queryValue(text: string, name: string) {
  const [, query = ''] = text.split('?')
  const value = query.match(new RegExp(`(?:^|&)${name}=([^&]*)`, 'i'))?.[1]
  return value === undefined ? undefined : unescape(value)
}

/**
 * A device's code is an address. Its number, never 0, stands behind the "#", or else in the query, as any text.
 * Some devices are only added together with their IMEI.
 */
export function readDeviceNumber(text: string) {
  const deviceId = Number.parseInt(text.split('#')[1]) || text.match(/[?&]d=([^&?#]+)/)?.[1]
  return { deviceId, isIMEI: /[?&](p=2|simei=1)(&|\n|$)/.test(text) }
}

/** Cards have ids of letters and digits. */
export const isCardId = (text: string) => /^[A-Za-z0-9]+$/.test(text)

/** Older cards tell the eight characters in the middle of their id. */
export const widenCardId = (id: string) => (id.length === 8 ? `00000000${id}0000` : id)

const inFull = (id?: string | null) => widenCardId(id || '').toUpperCase()
/** Whether two ids are those of one card: servers may write them otherwise than they were typed. */
export const isSameCard = (one?: string, other?: string) => inFull(one) === inFull(other)

/** The id of a cloud card, or an empty text. Cards show an address, a record, or the id at the end of any text. */
export function readCardId(text: string) {
  const id = findCardId(text)
  return isCardId(id) ? widenCardId(id) : ''
}

function findCardId(text: string): string {
  if (text.includes(CARD_QR_HOST)) return queryValue(text, 'i') ?? ''
  if (/(["'])cid\1:/.test(text)) {
    try {
      return String(JSON.parse(text).cid ?? '')
    } catch {
      return ''
    }
  }
  // Other codes are long enough, too: somebody's page, or their purse.
  return text.length < 20 || text.includes('://') ? '' : text.slice(-20)
}
