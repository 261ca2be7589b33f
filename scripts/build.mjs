// Builds the web app into dist/.
import { install, run } from './install.mjs'

install()
run('npx vite build')
const { sandboxWarning } = await import('./settings.mjs')
const warning = sandboxWarning()
if (warning) console.warn(`\n${warning}`)
