import { execFileSync } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium } from 'playwright'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

const findOnPath = () =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap(folder => names.map(name => join(folder, name)))
    .find(file => {
      try {
        accessSync(file, constants.X_OK)
        return true
      } catch {
        return false
      }
    })

const findInstalled = () =>
  findOnPath() ?? (existsSync(chromium.executablePath()) ? chromium.executablePath() : undefined)

/** Finds the Chromium for the tests: the one that CHROMIUM names, one on the PATH, or a new one. */
export function findChromium(): string {
  const existing = process.env.CHROMIUM ?? findInstalled()
  if (existing) return existing
  console.log('No Chromium found; installing one for the tests ...')
  try {
    if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
      execFileSync('apt-get', ['update', '-qq'], { stdio: 'ignore' })
      // With a Chinese font, so that pictures of the app can be read.
      execFileSync('apt-get', ['install', '-y', '-qq', 'chromium', 'fonts-wqy-microhei'], { stdio: 'ignore' })
    } else
      execFileSync('npx', ['playwright', 'install', 'chromium'], {
        stdio: 'inherit',
        shell: process.platform === 'win32',
      })
  } catch {
    // The check below finds out whether it worked.
  }
  const installed = findInstalled()
  if (!installed) throw new Error('The tests need a Chromium: install one and set the variable CHROMIUM to its path.')
  return installed
}
