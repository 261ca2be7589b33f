/** How long a journey waits for each step, in ms. Long enough for a busy machine. */
export const STEP = 20_000
