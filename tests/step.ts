/** So many ms a journey waits for what comes next. A busy machine takes its time; what never comes is noticed all the same. */
export const STEP = 20_000
