import { offerAnew } from '@/platform/pages'
import { Gone } from '@/platform/parts'
import { pause } from '@/utils/timing'

export const NO_ANSWER = '服务器开小差了!'

/** Of an answer that has come, but holds something else than it should. */
export const UNREADABLE = '数据有误，无法显示'

/** A web page in a frame has other words for it. */
export const texts = { lost: '没有收到回复，操作可能已完成，请核对' }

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
    /** Of a cancelled one: what the server has answered in the end, if it did. */
    readonly ended?: Promise<{ value?: unknown }>,
  ) {
    super(text)
  }
}

/** For a part of the app that is fetched when it is needed. */
export function notLoaded(failure: unknown): never {
  if (failure instanceof Gone) void offerAnew()
  throw new Failure('网络错误,请检查网络', 'unanswered')
}

/** Whoever can't be asked soon gives no answer. Some connections hang for minutes. */
export const within = <T>(ms: number, asked: Promise<T>) =>
  Promise.race([
    asked,
    pause(ms).then((): never => {
      throw new Failure('请求失败', 'unanswered')
    }),
  ])

/** The server refused the signature, not the operator: most often the phone's clock is wrong. */
export const isSignError = (code: unknown) => code === 'sign_error' || code === 'api_sign_error'

/** The code of what wasn't sent, since an earlier one is there. */
export const ARRIVED = 'arrived'

/** The code of what the operator has called off before it was sent. */
export const CALLED_OFF = 'called off'

/** The code of what an expired sign-in has kept from being done, where no answer came to its renewal. */
export const UNSENT = 'unsent'

/** For what is asked before a change: where no answer comes, nothing was sent, and it says so. */
export function notSent(failure: unknown): never {
  if (failure instanceof Failure && failure.kind === 'unanswered')
    throw new Failure(failure.message + '，没有提交', 'refused')
  throw failure
}

/** For a change itself: where it is known that nothing was done, it says so. */
export function ifUnsent(failure: unknown): never {
  if (failure instanceof Failure && failure.code === UNSENT) notSent(failure)
  throw failure
}
