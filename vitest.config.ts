import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import Icons from 'unplugin-icons/vite'
import IconsResolver from 'unplugin-icons/resolver'
import Components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vitest/config'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig({
  // As in the build: some components are tested by the text that they give.
  plugins: [
    vue(),
    Components({
      dirs: [here('src/components')],
      dts: false,
      resolvers: [IconsResolver({ prefix: 'i', enabledCollections: ['mdi'] })],
    }),
    Icons({ compiler: 'vue3' }),
  ],
  resolve: { alias: { '@': here('src') } },
  test: {
    include: ['{src,sandbox,tests}/**/*.test.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 8000 } },
  },
})
