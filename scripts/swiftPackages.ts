import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const PROJECT = 'ios/App/CapApp-SPM'

/** Matches the test targets of a package, with their folders. */
const testTargets = /,\s*\.testTarget\([^[]*\[[^\]]*\],\s*path: "([^"]+)"\)/g

/**
 * Removes missing test folders from the plugins' packages. Some plugins name one that they don't ship, and then Xcode
 * can't resolve any package.
 */
export function fixSwiftPackages() {
  const project = readFileSync(join(PROJECT, 'Package.swift'), 'utf8')
  for (const [, folder] of project.matchAll(/path: "([^"]*node_modules[^"]*)"/g)) {
    const plugin = join(PROJECT, folder!)
    const file = join(plugin, 'Package.swift')
    const before = readFileSync(file, 'utf8')
    const fixed = before.replace(testTargets, (target, path: string) => (existsSync(join(plugin, path)) ? target : ''))
    if (fixed !== before) writeFileSync(file, fixed)
    for (const [, path] of fixed.matchAll(/path: "([^"]+)"/g))
      if (!existsSync(join(plugin, path!))) throw new Error(`${file} names ${path}, which does not exist`)
  }
}
