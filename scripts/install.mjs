// Installs what a fresh clone is missing, and what changed since the last time.
import { execSync } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'

// Vite warns of a way to load its settings that Node 20 doesn't have.
process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = 'true'

export const run = (command, options) => execSync(command, { stdio: 'inherit', ...options })

export function install() {
  const installed = 'node_modules/.package-lock.json'
  if (existsSync(installed) && statSync(installed).mtimeMs >= statSync('package-lock.json').mtimeMs) return
  run('npm ci --no-audit --no-fund')
}
