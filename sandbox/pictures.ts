// Serves the pictures that were uploaded to the sandbox. For all other names, it draws a picture.
import { Hono } from 'hono'
import { html } from 'hono/html'

/** The uploaded pictures. */
const kept = new Map<string, { type: string; data: Buffer<ArrayBuffer> }>()

/** Stores the picture of a data URL, and returns the path of its new URL. */
export function keep(picture: string) {
  const [, type, base64] = picture.match(/^data:([^;]+);base64,(.+)$/)!
  const name = String(kept.size + 1)
  kept.set(name, { type, data: Buffer.from(base64, 'base64') })
  return pathOf(name)
}

/** The path of an uploaded picture. Any other name leads to a picture that shows the name. */
export const pathOf = (name: string) => '/sandbox/pictures/' + encodeURIComponent(name)

const photo = (word: string) =>
  html`<svg xmlns="http://www.w3.org/2000/svg" width="600" height="800">
    <rect width="600" height="800" fill="#8fa3b8" />
    <text x="300" y="420" font-size="90" text-anchor="middle" fill="#fff">${word}</text>
  </svg>`

/** A picture that shows this text, as a data URL. Some servers store their pictures in that format. */
export const photoText = (word: string) =>
  `data:image/svg+xml;base64,${Buffer.from(String(photo(word))).toString('base64')}`

export const pictures = new Hono().get('/:name', c => {
  const name = c.req.param('name')
  const { type, data } = kept.get(name) ?? { type: 'image/svg+xml', data: String(photo(name)) }
  return c.body(data, 200, { 'content-type': type })
})
