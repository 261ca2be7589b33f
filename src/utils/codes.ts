// Reads the texts of scanned codes.
import { CARD_QR_HOST } from './settings'

/** Returns a parameter from the query of a URL. Its name can be in upper or lower case. */
export function queryValue(text: string, name: string) {
  const [, query = ''] = text.split('?')
  const value = query.match(new RegExp(`(?:^|&)${name}=([^&]*)`, 'i'))?.[1]
  return value === undefined ? undefined : unescape(value)
}

/**
 * Reads the code of a device, which is a URL. The device's number is after the "#". If there is none, or 0, returns the
 * parameter `d`, which can be any text. `isIMEI`: the device can only be added together with its IMEI.
 */
export function readDeviceNumber(text: string) {
  const deviceId = Number.parseInt(text.split('#')[1]) || text.match(/[?&]d=([^&?#]+)/)?.[1]
  return { deviceId, isIMEI: /[?&](p=2|simei=1)(&|\n|$)/.test(text) }
}

/** Whether a text can be the id of a card, which consists of letters and digits. */
export const isCardId = (text: string) => /^[A-Za-z0-9]+$/.test(text)

/** Completes the id of an older card, whose code only contains the eight characters in the middle. */
export const widenCardId = (id: string) => (id.length === 8 ? `00000000${id}0000` : id)

const toFullId = (id?: string | null) => widenCardId(id || '').toUpperCase()
/**
 * Whether two ids belong to the same card. Servers may send an id in upper case or in full, although the operator has
 * typed it in lower case or in its short form.
 */
export const isSameCard = (one?: string, other?: string) => toFullId(one) === toFullId(other)

/**
 * Reads the code of a cloud card: a URL, a JSON object, or any text with the id at its end. Returns the id, or an empty
 * text if there is none.
 */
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
  // Ignore the codes of web pages and payment apps, which can also have 20 characters or more.
  return text.length < 20 || text.includes('://') ? '' : text.slice(-20)
}
