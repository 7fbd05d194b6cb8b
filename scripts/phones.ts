import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { build, loadEnv } from 'vite'
import { fixSwiftPackages } from './swiftPackages.ts'

/** Builds the app and copies it, with its version and plugins, into the projects for Android Studio and Xcode. */

const server = loadEnv('production', '.').VITE_BASE_URL
if (!server?.startsWith('https://')) {
  console.error('The app needs the address of its server. Set it in .env.local: VITE_BASE_URL=https://api.example.com/')
  process.exit(1)
}

// Without this file, the Android app can't register for push messages, and doesn't try.
if (existsSync('android/app/google-services.json')) process.env.VITE_PUSH = 'yes'
await build({ logLevel: 'warn' })

interface Package {
  version: string
  versionCode: number
  oldest: { ios: string }
}
const { version, versionCode, oldest } = JSON.parse(readFileSync('package.json', 'utf8')) as Package
const project = 'ios/App/App.xcodeproj/project.pbxproj'
writeFileSync(
  project,
  readFileSync(project, 'utf8')
    .replace(/(?<=MARKETING_VERSION = ).*(?=;)/g, version)
    .replace(/(?<=CURRENT_PROJECT_VERSION = ).*(?=;)/g, String(versionCode))
    .replace(/(?<=IPHONEOS_DEPLOYMENT_TARGET = ).*(?=;)/g, oldest.ios),
)

// Pins the CLI's version, so that no new code gets into the app unnoticed.
const capacitor = JSON.parse(readFileSync('node_modules/@capacitor/core/package.json', 'utf8')) as Package
const command = ['-p', `@capacitor/cli@${capacitor.version}`, 'cap', 'sync']
// Capacitor's CLI needs a newer Node than the rest of the project.
const newerNode = Number(process.versions.node.split('.')[0]) < 22 ? ['-p', 'node@24.21.0'] : []
execFileSync('npx', ['--yes', '--loglevel=error', ...newerNode, ...command], {
  stdio: 'inherit',
  shell: process.platform === 'win32',
})
fixSwiftPackages()
