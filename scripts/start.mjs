// Opens the app in a browser, beside a sandbox of the operator's servers.
import { install } from './install.mjs'

install()
const { createServer } = await import('vite')
const server = await createServer({ server: { open: !process.env.CI } })
await server.listen()
server.printUrls()
console.log('\n  Sign in with 13800000001 (or any mobile number) and the code 123456.\n')
