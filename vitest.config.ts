// Runs the unit tests beside the code, and the browser tests in tests/.
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'
import { STEP_TIMEOUT } from './tests/step'
import { settingsFolder, vueWithNames } from './vite.config'

// The time zone of the servers and their operators. In some others, there are days with 23 hours.
process.env.TZ = 'Asia/Shanghai'

export default defineConfig({
  envDir: settingsFolder('sandbox'),
  plugins: [vueWithNames()],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  test: {
    // Each worker also needs a browser, but only one of the two is busy at a time.
    maxWorkers: '75%',
    testTimeout: 120_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: STEP_TIMEOUT } },
    projects: [
      { extends: true, test: { name: 'units', include: ['{src,sandbox}/**/*.test.ts'] } },
      // Each test has its own sandbox, so the test files can share everything else, including the browser.
      { extends: true, test: { name: 'journeys', include: ['tests/**/*.test.ts'], isolate: false } },
    ],
  },
})
