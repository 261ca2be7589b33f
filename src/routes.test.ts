import { expect, test, vi } from 'vitest'
import { readAddress, type Route } from './platform/address'
import { routes } from './routes'
import { gridFunctions } from './utils/functions'

// They come with the table, and touch the browser.
vi.mock('./views/Home/Home.vue', () => ({ default: {} }))
vi.mock('./views/Login/Login.vue', () => ({ default: {} }))

/** The permissions that open a page; 0: nobody is asked. */
function openers(address: string) {
  const [path, query] = readAddress(address)
  const { needs }: Route = routes[path.slice(1) as keyof typeof routes]
  const needed = typeof needs === 'function' ? needs(query) : needs
  return typeof needed === 'object' && 'oneOf' in needed ? needed.oneOf : [needed ?? 0]
}

test('the page of a function asks for the permission that offers it', () => {
  const others = gridFunctions.filter(
    ({ permissions, route }) => permissions >= 0 && !openers(route).includes(permissions),
  )
  // The home page leads everybody to these orders.
  expect(others.map(({ title }) => title)).toEqual(['故障订单'])
})
