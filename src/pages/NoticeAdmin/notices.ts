// Constants, texts and checks that the notice pages share.
import type { Check } from '@/platform/feedback'
import { expiryText } from '@/utils/times'

export const PUBLISHED = 1
export const EXPIRED = 3
export const DRAFT = 4

/** How often each resident sees the notice. */
export const timesText = (times: number) => (times === -1 ? '永久显示' : times)
export const timesToSend = (times: number): '-1' | number => (times === -1 ? '-1' : times)

/** Checks the end of the notice. If it has expired already, nobody would see it after publishing. */
export const endCheck = (end: string, message: string): Check => [expiryText(end) === '未过期', message]
