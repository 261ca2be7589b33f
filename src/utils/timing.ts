/** Takes a tap at once, and drops those that follow within `ms`. */
export function throttle<A extends unknown[]>(ms: number, action: (...args: A) => void) {
  let last = -Infinity
  return (...args: A) => {
    if (performance.now() - last < ms) return
    last = performance.now()
    action(...args)
  }
}

export const pause = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))
