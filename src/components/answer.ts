// For pages with an `AnswerForm`: the draft of an answer, and what is sent.
import type { Picture } from '@/platform/pictures'

/** The answer to a report, while the operator is writing it. */
export interface AnswerDraft {
  /** One of the page's options. If the page has none, it doesn't change. */
  result: string
  note: string
  pictures: Picture[]
}

/** The answer as servers expect it. `images` is a JSON array as text, or empty. */
export interface Answer extends Pick<AnswerDraft, 'result' | 'note'> {
  images: string
}

/** Quotes a note in a message, shortened if it is long. */
export const quoted = (note: string) => `“${note.length > 20 ? note.slice(0, 20) + '…' : note}”`

export const newAnswer = (result = ''): AnswerDraft => ({ result, note: '', pictures: [] })
