/**
 * What becomes of one reply. A late one does and says what the usual one would; with any other fault the call is
 * checked but nothing is done.
 */
export interface Fault {
  /** Refused with this code. */
  error?: string
  /** Another payload. */
  data?: unknown
  /** Another HTTP status and a body as it stands, such as a proxy's error page. */
  status?: number
  body?: string
  /** The connection ends without a reply. `done`: what was asked for is done all the same. */
  drop?: true | 'done'
  /** The same, and it is done so many milliseconds later, or once this is settled. */
  late?: number | Promise<unknown>
  /** Comes so many milliseconds late, or once this is settled. What it says is of the time of the call. */
  after?: number
  until?: Promise<unknown>
}

/** For a reply that comes once it is released. */
export function heldBack() {
  let release = () => {}
  const until = new Promise<void>(resolve => (release = resolve))
  return { until, release }
}

export const isRaw = (fault: Fault) => 'status' in fault || 'body' in fault
export const replaces = (fault: Fault) => 'data' in fault || isRaw(fault) || fault.drop === true

export async function delay({ after, until }: Fault) {
  if (after) await new Promise(resolve => setTimeout(resolve, after))
  await until?.catch(() => {})
}
