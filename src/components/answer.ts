// For pages with an AnswerForm: the draft that they keep, and what is sent of it.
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

/** A note as it is told that it was sent. It can be long. */
export const quoted = (note: string) => `“${note.length > 20 ? note.slice(0, 20) + '…' : note}”`

export const newAnswer = (result = ''): AnswerDraft => ({ result, note: '', pictures: [] })
