/** How long the browser tests wait for each step, e.g. a tap, in ms. Long enough for a busy machine. */
export const STEP_TIMEOUT = 20_000
