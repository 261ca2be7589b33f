// The table of pages, and the addresses that lead to them.
import type { Component, PublicProps } from 'vue'
import type { Needs } from '@/utils/permissions'
import { toRecord } from '@/utils/values'

export interface Route<C extends Component = Component> {
  /** Loads the page. */
  page: () => Promise<{ default: C }>
  /** Set while the page itself is still to come: an empty page stands in, with this title. */
  soon?: string
  /** One of the four pages of the tab bar. */
  tab?: boolean
  /** Light status-bar text, for pages that are dark at the top. */
  light?: boolean
  /** The edge swipe does not close the page. */
  noSwipe?: boolean
  /**
   * Detail pages open one another in long chains. After one system back, a second one on a `jump` page returns to the
   * page that heads the chain. A `step` page always goes one page back; a `restart` page does too, and so does the next.
   */
  chain?: 'jump' | 'step' | 'restart'
  /** The permission that opening it needs; of some pages it depends on what they are to show. */
  needs?: Needs | ((query: Texts) => Needs | undefined)
  /** Shows a record that no server tells by its id: without it, opened by its address alone, the page goes back. */
  handed?: boolean
  /** These fields count only where the app itself wrote them: no link from outside can start what they lead to. */
  inner?: string[]
  /** Older addresses, and those of other web pages, say the same in another way. */
  reads?: (query: Texts) => Texts
}

export type Texts = Record<string, string | undefined>

/** What a page is opened with: texts and numbers stand in its address, records travel in memory. */
export type Query = Record<string, string | number | object | null | undefined>

/** The pages by their paths. `routes.ts` lists them; from there, too, comes what each can be opened with. */
// eslint-disable-next-line typescript/no-empty-object-type
export interface PageTable {}
type Routes = PageTable extends { routes: infer R } ? R : Record<string, Route>

export type Path = `/${keyof Routes & string}`

type PropsOf<C> = C extends abstract new (...args: never[]) => { $props: infer P }
  ? Omit<P, keyof PublicProps>
  : unknown
type Entry<V> = V extends string | undefined ? V | number | null : V

/** What a page asks for by name. Of one that is still to come nobody knows. */
export type QueryOf<P extends Path> = P extends `/${infer K extends keyof Routes & string}`
  ? Routes[K] extends Route<infer C>
    ? { [Field in keyof PropsOf<C>]: Entry<PropsOf<C>[Field]> }
    : never
  : never

export function toAddress(path: string, query: Query = {}) {
  const fields = Object.entries(query).filter(
    ([, value]) => typeof value === 'string' || typeof value === 'number',
  )
  const text = new URLSearchParams(fields.map(([name, value]) => [name, String(value)])).toString()
  return path + (text && '?' + text)
}

export function readAddress(address: string): [path: string, query: Texts] {
  const [path, query] = address.split(/\?(.*)/s)
  return [path, Object.fromEntries(new URLSearchParams(query))]
}

/** The record that a JSON text holds. Whatever else stands there is an empty one. */
export function readRecord(text = ''): Query {
  try {
    return toRecord(JSON.parse(text))
  } catch {
    return {}
  }
}

/** The same with its values as texts, as an address has them. */
export const readJson = (text?: string): Texts =>
  Object.fromEntries(
    Object.entries(readRecord(text))
      .filter(([, value]) => ['string', 'number'].includes(typeof value))
      .map(([name, value]) => [name, String(value)]),
  )
