// A small PDF: the template of the letter of usage that the payment service provides.
import { Hono } from 'hono'

export const letterPath = '/sandbox/letter/Brellin.pdf'

/**
 * `content` must be ASCII without backslashes or unpaired parentheses: it is not escaped, and
 * string lengths serve as byte counts.
 */
function pdf(content: string) {
  const text = `BT /F1 24 Tf 72 700 Td (${content}) Tj ET`
  // References such as `2 0 R` rely on this order: an object's number is its index plus 1.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>',
    `<</Length ${text.length}>>stream\n${text}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  ]
  let file = '%PDF-1.4\n'
  const xrefRows = objects.map((object, at) => {
    // The first object starts at 9, right after the header, which gives the row 0000000009.
    const offset = file.length
    file += `${at + 1} 0 obj${object}endobj\n`
    return `${String(offset).padStart(10, '0')} 00000 n \n`
  })
  const xrefHead = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`
  // `file` ends with the last object, so its length is the offset of `xref`.
  return `${file}${xrefHead}${xrefRows.join('')}trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF`
}

/**
 * Every name gets the same PDF.
 */
export const letter = new Hono().get('/:name', c =>
  c.body(pdf('Brellin: letter of usage (sample)'), 200, { 'content-type': 'application/pdf' }),
)
