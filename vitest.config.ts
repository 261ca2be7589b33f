import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'
import { STEP } from './tests/step'
import { vueWithNames } from './vite.config'

// That of the servers and their operators: elsewhere, some days have 23 hours.
process.env.TZ = 'Asia/Shanghai'

export default defineConfig({
  plugins: [vueWithNames()],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  test: {
    // A browser works while its test waits, and the other way round.
    maxWorkers: '75%',
    testTimeout: 120_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: STEP } },
    projects: [
      { extends: true, test: { name: 'units', include: ['{src,sandbox}/**/*.test.ts'] } },
      // Each journey has a sandbox of its own, so the files can share the rest, and the browser.
      { extends: true, test: { name: 'journeys', include: ['tests/**/*.test.ts'], isolate: false } },
    ],
  },
})
