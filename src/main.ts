// Starts the app.
import { createApp, type Component } from 'vue'
import App from './App.vue'
import { identity } from './api/identity'
import { reportFault } from './api/log'
import { isFramed, startHost } from './platform/host'
import { startPages } from './platform/pages'
import { routes } from './routes'
import { pinia } from './store'
import { checkPermission } from './store/permission'
import { HOME, launch } from './store/session'
import './style.css'

/** The example pages of CONTRIBUTING.md, in development only: `#/examples/List` and so on. */
const examples = import.meta.env.DEV
  ? Object.entries(import.meta.glob<{ default: Component }>('./examples/*.vue')).map(([file, page]) => [
      file.slice(2, -4),
      { page },
    ])
  : []

const projectNow = () => String(identity().signIn.project?.projectappid ?? '')

async function start() {
  await startHost()
  startPages({
    routes: { ...routes, ...Object.fromEntries(examples) },
    home: HOME,
    checkPermission,
    projectNow,
  })

  const app = createApp(App).use(pinia)
  app.config.errorHandler = reportFault
  addEventListener('unhandledrejection', ({ reason }) => reportFault(reason))
  await launch(() => app.mount('#app'))
}

// Don't use a top-level await here: start() loads the phone shell, which imports from this bundle, so each would wait
// for the other forever.
if (!isFramed()) void start()
