// Why calls fail, and how to handle that. The messages are written for the operator.
import { ReloadRequiredError } from '@/platform/import-part'
import { currentForm, isFormClosed, offerReload } from '@/platform/pages'
import { pause } from '@/utils/timing'

export const NO_ANSWER = '服务器开小差了!'

/** For a response that has arrived but doesn't have the expected content. */
export const UNREADABLE = '数据有误，无法显示'

/** Web pages in frames replace these. */
export const texts = { lost: '没有收到回复，操作可能已完成，请核对' }

/**
 * - refused: the server rejected the call, or a lookup before a change failed, so that it was not sent.
 * - unanswered: there was no response, or none that makes sense. A change may have been made nevertheless.
 * - unsent: a request that has to come first, such as renewing the sign-in, got no response. So a change was certainly
 *   not made.
 * - formClosed: the operator closed the form before the change was sent.
 * - alreadyDone: not sent, because the change had been made before: by a colleague, or by an earlier request, and the
 *   operator didn't want to send another one. The message is empty then.
 * - cancelled: nobody waits for the response any more, because the operator has signed in or out, switched projects, or
 *   declined to send the request. The message is empty.
 */
type FailureKind = 'refused' | 'unanswered' | 'unsent' | 'formClosed' | 'alreadyDone' | 'cancelled'

/** A failed call. Its `message` is for the operator. */
export class Failure extends Error {
  constructor(
    text: string,
    readonly kind: FailureKind,
    /** The server's error code. Code must check this and not the message. */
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

export const formClosed = () => new Failure('已取消，没有提交', 'formClosed')

/** For a request that precedes another one. If it gets no response, the other one certainly wasn't sent. */
export function throwAsUnsent(failure: unknown): never {
  if (failure instanceof Failure && failure.kind === 'unanswered')
    throw new Failure(failure.message, 'unsent')
  throw failure
}

/** For requests that precede a change. If they get no response, the error message says that the change was not sent. */
export function throwNotSent(failure: unknown): never {
  if (failure instanceof Failure && (failure.kind === 'unanswered' || failure.kind === 'unsent'))
    throw new Failure(failure.message + '，没有提交', 'refused')
  throw failure
}

/** For the change itself. If it is certain that it wasn't made, the error message says so. */
export function throwIfUnsent(failure: unknown): never {
  if (failure instanceof Failure && failure.kind === 'unsent') throwNotSent(failure)
  throw failure
}

/** Cancels a change that hasn't been sent yet if the operator has closed its dialog or left its page. */
export function throwIfFormClosed(form: object | undefined) {
  if (form && isFormClosed(form)) throw formClosed()
}

/**
 * Wraps a lookup that must succeed before an irreversible change is sent. Throws if the lookup fails, or if the
 * operator has left the form meanwhile. Unless the server has rejected the lookup, the error message says that nothing
 * was sent.
 */
export async function precheck<T>(lookup: Promise<T>, form = currentForm()) {
  const answer = await lookup.catch(throwNotSent)
  throwIfFormClosed(form)
  return answer
}
