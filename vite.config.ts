import { existsSync, readdirSync, writeFileSync } from 'node:fs'
import { basename } from 'node:path'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { VantResolver } from '@vant/auto-import-resolver'
import Icons from 'unplugin-icons/vite'
import IconsResolver from 'unplugin-icons/resolver'
import Components from 'unplugin-vue-components/vite'
import { defineConfig, loadEnv, type Plugin } from 'vite'
import { createSandbox } from './sandbox'
import { sandboxPlugin } from './sandbox/plugin'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

// 750 rpx are the width of the screen; on a tablet, that of a phone.
const rpx = {
  postcssPlugin: 'rpx',
  Declaration(line: { value: string }) {
    if (line.value.includes('rpx')) line.value = line.value.replace(/(-?[\d.]+)rpx/g, 'calc($1 * var(--rpx))')
  },
}

// The kit's icon font as a file of its own: fetched when its first icon is seen, not with every start. Android's packer
// would leave out a file whose name begins with a dot.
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
 * What the pages of a release build may load and run. Servers and their pictures come with the sign-in, so any may be
 * asked; the scanner is WebAssembly. Links of banners may lead to any web page: its frame gives it no rights of the
 * app's. The phone shell puts its bridge before this tag, where nothing is refused yet.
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

/** Has each import() go through `bring`, which is told all files that it needs, its own first. */
const parts: Plugin = {
  name: 'parts',
  apply: 'build',
  transform: {
    filter: { id: /vite\/preload-helper/ },
    handler: code => `
      import { bring } from '@/platform/parts'
      ${code.replace('export const __vitePreload', 'const preload')}
      export const __vitePreload = (load, files = [], from) =>
        bring(() => preload(load, files, from), files.map(file => new URL(file, from).href))`,
  },
}

const settings = (mode: string, prefix?: string) => loadEnv(mode, here('.'), prefix)

/** Vue, with shared components, the kit's and icons found by their names. The tests need it, too. */
export const vueWithNames = () => [
  vue(),
  Components({
    dirs: [here('src/components')],
    dts: here('src/components.d.ts'),
    resolvers: [VantResolver(), IconsResolver({ prefix: 'i', enabledCollections: ['mdi'] })],
  }),
  Icons({ compiler: 'vue3' }),
]

/** What so many pages share comes in one file. */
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
  envDir: here('.'),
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
    outDir: here('dist'),
    emptyOutDir: true,
    target: 'es2022',
    modulePreload: {
      resolveDependencies: (file, files, { hostType }) =>
        hostType === 'js' ? [...new Set([file, ...files])] : files,
    },
    // What the start needs comes in one file, and so does the home page: on a bad network each further one costs time.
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
  // Web pages that the app shows in frames share no files with it, or with each other: each start stays light.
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
  // What the dev server finds only later makes it load the page anew, and what was typed is lost. Its first look goes
  // through the imports of these, but sees nothing that is found by its name or imported at a tap.
  optimizeDeps: { entries: ['**/index.html', '**/*.vue'], include: ['vant/es', ...kitStyles, 'pinyin-pro'] },
  server: { host: '127.0.0.1' },
  preview: { host: '127.0.0.1' },
}))
