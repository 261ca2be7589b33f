/*
 * Checks which dashboard requests `relay` sends on, and how it answers them. The mocked settings,
 * the signed-in project and a stubbed `fetch` stand in for the surroundings. `relayRequest` passes
 * a request through the real `relay` and returns the payload of its answer, while `requests`
 * collects what reached `fetch`. So a test can tell a refused request from one that was sent.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { provideIdentity } from '@/api/identity'
import { relay, type BridgeRequest } from './relay'

const project = { server_addr: 'https://project.test/p1', projectappid: '1', projectname: '', appsecret: 'k' }
const requests: string[] = []

vi.mock('@/utils/settings', () => ({ DOMAIN_AUTH_SERVER_ADDR: '/platform', PM_APP_SECRET: 'p', PATHS: {} }))

beforeEach(() => {
  requests.length = 0
  vi.stubGlobal('fetch', async (url: string, { method }: RequestInit) => {
    // The query is cut off, so the expected texts contain only method and path.
    requests.push(`${method} ${url.replace(/\?.*/s, '')}`)
    // Each call needs its own response, because a body can be read only once.
    return new Response('{"result":true,"data":""}')
  })
  provideIdentity(
    () => ({ signIn: { project }, version: '', session: new AbortController().signal }),
    async () => {},
  )
})
afterEach(() => vi.unstubAllGlobals())

/**
 * The given fields come last and replace the defaults, even with undefined.
 */
const relayRequest = async (request: object) => {
  const url = '/adminapi/device/get_by_id'
  return (await relay({ id: 1, platform: 'brellinServer', url, ...request }))?.answer.payload
}
const reboot = { platform: '/platform', url: '/auth/devices/reboot', detail: '{"method":"POST"}' }

test.each<[string, Partial<BridgeRequest>]>([
  ['GET https://project.test/p1/adminapi/device/get_by_id', { data: null, detail: null }],
  ['POST /platform/auth/devices/reboot', reboot],
])('sends the request %s', async (request, fields) => {
  // `toEqual` ignores `failed`, which is undefined after a success.
  expect(await relayRequest(fields)).toEqual({ id: 1, res: 'true' })
  expect(requests).toEqual([request])
})

test.each([
  { platform: 'https://foreign.test' },
  { platform: 'https://project.test/p1' },
  { platform: '' },
  { url: '//foreign.test/adminapi/device/get_by_id' },
  { url: '/../p2/adminapi/device/get_by_id' },
  { url: '/adminapi/device/get_by_id?id=1#' },
  // The app may call these endpoints, but the dashboard may not.
  { url: '/adminapi/device/list' },
  { platform: '/platform', url: '/auth/devices/set_qrcode', detail: '{"method":"POST"}' },
  { url: undefined },
  { detail: '{"method":"POST"}' },
])('rejects a request with %o without sending it', async fields => {
  expect(await relayRequest(fields)).toMatchObject({ res: '"请求地址错误"', failed: 'refused' })
  expect(requests).toEqual([])
})

// Requests 1 and 2 have the same endpoint and fields, so they share one response. Device 2 is
// independent. The last one names device 1 in `device_ids`, which gives the same key "1" with
// another endpoint, so it is refused.
test("a device can't be changed by two requests at the same time, and a repeated request is sent once", async () => {
  const change = { ...reboot, data: '{"device_id":1}' }
  const answers = await Promise.all([
    relayRequest({ ...change, id: 1 }),
    relayRequest({ ...change, id: 2 }),
    relayRequest({ ...change, data: '{"device_id":2}' }),
    relayRequest({ url: '/adminapi/device/maintain', data: '{"device_ids":"1"}' }),
  ])
  expect(answers.map(answer => answer?.res)).toEqual(['true', 'true', 'true', '"正在处理，请稍候"'])
  expect(requests).toHaveLength(2)
})

test('ignores requests with invalid JSON', async () => {
  expect(await relayRequest({ data: '{a:1}' })).toBeUndefined()
  expect(await relayRequest({ detail: 'GET' })).toBeUndefined()
  expect(requests).toEqual([])
})
