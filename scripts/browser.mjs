// Starts the browser for the tests, and installs one if there is none.
import { execSync } from 'node:child_process'
import { run, stop } from './install.mjs'

/** Returns what a command prints, or "" if it fails. */
const answer = command => {
  try {
    return execSync(command, { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }).trim()
  } catch {
    return ''
  }
}

export async function launchBrowser(args) {
  // Imported here, because `installBrowser` is imported before the dependencies are installed.
  const { chromium } = await import('playwright-core')
  const path = process.env.CHROMIUM || answer('command -v chromium || command -v chromium-browser')
  if (path) return chromium.launch({ executablePath: path, args })
  // Playwright knows where these are. "chromium" is the one that it installs itself.
  return chromium
    .launch({ channel: 'chrome', args })
    .catch(() => chromium.launch({ channel: 'msedge', args }))
    .catch(() => chromium.launch({ channel: 'chromium', args }))
}

const hasBrowser = () =>
  launchBrowser().then(
    browser => browser.close().then(() => true),
    () => false,
  )

/** Installs a browser and, with apt-get, a Chinese font if they are missing. */
export async function installBrowser() {
  const missing = [
    !(await hasBrowser()) && 'chromium',
    !answer('fc-list :lang=zh') && 'fonts-noto-cjk',
  ].filter(Boolean)
  if (!missing.length) return
  const needsBrowser = missing.includes('chromium')
  try {
    if (process.getuid?.() === 0 && answer('command -v apt-get')) {
      run(`apt-get update -q && apt-get install -qy --no-install-recommends ${missing.join(' ')}`, {
        env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
      })
    } else if (needsBrowser) run('npx playwright-core install chromium --no-shell')
    else if (answer('command -v fc-list'))
      console.warn(
        'There is no Chinese font. Chinese text will be missing from the screenshots of failed tests.',
      )
  } catch {
    // The command has printed why it failed.
  }
  if (needsBrowser && !(await hasBrowser()))
    stop('The tests need a browser. Install Chrome, Edge or Chromium, or set CHROMIUM to its path.')
}
