// The pictures that a diagram can contain.
const files = import.meta.glob<string>('./img/*', { eager: true, import: 'default', query: '?url' })

/** Returns the URL of a picture by its path in the layout: "/img/valve.svg". */
export const picture = (path = '') => files['.' + path]
