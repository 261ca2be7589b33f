// Checks the settings of a build.
import { readFileSync } from 'node:fs'
import { parseEnv } from 'node:util'
import { loadEnv } from 'vite'

/** Returns a message if the release build would use the sandbox's key, which is public, or its addresses. */
export function sandboxWarning() {
  const { VITE_PMAPPSECRET: sandboxKey } = parseEnv(readFileSync('.env', 'utf8'))
  const left = Object.entries(loadEnv('production', '.'))
    .filter(([, value]) => value === sandboxKey || value.includes('/sandbox/'))
    .map(([name]) => name)
  if (left.length)
    return `These settings still have the sandbox's values: ${left.join(', ')}
Put those of the real servers into .env.local.`
}
