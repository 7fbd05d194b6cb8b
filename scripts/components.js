import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename } from 'node:path'

const source = new URL('../src/', import.meta.url).pathname
const files = readdirSync(source, { recursive: true, encoding: 'utf8' })
  .filter(file => file.endsWith('.vue'))
  .sort()

/** @param {string} name */
const pascal = name => name.replace(/(?:^|-)(\w)/g, (_, letter) => letter.toUpperCase())

/** The components that templates use without an import, by name: all but pages and what lies beside them. */
export const components = new Map(
  files
    .filter(file => /^(ui|features)\//.test(file) && !file.includes('/pages/'))
    .map(file => [pascal(basename(file, '.vue')), file]),
)

/** Tells the type check what templates may use, so that a misspelt component or property is an error. */
export function writeComponentTypes() {
  const tags = files.flatMap(file => readFileSync(source + file, 'utf8').match(/<van-[a-z-]+/g) ?? [])
  const vant = [...new Set(tags)].sort().map(tag => pascal(tag.slice('<van-'.length)))
  const lines = [
    ...[...components].map(([name, file]) => `${name}: typeof import('./${file}')['default']`),
    ...vant.map(name => `Van${name}: typeof import('vant/es')['${name}']`),
  ]
  const text = `export {}\n\ndeclare module 'vue' {\n  interface GlobalComponents {\n    ${lines.join('\n    ')}\n  }\n}\n`
  const target = `${source}components.d.ts`
  if (!existsSync(target) || readFileSync(target, 'utf8') !== text) writeFileSync(target, text)
}
