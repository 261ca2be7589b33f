import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { provideIdentity } from '@/api/identity'
import { relay, type BridgeRequest } from './relay'

const project = { server_addr: 'https://project.test/p1', projectappid: '1', projectname: '', appsecret: 'k' }
const requests: string[] = []

vi.mock('@/utils/settings', () => ({ DOMAIN_AUTH_SERVER_ADDR: '/platform', pmappsecret: 'p' }))

beforeEach(() => {
  requests.length = 0
  vi.stubGlobal('fetch', async (url: string, { method }: RequestInit) => {
    requests.push(`${method} ${url.replace(/\?.*/s, '')}`)
    return new Response('{"result":true,"data":""}')
  })
  provideIdentity(
    () => ({ signIn: { project }, version: '', session: new AbortController().signal }),
    async () => {},
  )
})
afterEach(() => vi.unstubAllGlobals())

const ask = (asked: object) => relay({ id: 1, platform: 'brellinServer', url: '/adminapi/list', ...asked })

test.each<[string, Partial<BridgeRequest> & object]>([
  ['GET https://project.test/p1/adminapi/list', {}],
  ['GET https://project.test/p1/adminapi/list', { data: null, detail: '{}' }],
  ['POST https://project.test/p1/adminapi/list', { data: '{"a":1}', detail: '{"method":"POST"}' }],
  [
    'POST /platform/auth/devices/reboot',
    { platform: '/platform', url: '/auth/devices/reboot', detail: '{"method":"POST","isPM":true}' },
  ],
])('sends %s', async (request, asked) => {
  expect(await ask(asked)).toEqual({ action: asked.url ?? '/adminapi/list', payload: { id: 1, res: 'true' } })
  expect(requests).toEqual([request])
})

test.each([
  { platform: 'https://foreign.test' },
  { platform: 'https://project.test/p1' },
  { platform: '' },
  { url: '//foreign.test/x' },
  { url: '.foreign.test/x' },
  { url: '@foreign.test/x' },
  { url: '/../p2/x' },
  { url: '/%2e%2e/p2/x' },
  { url: '/..\\p2' },
  { url: '/x?a=1#' },
  { url: undefined },
  { detail: '{"method":"DELETE"}' },
])('sends nothing for %o, and says so', async asked => {
  expect((await ask(asked))?.payload.res).toBe('"请求地址错误"')
  expect(requests).toEqual([])
})

test('a change that is asked for again meanwhile is made once', async () => {
  const change = { data: '{"a":1}', detail: '{"method":"POST"}' }
  const answers = await Promise.all([
    ask({ ...change, id: 1 }),
    ask({ ...change, id: 2 }),
    ask({ ...change, data: '{}' }),
  ])
  expect(answers.map(answer => answer?.payload.id)).toEqual([1, 2, 1])
  expect(requests).toHaveLength(2)
})

test('drops what is no JSON', async () => {
  expect(await ask({ data: '{a:1}' })).toBeUndefined()
  expect(await ask({ detail: 'GET' })).toBeUndefined()
  expect(requests).toEqual([])
})
