/*
 * Builds `CleanHtml` into a script in memory, loads it after Vue's global build into an empty
 * browser page, and compares the markup it renders with the expected markup. One mounted instance
 * serves all cases: `show` writes each HTML text to the same ref, so every case is an update of
 * the one before. After the cases come things that the markup can't show: how wide pictures are
 * drawn, and what a tap on a link does.
 */
import { fileURLToPath } from 'node:url'
import { expect } from 'vitest'
import { build, type Rolldown } from 'vite'
import { vueWithNames } from '../vite.config'
import { test } from './app'

// HTML from a server, and what the component shows of it in a real browser.
const cases = [
  // A whole page, as notices are stored
  [
    '<!doctype html><head><style>p {}</style></head><body><div id="content"> <p class="x">停水<b>通知</b></p></div></body>',
    '<div> <p>停水<b>通知</b></p></div>',
  ],
  [
    '<p style="color: red; position: fixed; background-image: url(//foreign.example)">1<br>2</p>',
    '<p style="color: red;">1<br>2</p>',
  ],
  [
    '<td>1</td><table><tr><td colspan="2">2',
    '1<table><tbody><tr><td colspan="2">2</td></tr></tbody></table>',
  ],
  ['a<script>alert(1)</script><style>* { display: none }</style><!-- b -->', 'a'],
  ['<img src="x" onerror="alert(1)"><img src="javascript:alert(1)" alt="图">', '<img><img alt="图">'],
  ['<svg onload="alert(1)"><a href="https://a.example">1</a></svg><math><mi>2</mi></math>', ''],
  ['<form action="//foreign.example"><input name="p"><button>登录</button></form>', '登录'],
  ['<iframe src="//foreign.example"></iframe><object data="x"></object><base href="//foreign.example">', ''],
  ['<a href="javascript:alert(1)" onclick="alert(1)">1</a>', '<a>1</a>'],
  ['<a href=" java&#10;script:alert(1)">1</a><a href="data:text/html,1">2</a>', '<a>1</a><a>2</a>'],
  ['<a href="tel:10086" target="_top">1</a>', '<a href="tel:10086">1</a>'],
  ['<noscript><p title="</noscript><img src=x onerror=alert(1)>">', '<p></p>'],
]

test('HTML from a server keeps its formatting, but loses scripts, forms and frames', async ({ browser }) => {
  // With `lib`, `build` returns an array with one result per format, here just the `iife` one. Its
  // script defines the global `CleanHtml` and expects Vue in the global `Vue`.
  const [{ output }] = (await build({
    configFile: false,
    logLevel: 'error',
    plugins: [vueWithNames()],
    resolve: { alias: { '@': fileURLToPath(new URL('../src', import.meta.url)) } },
    build: {
      write: false,
      lib: { entry: 'src/components/pictures/CleanHtml.vue', formats: ['iife'], name: 'CleanHtml' },
      rolldownOptions: { external: ['vue'], output: { globals: { vue: 'Vue' } } },
    },
  })) as Rolldown.RolldownOutput[]
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.setContent('<div id="app"></div>')
  // Vue has to come first, because the built script reads the global `Vue` as soon as it runs.
  await page.addScriptTag({ path: 'node_modules/vue/dist/vue.global.prod.js' })
  for (const file of output) {
    if (file.type === 'chunk') await page.addScriptTag({ content: file.code })
    else await page.addStyleTag({ content: String(file.source) })
  }
  // Assigning without a declaration creates globals, so later `evaluate` calls can reach `html`
  // and `openCalls`. `open` is replaced before any tap, so it records its arguments and opens no
  // window.
  await page.evaluate(`
    html = Vue.ref('')
    openCalls = []
    open = (...args) => openCalls.push(args)
    Vue.createApp(() => Vue.h(CleanHtml, { html: html.value })).mount('#app')`)
  const show = async (html: string) => {
    // `JSON.stringify` makes a string literal of the HTML, with its quotes escaped. `evaluate`
    // waits for the promise of `nextTick`, so the DOM is up to date when `innerHTML` is read.
    await page.evaluate(`html.value = ${JSON.stringify(html)}; Vue.nextTick()`)
    return (await page.locator('.html').innerHTML()).replaceAll('<!---->', '')
  }

  // A soft expectation lets the remaining cases run after one has failed.
  for (const [html, visibleHtml] of cases) expect.soft(await show(html)).toBe(visibleHtml)

  const picture = (width: number) => `<img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=" width="${width}">`
  await show(`<p><a href="https://a.example/1">详情</a>${picture(50)}${picture(2000)}`)
  // The narrow picture keeps its 50 pixels. The one of 2000 pixels must shrink to the width of its
  // box, which lies within the viewport of 390.
  const widths = await page.locator('img').evaluateAll(all => all.map(image => image.clientWidth))
  expect(widths).toEqual([50, await page.locator('.html').evaluate(box => box.clientWidth)])
  await page.getByRole('link', { name: '详情' }).click()
  expect(await page.evaluate('openCalls')).toEqual([['https://a.example/1', '_blank', 'noopener']])
  // `setContent` leaves the address at `about:blank`, so a link that navigated by itself would
  // show here.
  expect(page.url()).toBe('about:blank')
  await page.close()
})
