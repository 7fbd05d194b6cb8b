import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const PROJECT = 'ios/App/CapApp-SPM'

/**
 * Finds test targets. Some plugins name a test folder that they don't ship, and then Xcode resolves no package at all.
 */
const tests = /,\s*\.testTarget\([^[]*\[[^\]]*\],\s*path: "([^"]+)"\)/g

/** Removes missing test folders from the plugins' packages. */
export function fixSwiftPackages() {
  const project = readFileSync(join(PROJECT, 'Package.swift'), 'utf8')
  for (const [, folder] of project.matchAll(/path: "([^"]*node_modules[^"]*)"/g)) {
    const plugin = join(PROJECT, folder!)
    const file = join(plugin, 'Package.swift')
    const before = readFileSync(file, 'utf8')
    const fixed = before.replace(tests, (target, path: string) => (existsSync(join(plugin, path)) ? target : ''))
    if (fixed !== before) writeFileSync(file, fixed)
    for (const [, path] of fixed.matchAll(/path: "([^"]+)"/g))
      if (!existsSync(join(plugin, path!))) throw new Error(`${file} names ${path}, which does not exist`)
  }
}
