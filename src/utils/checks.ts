// Checks and cleans the texts that operators type.

/** Whether a text is a mobile phone number in mainland China. */
export const isPhone = (text: string) => /^1[3-9]\d{9}$/.test(text)

const withoutInvisible = (text: string) => text.replace(/\p{Cf}/gu, '')

/** Converts full-width digits, letters and signs to ordinary ones. Chinese keyboards have both. */
const toHalfWidth = (text: string) =>
  text.replace(/[！-～]/g, wide => String.fromCharCode(wide.charCodeAt(0) - 0xfee0))

/** Removes spaces and invisible characters from a number or an id, and converts full-width characters. */
export const withoutBlanks = (text: string) => toHalfWidth(withoutInvisible(text).replace(/\s/g, ''))

/** Removes spaces, hyphens and "+86" from a phone number, which are often pasted with it. */
export const plainPhone = (text: string) =>
  withoutBlanks(text)
    .replace(/\p{Pd}/gu, '')
    .replace(/^\+86/, '')

/**
 * Cleans an amount or another quantity, so that `readAmount` can read it: "５０。5元" becomes "50.5". Spaces and commas
 * between digits stay, because they could mean anything. `readAmount` refuses them.
 */
const plainNumber = (text: string) =>
  toHalfWidth(withoutInvisible(text))
    .replaceAll('。', '.')
    .replace(/^\s*[¥￥]?\s*|\s*元?\s*$/g, '')

const cleaners = { phone: plainPhone, code: withoutBlanks, number: plainNumber }
/** What is typed. "code": the number or id of a device, a card, an order etc. */
export type InputKind = keyof typeof cleaners

/** Cleans what an operator has typed or pasted. Without a `kind`, it's a text such as a name, and keeps its spaces. */
export const cleanInput = (text: string, kind?: InputKind) =>
  kind ? cleaners[kind](text) : withoutInvisible(text).trim()

/**
 * The same for a search bar or a filter. If it has an `inputmode` but no `unit`, its digits are a number that identifies
 * something.
 */
export const cleanSearch = (
  text: string,
  { inputmode, unit, code }: { inputmode?: string; unit?: string; code?: boolean },
) =>
  cleanInput(text, inputmode === 'tel' ? 'phone' : unit ? 'number' : inputmode || code ? 'code' : undefined)

/** Reduces a phone number to its digits and a leading "+". A phone would take other characters as commands. */
export const toDial = (text: string) => text.trim().replace(/(?!^\+)\D/g, '')

/** Whether a text only consists of digits. Also true if it is empty. */
export const isDigits = (text: string) => /^\d*$/.test(text)
/** The same as a check for `Search`, which returns this message if there is anything else. */
export const onlyDigits = (message: string) => (text: string) => (isDigits(text) ? undefined : message)

/** Returns what is wrong with a device number that the operator wants to search for. */
export function checkNumber(device: string) {
  if (!isDigits(device)) return '请输入正确的设备号'
  if (Number(device) > 2_147_483_647) return '设备号不能大于2147483647'
}

/** Whether a text can be the number of a device, which has up to nine digits. */
export const isDeviceNumber = (text: string) => /^\d{1,9}$/.test(text)

/** Whether a text is valid in a form. Emojis and the word "null" aren't. */
export const isPlainText = (text: string) => text !== 'null' && !/[\u{1F300}-\u{1F64F}]/u.test(text)
