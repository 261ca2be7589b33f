import { getRequestListener, type HttpBindings } from '@hono/node-server'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import type { Connect, Plugin } from 'vite'
import type { Sandbox } from '.'

/** Serves the sandbox under /sandbox of the development and the preview server. */
export function sandboxPlugin(sandbox: Sandbox): Plugin {
  const listen = getRequestListener(
    (request, env) =>
      sandbox.fetch(request).catch(() => {
        // A reply that breaks off. Without any, a browser would send the request again by itself.
        const { outgoing } = env as HttpBindings
        outgoing.writeHead(200, { 'content-length': 2 })
        outgoing.write('{', () => outgoing.destroy())
        return RESPONSE_ALREADY_SENT
      }),
    { overrideGlobalObjects: false },
  )
  // Not mounted at a path: that would cut the path off the request's address.
  const serve: Connect.NextHandleFunction = (req, res, next) =>
    req.url?.startsWith('/sandbox/') ? void listen(req, res) : next()

  return {
    name: 'sandbox',
    configureServer: server => void server.middlewares.use(serve),
    configurePreviewServer: server => void server.middlewares.use(serve),
  }
}
