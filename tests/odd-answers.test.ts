// Opens every page while all servers send unexpected or almost empty responses.
import { expect } from 'vitest'
import { endpoint, type Endpoint, type Server } from '../src/api/paths'
import { phones } from '../sandbox/data'
import { success } from '../sandbox/protocol'
import { test } from './app'
import { openAll, LONG_TEST } from './every-page'
import { createReplies } from './replies'

/** No page opens without the real responses of these endpoints. */
const requiredEndpoints: Endpoint[] = ['userinfo', 'refresh_token', 'CheckAppVersion']
const isRequired = (path: string) => requiredEndpoints.some(key => path.endsWith(endpoint(key).path))

/** With these fields, a page finds the record for which it was opened. */
const isId = (name: string) => /(id|no)$/i.test(name)

for (const [name, replyTo] of [
  ['null', () => null],
  ['""', () => ''],
  ['[]', () => []],
  ['{}', () => ({})],
  ['records without values', createReplies(() => undefined)],
  [
    'records that only contain ids, and null otherwise',
    createReplies(name => (isId(name) ? '1' : name && null)),
  ],
] as const)
  test(`no page breaks if all responses are ${name}`, LONG_TEST, async ({ app }) => {
    await app.enter('南山职业技术学院', phones.maintainer)
    const { fetch } = app.sandbox
    app.sandbox.fetch = async request => {
      const { pathname } = new URL(request.url)
      const [, server] = /sandbox\/(platform|face|payment|project)\//.exec(pathname) ?? []
      return server && !isRequired(pathname)
        ? Response.json(success(server as Server, replyTo(pathname)))
        : fetch(request)
    }
    expect(await openAll(app)).toEqual([])
  })
