import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const PROJECT = 'ios/App/CapApp-SPM'

/** Some plugins name a folder of tests that they do not bring along: without it Xcode resolves no package at all. */
const tests = /,\s*\.testTarget\([^[]*\[[^\]]*\],\s*path: "([^"]+)"\)/g

/** Makes sure that Xcode finds everything that the plugins' packages name. */
export function mendSwiftPackages() {
  const project = readFileSync(join(PROJECT, 'Package.swift'), 'utf8')
  for (const [, folder] of project.matchAll(/path: "([^"]*node_modules[^"]*)"/g)) {
    const plugin = join(PROJECT, folder!)
    const file = join(plugin, 'Package.swift')
    const before = readFileSync(file, 'utf8')
    const mended = before.replace(tests, (target, path: string) => (existsSync(join(plugin, path)) ? target : ''))
    if (mended !== before) writeFileSync(file, mended)
    for (const [, path] of mended.matchAll(/path: "([^"]+)"/g))
      if (!existsSync(join(plugin, path!))) throw new Error(`${file} names ${path}, which is not there`)
  }
}
