// Builds the web app into dist/.
import { install, run } from './install.mjs'

install()
run('npx vite build')
