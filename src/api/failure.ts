export const NO_ANSWER = '服务器开小差了!'

/** A call that did not succeed. Its message is the text for the person who waits. */
export class Failure extends Error {
  /**
   * refused: the server said no. unanswered: no server gave an answer that makes sense.
   * cancelled: the answer belongs to a former sign-in or project; nobody waits for it any more.
   */
  constructor(
    text: string,
    readonly kind: 'refused' | 'unanswered' | 'cancelled',
    /** The server's own word for a refusal. Texts are for people: code goes by this. */
    readonly code?: string,
  ) {
    super(text)
  }
}
