/*
 * Checks how pictures are scaled and which JPEG quality suits their size, including the values at
 * each limit.
 */
import { expect, test } from 'vitest'
import { fit, qualityOf } from './ImageCompress'

test.each([
  [4000, 3000, 2000, 1500],
  [3000, 4000, 1500, 2000],
  [3000, 3000, 2000, 2000],
  [4001, 4001, 1999, 2000],
  [1000, 3001, 666, 2000],
  [2000, 1200, 2000, 1200],
])('a picture of %i × %i is scaled to %i × %i', (width, height, ...fitted) => {
  expect(fit(width, height)).toEqual(fitted)
})

// Sizes are cut to three decimals first: 10.0004 counts as 10 and passes, 10.001 doesn't.
test.each([
  [2.9, 0.9],
  [3, 0.85],
  [4.9999, 0.85],
  [5, 0.7],
  [10.0004, 0.7],
  // Too large
  [10.001, undefined],
])('a picture of %f MB is compressed with the quality %s', (megabytes, quality) => {
  expect(qualityOf(Math.ceil(megabytes * 1024 * 1024))).toBe(quality)
})
