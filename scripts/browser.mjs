// Finds the browser for the tests. If it or a Chinese font is missing, installs them, which takes root and apt-get.
import { execSync } from 'node:child_process'
import { run } from './install.mjs'

const answer = command => {
  try {
    return execSync(command, { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }).trim()
  } catch {
    return ''
  }
}

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
export const findBrowser = () =>
  process.env.CHROMIUM || names.map(name => answer(`command -v ${name}`)).find(Boolean)

export function installBrowser() {
  const missing = [!findBrowser() && 'chromium', !answer('fc-list :lang=zh') && 'fonts-noto-cjk'].filter(
    Boolean,
  )
  if (!missing.length) return
  if (process.getuid?.() === 0 && answer('command -v apt-get')) {
    run(`apt-get update -q && apt-get install -qy --no-install-recommends ${missing.join(' ')}`, {
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
  } else if (missing.includes('chromium')) {
    throw new Error('The tests need Chromium. Install it, or set CHROMIUM to its path.')
  } else
    console.warn(
      'There is no Chinese font. Chinese text will be missing from the screenshots of failed tests.',
    )
}
