import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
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
  // Web pages of their own
  static: ['utils'],
}

const files = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter(name => /\.(ts|vue)$/.test(name))
    .map(name => join(folder, name))

const imports = (file: string) =>
  [
    ...readFileSync(file, 'utf8').matchAll(/^import (?<type>type )?[^'"]*?['"](?<from>[.@]\/?[^'"]*)['"]/gm),
  ].map(({ groups }) => ({ type: !!groups!.type, from: groups!.from }))

test('each room calls only the rooms below it', () => {
  const wrong: string[] = []
  for (const file of files('src')) {
    const room = file.split('/')[1]
    // What stands outside the rooms puts the app together.
    if (!arrows[room]) continue
    for (const { from } of imports(file)) {
      if (!/^(@\/|\.)/.test(from)) continue
      const target = from.startsWith('@/') ? 'src/' + from.slice(2) : relative('.', join(dirname(file), from))
      const [top, other] = target.split('/')
      if (top === 'src' && other !== room && !arrows[room].includes(other))
        wrong.push(`${file} imports ${from}`)
    }
  }
  for (const file of files('sandbox'))
    for (const { type, from } of imports(file))
      if (from.includes('/src/') && !type && !from.endsWith('/api/paths'))
        wrong.push(`${file} imports ${from}`)
  expect(wrong).toEqual([])
})
