import { expect, test, vi } from 'vitest'
import { readAddress, type Route } from './platform/address'
import { routes } from './routes'
import { gridFunctions } from './utils/functions'

// `routes.ts` imports these pages, and they need a browser.
vi.mock('./views/Home/Home.vue', () => ({ default: {} }))
vi.mock('./views/Login/Login.vue', () => ({ default: {} }))

/** The permissions with which a page can be opened. 0: everybody can open it. */
function openers(address: string) {
  const [path, query] = readAddress(address)
  const { needs }: Route = routes[path.slice(1) as keyof typeof routes]
  const needed = typeof needs === 'function' ? needs(query) : needs
  return typeof needed === 'object' && 'oneOf' in needed ? needed.oneOf : [needed ?? 0]
}

test('the page of a function needs the same permission as its tile', () => {
  const others = gridFunctions.filter(
    ({ permissions, route }) => permissions >= 0 && !openers(route).includes(permissions),
  )
  // These orders are also linked from the home page, for all operators.
  expect(others.map(({ title }) => title)).toEqual(['故障订单'])
})
