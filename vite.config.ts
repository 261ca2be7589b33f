import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { VantResolver } from '@vant/auto-import-resolver'
import Icons from 'unplugin-icons/vite'
import IconsResolver from 'unplugin-icons/resolver'
import Components from 'unplugin-vue-components/vite'
import { defineConfig, loadEnv } from 'vite'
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

export default defineConfig(({ mode }) => ({
  root: here('src'),
  base: './',
  envDir: here('.'),
  publicDir: false,
  resolve: { alias: { '@': here('src') } },
  plugins: [
    vue(),
    // Shared components, the kit's and icons are found by their names.
    Components({
      dirs: [here('src/components')],
      dts: here('src/components.d.ts'),
      resolvers: [VantResolver(), IconsResolver({ prefix: 'i', enabledCollections: ['mdi'] })],
    }),
    Icons({ compiler: 'vue3' }),
    sandboxPlugin(createSandbox({ env: loadEnv(mode, here('.')) })),
  ],
  css: { postcss: { plugins: [rpx] } },
  build: { outDir: here('dist'), emptyOutDir: true, target: 'es2022', chunkSizeWarningLimit: 600 },
  server: { host: '127.0.0.1' },
  preview: { host: '127.0.0.1' },
}))
