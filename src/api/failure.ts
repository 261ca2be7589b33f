import { ReloadRequiredError } from '@/platform/import-part'
import { offerReload } from '@/platform/pages'
import { pause } from '@/utils/timing'

export const NO_ANSWER = '服务器开小差了!'

/** For a response that has arrived but doesn't have the expected content. */
export const UNREADABLE = '数据有误，无法显示'

/** Web pages in frames replace these. */
export const texts = { lost: '没有收到回复，操作可能已完成，请核对' }

/** A failed call. Its `message` is written for the operator. */
export class Failure extends Error {
  /**
   * - refused: the server rejected the call.
   * - unanswered: there was no response, or none that makes sense.
   * - cancelled: nobody waits for the response any more, because the operator has signed in or out, switched projects,
   *   or declined to send the request.
   */
  constructor(
    text: string,
    readonly kind: 'refused' | 'unanswered' | 'cancelled',
    /** The server's error code, or one of the codes below. Code must check this and not the message. */
    readonly code?: string,
    /** If the call was cancelled while its request was running: resolves when that has ended. */
    readonly ended?: Promise<{ value?: unknown }>,
  ) {
    super(text)
  }
}

/** Handles a failed import() of a part of the app. If only a restart can help, it offers one. */
export function throwNotLoaded(failure: unknown): never {
  if (failure instanceof ReloadRequiredError) void offerReload()
  throw new Failure('网络错误,请检查网络', 'unanswered')
}

/** Rejects if a promise takes too long. Some connections hang for minutes. */
export const withTimeout = <T>(ms: number, promise: Promise<T>) =>
  Promise.race([
    promise,
    pause(ms).then((): never => {
      throw new Failure('请求失败', 'unanswered')
    }),
  ])

/** The server rejected the signature of the request. Usually the phone's clock is wrong. */
export const isSignError = (code: unknown) => code === 'sign_error' || code === 'api_sign_error'

/** Error code: not sent, because an earlier request had succeeded and the operator didn't want another one. */
export const ARRIVED = 'arrived'

/** Error code: the operator cancelled the change before it was sent. */
export const CALLED_OFF = 'called off'

/**
 * Error code: the server rejected the request because the sign-in had expired, and renewing the sign-in got no
 * response. So the change was not made.
 */
export const UNSENT = 'unsent'

/** For requests that precede a change. If they get no response, the error message says that the change was not sent. */
export function throwNotSent(failure: unknown): never {
  if (failure instanceof Failure && failure.kind === 'unanswered')
    throw new Failure(failure.message + '，没有提交', 'refused')
  throw failure
}

/** For the change itself. If it is certain that it wasn't made, the error message says so. */
export function throwIfUnsent(failure: unknown): never {
  if (failure instanceof Failure && failure.code === UNSENT) throwNotSent(failure)
  throw failure
}
