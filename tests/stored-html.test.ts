/*
 * Runs the functions for stored HTML in a real browser: they are built into one script, which is
 * added to an empty page and called there by name. Each case is unwrapped, wrapped and unwrapped
 * again, so the editable text has to survive the round trip.
 */
import { expect } from 'vitest'
import { build, type Rolldown } from 'vite'
import { test } from './app'

/**
 * The cases nest this block to imitate HTML that was wrapped more than once.
 */
const block = '<div id="content"> \n'
const page = (html: string) => `<!DOCTYPE html><head><style>p {}</style></head><body>${html}</body></html>`

// The stored HTML, and the text in it that can be edited.
const cases = [
  [page(`${block}<p>停水</p></div>`), '<p>停水</p>'],
  [page(`${block}${block}<p>停</p></div><p>水</p></div><script></script>`), '<p>停</p><p>水</p>'],
  [page('<p>1</p>') + page('<p>2</p>'), '<p>1</p><p>2</p>'],
  ['停水 <b>8:00', '停水 <b>8:00</b>'],
  ['<p>1</p><p><br></p><p>2<br><br></p><p><br>3</p>', '<p>1</p><p></p><p>2<br></p><p><br>3</p>'],
  [
    '<p onclick="alert(1)">1<script>alert(1)</script><img src="x" onerror="alert(1)"></p>',
    '<p>1<img src="x"></p>',
  ],
  [
    '<a href="javascript:alert(1)">1</a><iframe src="//foreign.example"></iframe><svg><a>2</a></svg>',
    '<a>1</a>',
  ],
  ['', ''],
]
/**
 * Breaks, non-breaking spaces and scripts count as blank, but an image counts as content.
 */
const blankCases: [string, boolean][] = [
  ['', true],
  ['<p><br></p><p>&nbsp;</p><script>1</script>', true],
  ['<p>1</p>', false],
  ['<p><img src="x"></p>', false],
]

test('stored HTML is unwrapped for editing without scripts, and wrapped only once', async ({ browser }) => {
  // Nothing is written to disk, and the iife format with the name "stored" makes the exports
  // available as a global object in the page.
  const [{ output }] = (await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      lib: { entry: 'src/components/pictures/stored-html.ts', formats: ['iife'], name: 'stored' },
    },
  })) as Rolldown.RolldownOutput[]
  const page = await browser.newPage()
  await page.addScriptTag({ content: output[0].code })
  const run = (call: string, text: string) => page.evaluate(`stored.${call}(${JSON.stringify(text)})`)

  for (const [storedHtml, editableHtml] of cases) {
    // Soft assertions let the remaining cases run after one has failed.
    expect.soft(await run('unwrap', storedHtml)).toBe(editableHtml)
    const wrappedHtml = String(await run('wrap', editableHtml))
    expect.soft(wrappedHtml.match(/id="content"/g)).toHaveLength(1)
    // Empty text is wrapped as an empty paragraph, so that is what comes back instead of an empty
    // string.
    expect.soft(await run('unwrap', wrappedHtml)).toBe(editableHtml || '<p></p>')
  }
  for (const [storedHtml, isBlank] of blankCases) expect.soft(await run('isBlank', storedHtml)).toBe(isBlank)
  expect(await run('wrap', '')).toMatch(
    /<div id="content"> \n<p><br><\/p><\/div><\/body><script><\/script><\/html>$/,
  )
  // Spaces make indents and columns, so they must be kept.
  expect(await run('wrap', '<p>  9:00   停水</p>')).toContain('<p>&nbsp; 9:00 &nbsp; 停水</p>')
  await page.close()
})
