/*
 * Reads the project's sources, documents and build output as plain text and checks them against
 * patterns, without running the app. The first test turns imports, and shared components used in
 * templates, into paths and compares their folders with the table of allowed rooms. The others
 * look for raw HTML, leftover settings and the page policy, and compare the guide and the tiles
 * with the code. Two tests read `dist`, so the app has to be built before they run.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { basename, dirname, join, relative } from 'node:path'
import { expect, test } from 'vitest'

/** Which rooms a room may call, besides itself. */
const arrows: Record<string, string[]> = {
  utils: [],
  platform: ['utils'],
  api: ['platform', 'utils'],
  store: ['api', 'platform', 'utils'],
  components: ['store', 'api', 'platform', 'utils'],
  views: ['components', 'store', 'api', 'platform', 'utils'],
  pages: ['components', 'store', 'api', 'platform', 'utils'],
  examples: ['components', 'store', 'api', 'platform', 'utils'],
  // Web pages of their own
  static: ['components', 'store', 'api', 'platform', 'utils'],
  hybrid: ['components', 'platform', 'utils'],
}

const files = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter(name => /\.(ts|vue)$/.test(name))
    .map(name => join(folder, name))

const shared = files('src/components').map(file => basename(file, '.vue'))

/** What a file imports, and the shared components that its template finds by their names. */
function imports(file: string) {
  const text = readFileSync(file, 'utf8')
  // The part before the quote may span lines, so import lists broken over several lines match too.
  // Specifiers that start with neither a dot nor an @ are skipped, such as 'vitest'. A scoped
  // package does match and is dropped later by the room test.
  const written = text.matchAll(/^import (?<type>type )?[^'"]*?['"](?<from>[.@]\/?[^'"]*)['"]/gm)
  const [, template = ''] = text.split(/^<template>/m)
  // Upper-cases the first letter and each letter after a hyphen, so `user-card` becomes `UserCard`
  // and both spellings are found among the shared components.
  const tags = [...template.matchAll(/<([\w-]+)/g)].map(([, tag]) =>
    tag.replace(/(^|-)./g, start => start.slice(-1).toUpperCase()),
  )
  return [
    ...[...written].map(({ groups }) => ({ type: !!groups!.type, from: groups!.from })),
    ...tags.filter(tag => shared.includes(tag)).map(tag => ({ type: false, from: '@/components/' + tag })),
  ]
}

test('each room calls only the rooms below it', () => {
  const wrong: string[] = []
  for (const file of files('src')) {
    // 'src/api/paths.ts' gives 'api'. A file directly in src gives its own file name, which the
    // table doesn't know.
    const room = file.split('/')[1]
    // What stands outside the rooms puts the app together.
    if (!arrows[room]) continue
    for (const { from } of imports(file)) {
      if (!/^(@\/|\.)/.test(from)) continue
      // Both notations end up as a path from the project folder: in src/store, '../api/paths' and
      // '@/api/paths' both become 'src/api/paths'.
      const target = from.startsWith('@/') ? 'src/' + from.slice(2) : relative('.', join(dirname(file), from))
      const [top, other] = target.split('/')
      if (top === 'src' && other !== room && !arrows[room].includes(other))
        wrong.push(`${file} imports ${from}`)
    }
  }
  // The sandbox may take types from the app, and anything from its api/paths, but no other code.
  for (const file of files('sandbox'))
    for (const { type, from } of imports(file))
      if (from.includes('/src/') && !type && !from.endsWith('/api/paths'))
        wrong.push(`${file} imports ${from}`)
  expect(wrong).toEqual([])
})

test('HTML from servers is shown by CleanHtml alone, which lets no tag through that it doesn’t know', () => {
  expect(
    files('src').filter(file => /v-html|HTML\s*=|insertAdjacentHTML/.test(readFileSync(file, 'utf8'))),
  ).toEqual([])
})

/** The texts of the built files with this ending. */
const built = (ending: string) =>
  readdirSync('dist', { recursive: true, encoding: 'utf8' })
    .filter(name => name.endsWith(ending))
    .map(name => readFileSync(join('dist', name), 'utf8'))

test('the build holds no settings but those that it reads', () => {
  // A setting that is read leaves its value alone; with its name, it came along with all of them.
  expect(
    built('.js')
      .join()
      .match(/VITE_(?!PATH_)\w+/g),
  ).toBeNull()
})

test('every built page begins with its policy, so that only the phone shell’s bridge comes before it', () => {
  const pages = built('.html')
  // Without a fixed number, an empty folder would pass the loop below.
  expect(pages).toHaveLength(3)
  for (const page of pages) expect(page).toMatch(/<head>\s*<meta http-equiv="Content-Security-Policy"/)
})

test('CONTRIBUTING.md shows the examples as they run', () => {
  const shown = readFileSync('CONTRIBUTING.md', 'utf8')
  for (const file of files('src/examples')) expect(shown).toContain(readFileSync(file, 'utf8'))
})

test('every tile leads to a page', () => {
  const pages = readFileSync('src/routes.ts', 'utf8')
  const tiles =
    readFileSync('src/utils/functions.ts', 'utf8').match(/(?<=['"]\/)(pages|views)\/[\w/]+/g) ?? []
  // An empty list of tiles would pass the next check, so this makes sure that the pattern still
  // finds them.
  expect(tiles.length).toBeGreaterThan(50)
  expect(tiles.filter(path => !pages.includes(`'${path}':`))).toEqual([])
})
