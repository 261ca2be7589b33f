// Makes the web app in dist/.
import { install, run } from './install.mjs'

install()
run('npx vite build')
