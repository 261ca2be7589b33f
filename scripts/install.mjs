// Installs the dependencies if they are missing or outdated.
import { execSync } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'

// On Node 20, Vite warns about a way of loading its config that this version doesn't have.
process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = 'true'

export const run = (command, options) => execSync(command, { stdio: 'inherit', ...options })

export function install() {
  const installed = 'node_modules/.package-lock.json'
  if (existsSync(installed) && statSync(installed).mtimeMs >= statSync('package-lock.json').mtimeMs) return
  run('npm ci --no-audit --no-fund')
}
