import { readdirSync } from 'node:fs'
import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'
import { findComponents, findPages } from './scripts/components.js'

/** The folders of the app from bottom to top: each may use only those before it. */
const folders = [
  'platform',
  'api',
  'api/endpoints',
  'navigation',
  'ui',
  ...['calendar', 'charts', 'map', 'lists', 'media', 'pickers', 'forms', 'records'].map(name => `ui/${name}`),
  ...['account', 'updates', 'customers', 'machines', 'products', 'stock', 'approvals', 'team', 'orders'].map(
    inFeatures,
  ),
  ...['inspections', 'knowledge', 'messages', 'home'].map(inFeatures),
  'app',
]

function inFeatures(room) {
  return `features/${room}`
}

/** Reports each file of a room that is missing from `folders`. */
const unlisted = readdirSync(new URL('src/features', import.meta.url))
  .map(inFeatures)
  .filter(room => !folders.includes(room))
  .map(room => ({
    files: [`src/${room}/**`],
    rules: {
      'no-restricted-syntax': [
        'error',
        { selector: 'Program', message: `Add ${room} to the folders in eslint.config.js` },
      ],
    },
  }))

const pages = 'src/features/*/pages/**'
const components = findComponents()

/** Forbids a folder to use those above it: their modules, and their components, which need no import. */
function above(folder) {
  const higher = folders.slice(folders.indexOf(folder) + 1)
  const inside = higher
    .filter(other => other.startsWith(`${folder}/`))
    .map(other => `.${other.slice(folder.length)}/**`)
  const folderOf = file => folders.findLast(other => file.startsWith(`${other}/`))
  const names = [...components].filter(([, file]) => higher.includes(folderOf(file))).map(([name]) => name)
  return {
    files: [`src/${folder}/**`],
    ignores: [pages, '**/*.test.ts'],
    rules: {
      'no-restricted-imports': ['error', { patterns: [...higher.map(other => `@/${other}/**`), ...inside] }],
      'vue/no-restricted-html-elements': ['error', ...names],
    },
  }
}

const message = 'Write these entries out instead of spreading a literal.'
const packed = [
  'error',
  { selector: 'ObjectExpression > SpreadElement > ObjectExpression', message },
  { selector: 'ArrayExpression > SpreadElement > ArrayExpression', message },
  { selector: 'ArrayExpression > SpreadElement > TSAsExpression > ArrayExpression', message },
]

/** Finds pages opened without a query that they need. The type check doesn't see this in templates. */
const bare = findPages()
  .filter(({ names }) => names.some(name => !name.endsWith('?')))
  .map(({ route }) => ({
    selector: `CallExpression[callee.name=/^(open|replace|backTo)$/][arguments.length=1] > Literal[value="${route}"]`,
    message: `${route} needs a query.`,
  }))

export default tseslint.config(
  { ignores: ['dist', 'android', 'ios', 'src/components.d.ts'] },
  tseslint.configs.recommended,
  vue.configs['flat/essential'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: tseslint.parser } } },
  {
    rules: {
      // Page files are named after their routes.
      'vue/multi-word-component-names': 'off',
      // Server texts become HTML in one place only, where they are sanitized.
      'vue/no-v-html': 'error',
      'no-console': ['error', { allow: ['warn', 'error'] }],
      // The type check misses superfluous properties in a literal that is spread.
      'no-restricted-syntax': packed,
      'vue/no-restricted-syntax': [...packed, ...bare],
    },
  },
  ...folders.map(above),
  ...unlisted,
  // Pages open each other by route, and don't import each other.
  { files: [pages], rules: { 'no-restricted-imports': ['error', { patterns: ['@/features/*/pages/**'] }] } },
  { files: ['scripts/**', 'demo/**', 'tests/**'], rules: { 'no-console': 'off' } },
)
