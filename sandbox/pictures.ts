// Serves the pictures that were uploaded to the sandbox. For all other names, it draws a picture.
import { Hono } from 'hono'
import { html } from 'hono/html'

const uploadedPictures = new Map<string, { type: string; data: Buffer<ArrayBuffer> }>()

/** Stores the picture of a data URL, and returns the path of its new URL. */
export function storePicture(picture: string) {
  const [, type, base64] = picture.match(/^data:([^;]+);base64,(.+)$/)!
  const name = String(uploadedPictures.size + 1)
  uploadedPictures.set(name, { type, data: Buffer.from(base64, 'base64') })
  return pathOf(name)
}

/** The path of an uploaded picture. Any other name leads to a picture that shows the name. */
export const pathOf = (name: string) => '/sandbox/pictures/' + encodeURIComponent(name)

const drawPicture = (text: string) =>
  html`<svg xmlns="http://www.w3.org/2000/svg" width="600" height="800">
    <rect width="600" height="800" fill="#8fa3b8" />
    <text x="300" y="420" font-size="90" text-anchor="middle" fill="#fff">${text}</text>
  </svg>`

/** A picture that shows this text, as a data URL. Some servers store their pictures in that format. */
export const pictureDataUrl = (text: string) =>
  `data:image/svg+xml;base64,${Buffer.from(String(drawPicture(text))).toString('base64')}`

export const pictures = new Hono().get('/:name', c => {
  const name = c.req.param('name')
  const { type, data } = uploadedPictures.get(name) ?? {
    type: 'image/svg+xml',
    data: String(drawPicture(name)),
  }
  return c.body(data, 200, { 'content-type': type })
})
