// The options of a route, and the conversion between addresses and queries.
import type { Component, PublicProps } from 'vue'
import type { Needs } from '@/utils/permissions'
import { toRecord } from '@/utils/values'

export interface Route<C extends Component = Component> {
  /** Imports the page. */
  page: () => Promise<{ default: C }>
  /** For pages that don't exist yet: the title of the empty page that is shown instead. */
  soon?: string
  /** One of the four pages in the tab bar. */
  tab?: boolean
  /** Light text in the status bar, for pages with a dark top. */
  light?: boolean
  /** Swiping from the edge doesn't close the page. */
  noSwipe?: boolean
  /**
   * Detail pages can open one another endlessly. This sets what a system back does there.
   * - `jump`: the first one closes one page, a second one in a row returns to the page where the chain began, or to one
   *   where the operator has typed something.
   * - `step`: always closes one page.
   * - `restart`: closes one page, and the next one counts as the first again.
   */
  chain?: 'jump' | 'step' | 'restart'
  /** The permission for opening the page. It can depend on the query. */
  needs?: Needs | ((query: Texts) => Needs | undefined)
  /**
   * The page shows a record that can't be loaded by id, so it must be passed when the page is opened. If it is missing,
   * e.g. after a reload, the page goes back.
   */
  needsRecord?: boolean
  /** Query fields that are only accepted from the app itself. A link from outside must not trigger what they do. */
  internalFields?: string[]
  /** Converts the queries of old links and other web pages to what the page expects. */
  convertQuery?: (query: Texts) => Texts
}

export type Texts = Record<string, string | undefined>

/** What a page is opened with. Texts and numbers are written into its address; objects are passed in memory. */
export type Query = Record<string, string | number | object | null | undefined>

/** All pages by path. `routes.ts` fills in this interface, which also gives the type of each page's query. */
// eslint-disable-next-line typescript/no-empty-object-type
export interface PageTable {}
type Routes = PageTable extends { routes: infer R } ? R : Record<string, Route>

export type Path = `/${keyof Routes & string}`

type PropsOf<C> = C extends abstract new (...args: never[]) => { $props: infer P }
  ? Omit<P, keyof PublicProps>
  : unknown
type Entry<V> = V extends string | undefined ? V | number | null : V

/** The query of a page: its props. Not known for pages that don't exist yet. */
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

/** Parses a JSON object. Returns an empty one for anything else. */
export function readRecord(text = ''): Query {
  try {
    return toRecord(JSON.parse(text))
  } catch {
    return {}
  }
}

/** The same for use as a query: numbers become texts, and anything but texts and numbers is left out. */
export const readJson = (text?: string): Texts =>
  Object.fromEntries(
    Object.entries(readRecord(text))
      .filter(([, value]) => ['string', 'number'].includes(typeof value))
      .map(([name, value]) => [name, String(value)]),
  )
