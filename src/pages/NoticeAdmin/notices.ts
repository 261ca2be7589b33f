// What all pages of the notices know of them.
import type { Check } from '@/platform/feedback'
import { expiryText } from '@/utils/times'

export const PUBLISHED = 1
export const EXPIRED = 3
export const DRAFT = 4

/** How often it is shown to each resident. */
export const timesText = (times: number) => (times === -1 ? '永久显示' : times)
export const timesToSend = (times: number): '-1' | number => (times === -1 ? '-1' : times)

/** Published, it would be over already: nobody would see it. */
export const endCheck = (end: string): Check => [expiryText(end) === '未过期', '请选择有效期']
