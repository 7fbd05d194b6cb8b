import { readdirSync, readFileSync } from 'node:fs'
import { Linter } from 'eslint'
import { expect, test } from 'vitest'
import { phoneBuild } from './build.ts'
import { newStyles } from './phone/oldest.ts'

/** Optional styles: without them, pages work, but look or scroll a little worse. */
const optional = [
  'field-sizing',
  'overscroll-behavior',
  'overscroll-behavior-x',
  'resize',
  'scrollbar-width',
  'text-wrap',
]

/** Used by libraries that have their own fallbacks. */
const fromLibraries = ['font-variant-alternates', 'font-variant-position', 'fullscreen', 'user-select']

const find = (ending: string) => readdirSync(`${phoneBuild}/assets`).filter(name => name.endsWith(ending))
const read = (name: string) => readFileSync(`${phoneBuild}/assets/${name}`, 'utf8')

test('the styles work on the oldest phones', () => {
  const found = find('.css').flatMap(name => [...newStyles(read(name))])
  expect(found.filter(name => ![...optional, ...fromLibraries].includes(name))).toEqual([])
})

/** The latest syntax that the oldest phones fully support. */
const languageOptions = { ecmaVersion: 2022, sourceType: 'module' } as const

test('the oldest phones can read every script', () => {
  const isUnreadable = (name: string) => new Linter().verify(read(name), { languageOptions }).some(({ fatal }) => fatal)
  expect(find('.js').filter(isUnreadable)).toEqual([])
})
