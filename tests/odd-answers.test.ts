// Every page, while all servers answer with the same nonsense.
import { expect } from 'vitest'
import { endpoint, type Endpoint, type Server } from '../src/api/paths'
import { phones } from '../sandbox/data'
import { success } from '../sandbox/wire'
import { test } from './app'
import { openAll, WALK } from './every-page'

/** Without these, no page opens. */
const needed: Endpoint[] = ['userinfo', 'refresh_token', 'CheckAppVersion']
const isNeeded = (path: string) => needed.some(key => path.endsWith(endpoint(key).path))

for (const [name, data] of [
  ['null', null],
  ['""', ''],
  ['[]', []],
  ['{}', {}],
  ['rows without fields', { rows: [{}, {}], total_count: 2 }],
] as const)
  test(`every page makes something of ${name}`, WALK, async ({ app }) => {
    await app.enter('南山职业技术学院', phones.maintainer)
    const { fetch } = app.sandbox
    app.sandbox.fetch = async request => {
      const { pathname } = new URL(request.url)
      const [, server] = /sandbox\/(platform|face|payment|project)\//.exec(pathname) ?? []
      return server && !isNeeded(pathname) ? Response.json(success(server as Server, data)) : fetch(request)
    }
    expect(await openAll(app)).toEqual([])
  })
