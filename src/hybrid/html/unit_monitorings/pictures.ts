// The pictures of the page. Drawings can name these, and no others.
const files = import.meta.glob<string>('./img/*', { eager: true, import: 'default', query: '?url' })

/** By its path, as drawings have it: "/img/valve.svg". */
export const picture = (path = '') => files['.' + path]
