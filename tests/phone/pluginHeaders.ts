/*
 * Builds the list of Android plugins and their methods by searching Java and Kotlin source with
 * regular expressions. `pluginHeaders` gathers the folder of Capacitor's own plugins and those of
 * the dependencies that `isPlugin` accepts; `pluginsIn` then finds the annotated classes and
 * `methodsIn` their methods. The inherited methods are read once, on load, and added to each
 * plugin.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'

const require = createRequire(import.meta.url)
const folderOf = (name: string) => dirname(require.resolve(`${name}/package.json`))
export const shell = join(folderOf('@capacitor/android'), 'capacitor/src/main')

interface Method {
  name: string
  rtype?: string
}

/** The methods that every plugin inherits. */
const common = methodsIn(readFileSync(join(shell, 'java/com/getcapacitor/Plugin.java'), 'utf8'))

/** Lists the plugins of an Android phone with their methods, as found in their source code. */
export function pluginHeaders() {
  const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8')) as { dependencies: object }
  const folders = Object.keys(dependencies)
    .filter(name => isPlugin(name))
    .map(name => join(folderOf(name), 'android/src/main'))
  return [join(shell, 'java/com/getcapacitor/plugin'), ...folders].flatMap(pluginsIn)
}

function isPlugin(name: string) {
  try {
    const { capacitor } = require(`${name}/package.json`) as { capacitor?: { android?: object } }
    return !!capacitor?.android
  } catch {
    // Some packages don't export their package.json; none of them is a plugin.
    return false
  }
}

function pluginsIn(folder: string) {
  return readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter(file => /\.(java|kt)$/.test(file))
    .flatMap(file => {
      const source = readFileSync(join(folder, file), 'utf8')
      const annotation = /^@CapacitorPlugin(?:\((.*?)\)\s*$)?/ms.exec(source)
      if (!annotation) return []
      // Without a `name` in the annotation, the source file names the plugin:
      // `com/x/BadgePlugin.kt` gives `BadgePlugin`.
      const name = /\bname\s*=\s*"(\w+)"/.exec(annotation[1] ?? '')?.[1] ?? file.replace(/^.*\/|\.\w+$/g, '')
      // Later entries replace earlier ones, so a plugin's own version of an inherited method wins
      // and each name is listed once.
      const methods = new Map([...common, ...methodsIn(source)].map(method => [method.name, method]))
      return [{ name, methods: [...methods.values()] }]
    })
}

function methodsIn(source: string): Method[] {
  const found = source.matchAll(
    /@PluginMethod\b(\([^)]*\))?(?:\s*@\w+(?:\([^)]*\))?)*[\w\s]*?(?:void|fun)\s+(\w+)\s*\(/g,
  )
  return [...found].map(([, settings = '', name]) => {
    // `RETURN_CALLBACK` gives 'callback' and no setting gives 'promise'; for `RETURN_NONE` the
    // `rtype` is left out.
    const returned = /RETURN_(\w+)/.exec(settings)?.[1]?.toLowerCase() ?? 'promise'
    return { name: name!, ...(returned !== 'none' && { rtype: returned }) }
  })
}
