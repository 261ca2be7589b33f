// Reads and writes the texts that the residents' app shows as web pages: notices, and the pages that banners open.
// Servers store each as a complete HTML page. `HtmlEditor` edits it, and `HtmlPreview` shows it.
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

// Finds empty lines, and lines that end with a line break. In a browser, an empty line has no height, and the last
// `<br>` of a line has no effect. So `wrap` adds a `<br>` to them, and `unwrap` removes it.
const LINE_END = /(<(?:p|div)(?: [^>]*)?>|<br>)(?=<\/(?:p|div)>)/g

// Finds spaces that the editor shows, but browsers don't: at the beginning of a line, and after another space.
const BLANK = /(<(?:p|div|br)(?: [^>]*)?>| ) /g

/** Returns the page to store for a text from the editor. */
export const wrap = (html: string) =>
  HEAD + (html || '<p></p>').replace(LINE_END, '$1<br>').replace(BLANK, '$1&nbsp;') + TAIL

const CLEAN_OPTIONS = { USE_PROFILES: { html: true } }

/** Returns a stored page without scripts and other active content. */
export const cleanPage = (stored: string): string =>
  DOMPurify.sanitize(stored, { ...CLEAN_OPTIONS, WHOLE_DOCUMENT: true })

const parse = (html: string) => new DOMParser().parseFromString(html, 'text/html').body

/**
 * Returns the text of a stored page for the editor, without active content. Also works if the page was wrapped several
 * times, or if there is only a text.
 */
export function unwrap(stored: string) {
  const body = parse(stored)
  for (const block of body.querySelectorAll('#content')) block.replaceWith(...block.childNodes)
  for (const lineBreak of body.querySelectorAll('br:last-child'))
    if (!lineBreak.nextSibling) lineBreak.remove()
  return DOMPurify.sanitize(body.innerHTML, { ...CLEAN_OPTIONS, FORBID_TAGS: ['style'] }).trim()
}

/**
 * Removes pictures that are part of the text itself, as `data:` addresses. They would make it many times larger. Also
 * returns how many were removed.
 */
export function withoutPictureData(html: string) {
  const body = parse(html)
  const pictures = body.querySelectorAll('img[src^="data:" i]')
  for (const picture of pictures) picture.remove()
  return { text: body.innerHTML, removed: pictures.length }
}

/** Whether a stored page contains neither text nor pictures. */
export function isBlank(stored: string) {
  const body = parse(unwrap(stored))
  return !body.textContent.trim() && !body.querySelector('img')
}
