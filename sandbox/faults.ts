/**
 * Changes how the sandbox responds to a call. With `error`, `data`, `status`, `body` or `drop: true`, the request is
 * checked, but not executed.
 */
export interface Fault {
  /** Reject the call with this error code. */
  error?: string
  /** Respond with this data. */
  data?: unknown
  /** Respond with this HTTP status and this exact body, e.g. the error page of a proxy. */
  status?: number
  body?: string
  /** Break the connection without a response. 'done': execute the request before that. */
  drop?: true | 'done'
  /** Break the connection, and execute the request this many ms later, or when the promise resolves. */
  late?: number | Promise<unknown>
  /** Send the response this many ms later, or when the promise `until` settles. The request is executed immediately. */
  after?: number
  until?: Promise<unknown>
}

/** For a response that waits until the test calls `release`. */
export function holdResponse() {
  let release = () => {}
  const until = new Promise<void>(resolve => (release = resolve))
  return { until, release }
}

export const isRaw = (fault: Fault) => 'status' in fault || 'body' in fault
export const replacesResponse = (fault: Fault) => 'data' in fault || isRaw(fault) || fault.drop === true

export async function delay({ after, until }: Fault) {
  if (after) await new Promise(resolve => setTimeout(resolve, after))
  await until?.catch(() => {})
}
