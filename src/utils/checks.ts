/** A mobile number of mainland China. */
export const isPhone = (text: string) => /^1[3-9]\d{9}$/.test(text)

/** A check that refuses everything but digits. */
export const onlyDigits = (refusal: string) => (text: string) => (/^\d*$/.test(text) ? undefined : refusal)
