import { getRequestListener, type HttpBindings } from '@hono/node-server'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import type { Connect, Plugin } from 'vite'
import type { Sandbox } from '.'

/** Serves the sandbox at /sandbox, on Vite's dev server and its preview server. */
export function sandboxPlugin(sandbox: Sandbox): Plugin {
  const handleRequest = getRequestListener(
    (request, env) =>
      sandbox.fetch(request).catch(() => {
        // The sandbox simulates a broken connection. Break it in the middle of a response: without any response, a
        // browser would repeat the request by itself.
        const { outgoing } = env as HttpBindings
        outgoing.writeHead(200, { 'content-length': 2 })
        outgoing.write('{', () => outgoing.destroy())
        return RESPONSE_ALREADY_SENT
      }),
    { overrideGlobalObjects: false },
  )
  // Don't mount it at a path: that would remove the path from the request's URL.
  const serve: Connect.NextHandleFunction = (req, res, next) =>
    req.url?.startsWith('/sandbox/') ? void handleRequest(req, res) : next()

  return {
    name: 'sandbox',
    configureServer: server => void server.middlewares.use(serve),
    configurePreviewServer: server => void server.middlewares.use(serve),
  }
}
