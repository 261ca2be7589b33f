/** A mobile number of mainland China. */
export const isPhone = (text: string) => /^1[3-9]\d{9}$/.test(text)

/** Nor has it any signs that can't be seen. */
export const withoutBlanks = (text: string) => text.replace(/[\s\p{Cf}]/gu, '')

/** A number as it was copied from anywhere, without blanks, hyphens and "+86". */
export const plainPhone = (text: string) =>
  withoutBlanks(text)
    .replace(/\p{Pd}/gu, '')
    .replace(/^\+86/, '')

/** What of a number is dialled: phones take other signs for commands. */
export const toDial = (text: string) => text.trim().replace(/(?!^\+)\D/g, '')

/** Digits only, or nothing. */
export const isDigits = (text: string) => /^\d*$/.test(text)
/** The same as a check that says what is wrong. */
export const onlyDigits = (refusal: string) => (text: string) => (isDigits(text) ? undefined : refusal)

/** Says why no device can be searched by such a number. */
export function checkNumber(device: string) {
  if (!isDigits(device)) return '请输入正确的设备号'
  if (Number(device) > 2_147_483_647) return '设备号不能大于2147483647'
}

/** Devices have numbers of up to nine digits. */
export const isDeviceNumber = (text: string) => /^\d{1,9}$/.test(text)

/** What fields take: no emoji, nor the word "null". */
export const isPlainText = (text: string) => text !== 'null' && !/[\u{1F300}-\u{1F64F}]/u.test(text)
