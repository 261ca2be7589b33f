// Builds the web app, and serves it together with the sandbox during development.
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename } from 'node:path'
import { fileURLToPath } from 'node:url'
import { parseEnv } from 'node:util'
import vue from '@vitejs/plugin-vue'
import { VantResolver } from '@vant/auto-import-resolver'
import Icons from 'unplugin-icons/vite'
import IconsResolver from 'unplugin-icons/resolver'
import Components from 'unplugin-vue-components/vite'
import { defineConfig, loadEnv, type Plugin } from 'vite'
import { createSandbox } from './sandbox'
import { sandboxPlugin } from './sandbox/plugin'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

// Adds the CSS unit rpx. The screen is 750 rpx wide; on a tablet, 750 rpx are the width of a phone.
const rpx = {
  postcssPlugin: 'rpx',
  Declaration(line: { value: string }) {
    if (line.value.includes('rpx')) line.value = line.value.replace(/(-?[\d.]+)rpx/g, 'calc($1 * var(--rpx))')
  },
}

// Moves Vant's icon font from its CSS into a file, so that it is only loaded when the first icon is shown. The file's
// name must not begin with a dot, or Android's packager would leave it out.
const iconFont: Plugin = {
  name: 'icon-font',
  enforce: 'pre',
  transform(css, id) {
    if (!id.endsWith('vant/es/icon/index.css')) return
    const [, font] = css.match(/base64,([^)]+)\)/)!
    writeFileSync(here('node_modules/vant/es/icon/icons.woff2'), Buffer.from(font, 'base64'))
    return css.replace(/src:url\(data[^}]+/, 'src:url(./icons.woff2) format("woff2")')
  },
}

/**
 * The Content Security Policy of the release build. The app only learns the addresses of servers and pictures when the
 * operator signs in, so all are allowed. The scanner needs WebAssembly. Banners can link to any website; the frame
 * keeps it away from the app's data. The phone shell inserts its script before this tag, so it isn't blocked.
 */
function contentPolicy(): Plugin {
  const content = [
    "default-src 'self'",
    "script-src 'self' 'wasm-unsafe-eval'",
    "style-src 'self' 'unsafe-inline'",
    'img-src * data: blob:',
    'connect-src * data: blob:',
    "frame-src 'self' http: https:",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ')
  const attrs = { 'http-equiv': 'Content-Security-Policy', content }
  return {
    name: 'content-policy',
    apply: 'build',
    transformIndexHtml: () => [{ tag: 'meta', attrs, injectTo: 'head-prepend' }],
  }
}

/** Makes each import() go through `importPart`, with the list of all files that it needs, its own first. */
const parts: Plugin = {
  name: 'parts',
  apply: 'build',
  transform: {
    filter: { id: /vite\/preload-helper/ },
    handler: code => `
      import { importPart } from '@/platform/import-part'
      ${code.replace('export const __vitePreload', 'const preload')}
      export const __vitePreload = (load, files = [], from) =>
        importPart(() => preload(load, files, from), files.map(file => new URL(file, from).href))`,
  },
}

/**
 * Returns the folder with the files of settings. In the mode "sandbox", returns false, so that .env.local isn't read, and
 * puts the settings of .env into the environment, in place of those that are there. So tests never reach real servers.
 */
export function settingsFolder(mode: string) {
  if (mode !== 'sandbox') return here('.')
  for (const name in process.env) if (name.startsWith('VITE_PATH_')) delete process.env[name]
  Object.assign(process.env, parseEnv(readFileSync(here('.env'), 'utf8')))
  return false
}
const settings = (mode: string, prefix?: string) => loadEnv(mode, settingsFolder(mode), prefix)

/** Vue with automatic imports for shared components, Vant components and icons. The tests use it, too. */
export const vueWithNames = () => [
  vue(),
  Components({
    dirs: [here('src/components')],
    dts: here('src/components.d.ts'),
    // Only add components to that file. Otherwise, a test or an interrupted build removes those that it doesn't use.
    syncMode: 'append',
    resolvers: [VantResolver(), IconsResolver({ prefix: 'i', enabledCollections: ['mdi'] })],
  }),
  Icons({ compiler: 'vue3' }),
]

/** Puts code that is shared by at least this many pages into one file. */
const sharedBy = (pages: number) => ({
  codeSplitting: { groups: [{ name: 'shared', minShareCount: pages }] },
})

const kitStyles = readdirSync(here('node_modules/vant/es'))
  .filter(name => existsSync(here(`node_modules/vant/es/${name}/style`)))
  .map(name => `vant/es/${name}/style/index`)

/** Web pages that the app shows in frames. */
const frames = ['static/brellin_manage_pages', 'hybrid/html/unit_monitorings']

export default defineConfig(({ mode }) => ({
  root: here('src'),
  base: './',
  envDir: settingsFolder(mode),
  publicDir: false,
  resolve: { alias: { '@': here('src') } },
  define: { 'import.meta.env.PATHS': settings(mode, 'VITE_PATH_') },
  plugins: [
    vueWithNames(),
    iconFont,
    parts,
    contentPolicy(),
    sandboxPlugin(createSandbox({ env: settings(mode) })),
  ],
  css: { postcss: { plugins: [rpx] } },
  build: {
    // A build for the tests must not replace the one that will be published.
    outDir: here(mode === 'sandbox' ? 'dist-sandbox' : 'dist'),
    emptyOutDir: true,
    target: 'es2022',
    modulePreload: {
      resolveDependencies: (file, files, { hostType }) =>
        hostType === 'js' ? [...new Set([file, ...files])] : files,
    },
    // Everything for the start is in one file, and the home page in another. On a bad network, each additional file
    // costs time.
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            { name: 'app', tags: ['$initial'] },
            { name: 'home', test: /HomeBody|scanned|FuncAlity/ },
          ],
        },
      },
    },
  },
  // The web pages in frames are built separately. They share no files with the app or each other, so each loads only
  // what it needs.
  builder: {
    sharedConfigBuild: true,
    sharedPlugins: true,
    async buildApp({ build, environments }) {
      await build(environments.client)
      for (const page of frames) await build(environments[basename(page)])
    },
  },
  environments: {
    client: { build: { rolldownOptions: { output: sharedBy(10) } } },
    ...Object.fromEntries(
      frames.map(page => [
        basename(page),
        {
          consumer: 'client',
          build: {
            emptyOutDir: false,
            rolldownOptions: { input: here(`src/${page}/index.html`), output: sharedBy(2) },
          },
        },
      ]),
    ),
  },
  // When the dev server discovers a new dependency, it reloads the page, and everything typed is lost. So list them
  // here: it finds the normal imports of `entries` by itself, but not automatic and dynamic ones.
  optimizeDeps: { entries: ['**/index.html', '**/*.vue'], include: ['vant/es', ...kitStyles, 'pinyin-pro'] },
  server: { host: '127.0.0.1' },
  preview: { host: '127.0.0.1' },
}))
