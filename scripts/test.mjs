// Everything that must hold before a change lands. With names of test files, only those run, on a fresh build.
import { spawn } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { installBrowser } from './browser.mjs'
import { install } from './install.mjs'

install()
installBrowser()

/** Runs a command and shows what it said once it has ended, so that several can run at once. */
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
const results = join(tmpdir(), `tests-${process.pid}.json`)

// The build writes the list of components that the type check reads.
const passed = [await check('build', 'npx vite build')]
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
