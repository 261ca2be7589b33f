import type { Picture } from '@/platform/pictures'

/** The answer to a report, while it is written. */
export interface AnswerDraft {
  /** One of those that the page offers; where it offers none, it stays as it is. */
  result: string
  note: string
  pictures: Picture[]
}

/** The same as servers take it: the pictures are the JSON text of a list, or nothing. */
export interface Answer extends Pick<AnswerDraft, 'result' | 'note'> {
  images: string
}

export const newAnswer = (result = ''): AnswerDraft => ({ result, note: '', pictures: [] })
