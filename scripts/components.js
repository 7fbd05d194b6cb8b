import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename } from 'node:path'

const source = new URL('../src/', import.meta.url).pathname

/** @param {string} file */
const read = file => readFileSync(source + file, 'utf8')

const findFiles = () =>
  readdirSync(source, { recursive: true, encoding: 'utf8' })
    .filter(file => file.endsWith('.vue'))
    .sort()

/** @param {string} name */
const pascal = name => name.replace(/(?:^|-)(\w)/g, (_, letter) => letter.toUpperCase())

/** The components that templates use without an import, by name: all but pages and what lies beside them. */
export const findComponents = () =>
  new Map(
    findFiles()
      .filter(file => /^(ui|features)\//.test(file) && !file.includes('/pages/'))
      .map(file => [pascal(basename(file, '.vue')), file]),
  )

/** @param {string} text @param {string} name */
const exportsType = (text, name) => new RegExp(`^export (interface|type) ${name}\\b`, 'm').test(text)

/**
 * The pages that are built, with what they are opened with, as their own properties say, and whether they export what
 * they are handed (`Given`) and what they hand back (`Result`). What lies beside them begins with a capital.
 */
export function findPages() {
  const pages = findFiles().flatMap(file => {
    const [, route] = /^features\/\w+\/(pages\/.*)\.vue$/.exec(file) ?? []
    if (!route || /\/(?!Padd$)[A-Z]\w*$/.test(route)) return []
    const text = read(file)
    const [, declared = ''] = /defineProps<\{(.*?)\}>\(\)/s.exec(text) ?? []
    const names = declared.replace(/\/\*.*?\*\//gs, '').match(/\b\w+\??(?=:)/g) ?? []
    return [{ route, file, names, isGiven: exportsType(text, 'Given'), handsBack: exportsType(text, 'Result') }]
  })
  const routes = pages.map(({ route }) => route)
  const rows = read('navigation/pages.ts').match(/(?<=^ {2}')pages\/.*(?=': \{)/gm) ?? []
  const lacksRow = routes.filter(route => !rows.includes(route))
  const lacksPage = rows.filter(route => !routes.includes(route))
  if (lacksRow.length) throw new Error(`Give these pages their row in src/navigation/pages.ts: ${lacksRow.join(', ')}`)
  if (lacksPage.length) throw new Error(`No file draws these rows of src/navigation/pages.ts: ${lacksPage.join(', ')}`)
  return pages
}

/** @param {{ route: string; file: string }} page @param {string} name */
const typeIn = ({ route, file }, name) => `'${route}': import('./${file}').${name}`

/** Tells the type check what templates may use and what pages are opened with, so that a misspelt name is an error. */
export function writeTypes() {
  const pages = findPages()
  const tags = findFiles().flatMap(file => read(file).match(/<van-[a-z-]+/g) ?? [])
  const vant = [...new Set(tags)].sort().map(tag => pascal(tag.slice('<van-'.length)))
  const components = [
    ...[...findComponents()].map(([name, file]) => `${name}: typeof import('./${file}')['default']`),
    ...vant.map(name => `Van${name}: typeof import('vant/es')['${name}']`),
  ]
  const queries = pages
    .filter(({ names }) => names.length)
    .map(({ route, names }) => `'${route}': { ${names.map(name => `${name}: QueryValue`).join('; ')} }`)
  const gifts = pages.filter(page => page.isGiven).map(page => typeIn(page, 'Given'))
  const results = pages.filter(page => page.handsBack).map(page => typeIn(page, 'Result'))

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
  interface PageGifts {
    ${gifts.join('\n    ')}
  }
  interface PageResults {
    ${results.join('\n    ')}
  }
}
`
  const target = `${source}components.d.ts`
  if (!existsSync(target) || readFileSync(target, 'utf8') !== text) writeFileSync(target, text)
}
