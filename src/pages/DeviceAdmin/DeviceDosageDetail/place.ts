/** Where a used device stands, from a text whose first, third and fifth word name building, floor and room. */
export const placeOf = (area: unknown) =>
  `${area ?? ''}`
    .split(' ')
    .filter((word, at) => word && [0, 2, 4].includes(at))
    .join('/') || '未分配'
