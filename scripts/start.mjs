// Opens the app in a browser, together with a sandbox of the servers. With "-- --host", phones nearby can open it, too.
import { parseArgs } from 'node:util'
import { install } from './install.mjs'

install()
const { createServer } = await import('vite')
const { host } = parseArgs({ options: { host: { type: 'boolean' } } }).values
const server = await createServer({ server: { open: !process.env.CI, ...(host && { host }) } })
await server.listen()
server.printUrls()
console.log('\n  Sign in with 13800000001 (or any mobile number) and the code 123456.\n')
