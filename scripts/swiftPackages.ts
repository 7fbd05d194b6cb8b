import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const PROJECT = 'ios/App/CapApp-SPM'

/**
 * Finds test targets. Some plugins name a test folder that they don't ship, and then Xcode resolves no package at all.
 */
const tests = /,\s*\.testTarget\([^[]*\[[^\]]*\],\s*path: "([^"]+)"\)/g

/** Removes missing test folders from the plugins' packages. */
export function mendSwiftPackages() {
  const project = readFileSync(join(PROJECT, 'Package.swift'), 'utf8')
  for (const [, folder] of project.matchAll(/path: "([^"]*node_modules[^"]*)"/g)) {
    const plugin = join(PROJECT, folder!)
    const file = join(plugin, 'Package.swift')
    const before = readFileSync(file, 'utf8')
    const mended = before.replace(tests, (target, path: string) => (existsSync(join(plugin, path)) ? target : ''))
    if (mended !== before) writeFileSync(file, mended)
    for (const [, path] of mended.matchAll(/path: "([^"]+)"/g))
      if (!existsSync(join(plugin, path!))) throw new Error(`${file} names ${path}, which does not exist`)
  }
}
