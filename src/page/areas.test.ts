import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize } from 'node:path'
import { expect, test } from 'vitest'

/** The folders of this one are the areas. */
const pages = import.meta.dirname

/** Without what is loaded on demand, as a tab's screen is. */
function* importsOf(file: string) {
  for (const [, path] of readFileSync(file, 'utf8').matchAll(/from '(\.[^']+)'/g))
    yield normalize(join(dirname(file), path!))
}

test('no area is built of another one’s pieces: what two of them use lies in a shared layer', () => {
  const areaOf = (path: string) =>
    path.startsWith(`${pages}/`) ? path.slice(pages.length + 1).split('/')[0] : ''
  const areas = readdirSync(pages, { withFileTypes: true }).filter(entry => entry.isDirectory())
  const taken = areas.flatMap(({ name }) =>
    readdirSync(join(pages, name), { recursive: true, encoding: 'utf8' })
      .filter(file => /\.tsx?$/.test(file) && !file.includes('.test.'))
      .flatMap(file =>
        [...importsOf(join(pages, name, file))].map(path => ({ from: `${name}/${file}`, path })),
      )
      .filter(({ path }) => areaOf(path) && areaOf(path) !== name),
  )
  expect(taken).toEqual([])
})
