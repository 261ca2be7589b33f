// Not in times.ts, because the initial bundle needs it, but not the library for dates.

/** The date in China, where the servers are: "2024-03-31". China has no daylight saving time. */
export const chinaDate = (instant: number) => new Date(instant + 8 * 3_600_000).toISOString().slice(0, 10)
