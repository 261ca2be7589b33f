// Texts that the residents' app shows as web pages of their own: notices, and what stands behind banners. The servers
// store the whole page. `HtmlEditor` writes one, and `HtmlPreview` shows it.
import DOMPurify from 'dompurify'

const HEAD = `<!DOCTYPE html>
<html lang="zh-CN">
<head>
<meta charset="UTF-8">
<meta http-equiv="Content-Type" content="text/html; charset=utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1, user-scalable=no">
<style>
html, body { width: 100%; padding: 0; margin: 0; }
#content { width: 90%; height: 100%; padding: 0; margin: 10px auto; }
</style>
</head>
<body>
<div id="content"> 
`
const TAIL = '</div></body><script></script></html>'

// A last break shows nothing in a browser, but gives an empty line its height. An editor would read one more line in it.
const LINE_END = /(<(?:p|div)(?: [^>]*)?>|<br>)(?=<\/(?:p|div)>)/g

// Nor does a browser show more than one blank, or any at the beginning of a line. An editor does.
const BLANK = /(<(?:p|div|br)(?: [^>]*)?>| ) /g

/** The page to be stored. */
export const wrap = (html: string) =>
  HEAD + (html || '<p></p>').replace(LINE_END, '$1<br>').replace(BLANK, '$1&nbsp;') + TAIL

const CLEAN = { USE_PROFILES: { html: true } }

/** A stored page without anything that acts. */
export const cleanPage = (stored: string): string =>
  DOMPurify.sanitize(stored, { ...CLEAN, WHOLE_DOCUMENT: true })

const read = (html: string) => new DOMParser().parseFromString(html, 'text/html').body

/** What was written, likewise clean. Of pages that were wrapped several times, too, and of bare texts. */
export function unwrap(stored: string) {
  const body = read(stored)
  for (const block of body.querySelectorAll('#content')) block.replaceWith(...block.childNodes)
  for (const last of body.querySelectorAll('br:last-child')) if (!last.nextSibling) last.remove()
  return DOMPurify.sanitize(body.innerHTML, { ...CLEAN, FORBID_TAGS: ['style'] }).trim()
}

/** Neither words nor pictures. */
export function isBlank(stored: string) {
  const body = read(unwrap(stored))
  return !body.textContent.trim() && !body.querySelector('img')
}
