/*
 * Uses MDN's browser compatibility data to find what the oldest supported phones lack, with their
 * versions read from `package.json`. `isMissing` judges one entry for one browser, and `isNew`
 * joins Android's WebView and Safari on iOS, so a lack in either is enough. The list of missing
 * APIs is computed on load and written into `makeOld`, a script for a page, while `newStyles`
 * looks up the names found in CSS text.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'

interface Support {
  version_added: string | boolean | null
  flags?: unknown
  prefix?: string
  alternative_name?: string
}
interface Entry {
  __compat?: { support: Record<string, Support | Support[]> }
}

const { oldest } = JSON.parse(readFileSync('package.json', 'utf8')) as { oldest: { webView: string; ios: string } }
const data = createRequire(import.meta.url).resolve('@mdn/browser-compat-data')
const { api, css, javascript } = JSON.parse(readFileSync(data, 'utf8')) as {
  api: Record<string, Record<string, Entry>>
  css: Record<'properties' | 'selectors' | 'types', Record<string, Entry>>
  javascript: { builtins: Record<string, Record<string, Entry>> }
}

/**
 * An entry without data for the browser counts as supported. Support that is off, flagged,
 * prefixed or under another name becomes `Infinity`, and the earliest of several statements
 * decides: for version 60, `≤37` gives 37 and is present, while `false` gives `Infinity` and is
 * missing.
 */
function isMissing(entry: Entry, browser: string, version: string) {
  const support = [entry.__compat?.support[browser] ?? []].flat()
  if (!support.length) return false
  const since = support.map(({ version_added, flags, prefix, alternative_name }) =>
    typeof version_added !== 'string' || flags || prefix || alternative_name
      ? Infinity
      : Number.parseFloat(version_added.replace('≤', '')),
  )
  return Math.min(...since) > Number(version)
}
const isNew = (entry: Entry) =>
  isMissing(entry, 'webview_android', oldest.webView) || isMissing(entry, 'safari_ios', oldest.ios)

/** The APIs that the oldest supported phones lack: whole objects, and members as `Object.member`. */
const missing = [api, javascript.builtins].flatMap(objects =>
  Object.entries(objects).flatMap(([name, members]) => {
    // If the object itself is missing, its name is enough and its members aren't listed.
    if (isNew(members as Entry)) return [name]
    const own = Object.entries(members).filter(([member]) => member !== '__compat' && !member.endsWith('_event'))
    return own.filter(([, entry]) => isNew(entry)).map(([member]) => `${name}.${member}`)
  }),
)

/** A script that removes all `missing` APIs from a page. Not all static methods are marked with `_static`. */
export const makeOld = `for (const name of ${JSON.stringify(missing)}) {
  const [object, member] = name.split('.')
  if (!member) delete globalThis[object]
  else if (object === 'Window') delete globalThis[member]
  else if (member.endsWith('_static')) delete globalThis[object]?.[member.slice(0, -7)]
  else for (const place of [globalThis[object], globalThis[object]?.prototype]) if (place) delete place[member]
}`

/** Lists entries at any depth, since the data of CSS functions is nested. */
const functions = (entries: object): [string, Entry][] =>
  Object.entries(entries).flatMap(([name, entry]: [string, Entry]) =>
    name === '__compat' ? [] : [[name, entry], ...functions(entry)],
  )

/** Returns the styles that the oldest phones lack. */
export function newStyles(styles: string) {
  // Names unknown to the data are dropped. In `a:hover{color:red}`, `color` is looked up as a
  // property and `hover` as a selector, but not `red`, because no `{` follows it before the rule
  // ends.
  const named = (pattern: RegExp, known: Record<string, Entry>) =>
    [...styles.matchAll(pattern)].map(([, name]) => name!).filter(name => known[name] && isNew(known[name]))
  return new Set([
    ...named(/[{;]\s*([a-z][a-z-]*):/g, css.properties),
    ...named(/:([a-z][a-z-]*)(?=[^;{}]*\{)/g, css.selectors),
    ...named(/([a-z-]+)\(/g, Object.fromEntries(functions(css.types))),
  ])
}
