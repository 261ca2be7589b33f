// Helpers for delays, double taps and requests that overtake each other.

/** Runs the action immediately, and ignores further calls within `ms`. */
export function throttle<A extends unknown[]>(ms: number, action: (...args: A) => void) {
  let last = -Infinity
  return (...args: A) => {
    if (performance.now() - last < ms) return
    last = performance.now()
    action(...args)
  }
}

export const pause = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

/**
 * For requests that can overtake each other. Returns a function to call when a request begins. That returns another
 * function, which tells whether this request is still the newest one.
 */
export function trackLatest() {
  let last = 0
  return () => {
    const number = ++last
    return () => number === last
  }
}
