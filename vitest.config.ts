import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'
import { vueWithNames } from './vite.config'

export default defineConfig({
  plugins: [vueWithNames()],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  test: {
    include: ['{src,sandbox,tests}/**/*.test.ts'],
    // A browser keeps more than one core busy.
    maxWorkers: '50%',
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 8000 } },
  },
})
