// Installs the dependencies if they are missing or outdated. Ends with a message if the project can't be built here.
import { execSync } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'

export function stop(message) {
  console.error(message)
  process.exit(1)
}

// Vite needs this feature.
if (!process.features.require_module)
  stop(`This project needs Node 20.19, 22.12 or newer. This is Node ${process.versions.node}.`)
// The build searches for the shared components with a pattern, in which brackets have a meaning.
if (/[[\]{}]/.test(process.cwd())) stop("The path of the project's folder can't contain [, ], { or }.")

// On Node 20, Vite warns about a way of loading its config that this version doesn't have.
process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = 'true'

export const run = (command, options) => execSync(command, { stdio: 'inherit', ...options })

export function install() {
  const installed = 'node_modules/.package-lock.json'
  if (existsSync(installed) && statSync(installed).mtimeMs >= statSync('package-lock.json').mtimeMs) return
  run('npm ci --no-audit --no-fund')
}
