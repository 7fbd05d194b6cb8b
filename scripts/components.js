import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename } from 'node:path'

const source = new URL('../src/', import.meta.url).pathname

/** @param {string} file */
const read = file => readFileSync(source + file, 'utf8')

const findFiles = () =>
  readdirSync(source, { recursive: true, encoding: 'utf8' })
    .filter(file => file.endsWith('.vue'))
    .sort()

/** Writes a name as components are written in scripts: `van-cell` as `VanCell`. @param {string} name */
const toPascalCase = name => name.replace(/(?:^|-)(\w)/g, (_, letter) => letter.toUpperCase())

/**
 * Finds the components that templates use without an import, by name: those of `ui/` and the rooms, except pages and
 * the components beside them.
 */
export const findComponents = () =>
  new Map(
    findFiles()
      .filter(file => /^(ui|features)\//.test(file) && !file.includes('/pages/'))
      .map(file => [toPascalCase(basename(file, '.vue')), file]),
  )

/** @param {string} text @param {string} name */
const exportsType = (text, name) => new RegExp(`^export (interface|type) ${name}\\b`, 'm').test(text)

/**
 * Finds all pages, with the query names that their props declare, and whether they export the types `Given` and
 * `Result`. Other components beside them begin with a capital.
 */
export function findPages() {
  const pages = findFiles().flatMap(file => {
    const [, route] = /^features\/\w+\/(pages\/.*)\.vue$/.exec(file) ?? []
    // `Padd` is a page: its route is the server's.
    if (!route || /\/(?!Padd$)[A-Z]\w*$/.test(route)) return []
    const text = read(file)
    const [, declared = ''] = /defineProps<\{(.*?)\}>\(\)/s.exec(text) ?? []
    const names = declared.replace(/\/\*.*?\*\//gs, '').match(/\b\w+\??(?=:)/g) ?? []
    return [{ route, file, names, hasGiven: exportsType(text, 'Given'), hasResult: exportsType(text, 'Result') }]
  })
  const routes = pages.map(({ route }) => route)
  const rows = read('navigation/pages.ts').match(/(?<=^ {2}')pages\/.*(?=': \{)/gm) ?? []
  const pagesWithoutRow = routes.filter(route => !rows.includes(route))
  const rowsWithoutPage = rows.filter(route => !routes.includes(route))
  if (pagesWithoutRow.length)
    throw new Error(`Pages without a row in src/navigation/pages.ts: ${pagesWithoutRow.join(', ')}`)
  if (rowsWithoutPage.length)
    throw new Error(`Rows of src/navigation/pages.ts without a page file: ${rowsWithoutPage.join(', ')}`)
  return pages
}

/** @param {{ route: string; file: string }} page @param {string} name */
const typeIn = ({ route, file }, name) => `'${route}': import('./${file}').${name}`

/** Writes the types of components, and of the queries of pages, so that a misspelt name is an error. */
export function writeTypes() {
  const pages = findPages()
  const tags = findFiles().flatMap(file => read(file).match(/<van-[a-z-]+/g) ?? [])
  const vant = [...new Set(tags)].sort().map(tag => toPascalCase(tag.slice('<van-'.length)))
  const components = [
    ...[...findComponents()].map(([name, file]) => `${name}: typeof import('./${file}')['default']`),
    ...vant.map(name => `Van${name}: typeof import('vant/es')['${name}']`),
  ]
  const queries = pages
    .filter(({ names }) => names.length)
    .map(({ route, names }) => `'${route}': { ${names.map(name => `${name}: QueryValue`).join('; ')} }`)
  const given = pages.filter(page => page.hasGiven).map(page => typeIn(page, 'Given'))
  const results = pages.filter(page => page.hasResult).map(page => typeIn(page, 'Result'))

  const text = `import type { QueryValue } from './navigation/history'

declare module 'vue' {
  interface GlobalComponents {
    ${components.join('\n    ')}
  }
}

declare module './navigation/history' {
  interface PageQueries {
    ${queries.join('\n    ')}
  }
  interface PageGiven {
    ${given.join('\n    ')}
  }
  interface PageResults {
    ${results.join('\n    ')}
  }
}
`
  const target = `${source}components.d.ts`
  if (!existsSync(target) || readFileSync(target, 'utf8') !== text) writeFileSync(target, text)
}
