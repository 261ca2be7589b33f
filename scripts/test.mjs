// Runs everything that must pass before a change is merged. With names of test files, only builds the app and runs
// these.
import { spawn } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { installBrowser } from './browser.mjs'
import { install } from './install.mjs'

install()
await installBrowser()

/** Runs a command, and prints the output at its end if it fails. So several can run at the same time. */
const check = (name, command) =>
  new Promise(resolve => {
    const begin = Date.now()
    let output = ''
    const child = spawn(command, { shell: true, env: { ...process.env, FORCE_COLOR: '1' } })
    child.stdout.on('data', text => (output += text))
    child.stderr.on('data', text => (output += text))
    child.on('close', code => {
      console.log(`${code ? '✗' : '✓'} ${name} (${((Date.now() - begin) / 1000).toFixed(1)} s)`)
      if (code) console.log(output)
      resolve(!code)
    })
  })

const files = process.argv.slice(2).join(' ')
const results = 'dist-sandbox/tests.json'

// The build also updates the list of components, which the type check needs.
const passed = [await check('build', 'npx vite build --mode sandbox')]
if (!files)
  passed.push(
    ...(await Promise.all([
      check('format', 'npx prettier --check .'),
      check('lint', 'npx oxlint --deny-warnings'),
      check('types', 'npx vue-tsc --noEmit'),
    ])),
  )
if (passed.every(Boolean)) {
  passed.push(
    await check(
      'tests',
      `npx vitest run ${files} --reporter=default --reporter=json --outputFile=${results}`,
    ),
  )
  const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(results, 'utf8'))
  rmSync(results)
  console.log(`${numPassedTests} passed, ${numFailedTests} failed`)
}
process.exit(passed.every(Boolean) ? 0 : 1)
