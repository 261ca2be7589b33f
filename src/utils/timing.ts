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

/** For questions that overtake each other: each one that begins learns later whether it is still the last. */
export function newest() {
  let last = 0
  return () => {
    const mine = ++last
    return () => mine === last
  }
}
