// Rules for the source code and the build that the linter can't check.
import { readdirSync, readFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path/posix'
import { expect, test } from 'vitest'

/** The folders from which each folder may import, besides itself. */
const allowedImports: Record<string, string[]> = {
  utils: [],
  platform: ['utils'],
  api: ['platform', 'utils'],
  store: ['api', 'platform', 'utils'],
  components: ['store', 'api', 'platform', 'utils'],
  views: ['components', 'store', 'api', 'platform', 'utils'],
  pages: ['components', 'store', 'api', 'platform', 'utils'],
  examples: ['components', 'store', 'api', 'platform', 'utils'],
  // Separate web pages
  static: ['components', 'store', 'api', 'platform', 'utils'],
  hybrid: ['components', 'platform', 'utils'],
}

/** The paths of a folder's source files, with "/" on Windows, too. */
const files = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter(name => /\.(ts|vue)$/.test(name))
    .map(name => join(folder, name.replaceAll('\\', '/')))

const sharedComponents = files('src/components').map(file => basename(file, '.vue'))

/** Returns what a file imports, including the shared components that its template uses by name. */
function imports(file: string) {
  const text = readFileSync(file, 'utf8')
  const importStatements = text.matchAll(/^import (?<type>type )?[^'"]*?['"](?<from>[.@]\/?[^'"]*)['"]/gm)
  const [, template = ''] = text.split(/^<template>/m)
  const tags = [...template.matchAll(/<([\w-]+)/g)].map(([, tag]) =>
    tag.replace(/(^|-)./g, start => start.slice(-1).toUpperCase()),
  )
  return [
    ...[...importStatements].map(({ groups }) => ({ type: !!groups!.type, from: groups!.from })),
    ...tags
      .filter(tag => sharedComponents.includes(tag))
      .map(tag => ({ type: false, from: '@/components/' + tag })),
  ]
}

test('each folder only imports from the folders below it', () => {
  const violations: string[] = []
  for (const file of files('src')) {
    const folder = file.split('/')[1]
    // Files outside of these folders put the app together. They may import everything.
    if (!allowedImports[folder]) continue
    for (const { from } of imports(file)) {
      if (!/^(@\/|\.)/.test(from)) continue
      const target = from.startsWith('@/') ? 'src/' + from.slice(2) : join(dirname(file), from)
      const [top, other] = target.split('/')
      if (top === 'src' && other !== folder && !allowedImports[folder].includes(other))
        violations.push(`${file} imports ${from}`)
    }
  }
  for (const file of files('sandbox'))
    for (const { type, from } of imports(file))
      if (from.includes('/src/') && !type && !from.endsWith('/api/paths'))
        violations.push(`${file} imports ${from}`)
  expect(violations).toEqual([])
})

test('no file inserts HTML directly, so HTML from servers can only be shown by `CleanHtml`', () => {
  expect(
    files('src').filter(file => /v-html|HTML\s*=|insertAdjacentHTML/.test(readFileSync(file, 'utf8'))),
  ).toEqual([])
})

/** The contents of all built files with this ending. */
const builtFiles = (ending: string) =>
  readdirSync('dist-sandbox', { recursive: true, encoding: 'utf8' })
    .filter(name => name.endsWith(ending))
    .map(name => readFileSync(join('dist-sandbox', name), 'utf8'))

test('the build only contains the settings that it uses', () => {
  // A setting that is used is replaced by its value. If its name is there, the build contains the whole list of
  // settings.
  expect(
    builtFiles('.js')
      .join()
      .match(/VITE_(?!PATH_)\w+/g),
  ).toBeNull()
})

test("every built page starts with its Content Security Policy, so only the phone shell's script precedes it", () => {
  const pages = builtFiles('.html')
  expect(pages).toHaveLength(3)
  for (const page of pages) expect(page).toMatch(/<head>\s*<meta http-equiv="Content-Security-Policy"/)
})

test('CONTRIBUTING.md contains the current code of the examples', () => {
  const guide = readFileSync('CONTRIBUTING.md', 'utf8')
  for (const file of files('src/examples')) expect(guide).toContain(readFileSync(file, 'utf8'))
})

test('every function tile leads to an existing page', () => {
  const pages = readFileSync('src/routes.ts', 'utf8')
  const tiles =
    readFileSync('src/utils/functions.ts', 'utf8').match(/(?<=['"]\/)(pages|views)\/[\w/]+/g) ?? []
  expect(tiles.length).toBeGreaterThan(50)
  expect(tiles.filter(path => !pages.includes(`'${path}':`))).toEqual([])
})
