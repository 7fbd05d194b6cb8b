import { readdirSync } from 'node:fs'
import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'
import { findComponents, findPages } from './scripts/components.js'

/** The rooms of the app from the ground up: each may use only those before it. */
const rooms = [
  'platform',
  'api',
  'api/endpoints',
  'navigation',
  'ui',
  ...['calendar', 'charts', 'map', 'lists', 'media', 'pickers', 'forms', 'records'].map(room => `ui/${room}`),
  ...['account', 'updates', 'customers', 'machines', 'products', 'stock', 'approvals', 'team', 'orders'].map(
    inFeatures,
  ),
  ...['inspections', 'knowledge', 'messages', 'home'].map(inFeatures),
  'app',
]

function inFeatures(room) {
  return `features/${room}`
}

/** A new room says what it lacks, file by file. */
const homeless = readdirSync(new URL('src/features', import.meta.url))
  .map(inFeatures)
  .filter(room => !rooms.includes(room))
  .map(room => ({
    files: [`src/${room}/**`],
    rules: {
      'no-restricted-syntax': [
        'error',
        { selector: 'Program', message: `Give ${room} its place among the rooms of eslint.config.js` },
      ],
    },
  }))

const pages = 'src/features/*/pages/**'
const components = findComponents()

/** What lies above a room: its modules, and its components, which templates use without an import. */
function above(room) {
  const higher = rooms.slice(rooms.indexOf(room) + 1)
  const inside = higher.filter(other => other.startsWith(`${room}/`)).map(other => `.${other.slice(room.length)}/**`)
  const roomOf = file => rooms.findLast(other => file.startsWith(`${other}/`))
  const names = [...components].filter(([, file]) => higher.includes(roomOf(file))).map(([name]) => name)
  return {
    files: [`src/${room}/**`],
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

/** What the type check does not see in templates: a page that needs its query, and gets none. */
const bare = findPages()
  .filter(({ names }) => names.some(name => !name.endsWith('?')))
  .map(({ route }) => ({
    selector: `CallExpression[callee.name=/^(open|replace|backTo)$/][arguments.length=1] > Literal[value="${route}"]`,
    message: `${route} is opened with a query.`,
  }))

export default tseslint.config(
  { ignores: ['dist', 'android', 'ios', 'src/components.d.ts'] },
  tseslint.configs.recommended,
  vue.configs['flat/essential'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: tseslint.parser } } },
  {
    rules: {
      // Pages are named by their route.
      'vue/multi-word-component-names': 'off',
      // Server texts become markup in one place only, where they are cleaned.
      'vue/no-v-html': 'error',
      'no-console': ['error', { allow: ['warn', 'error'] }],
      // An entry stands where it belongs: the type check does not look for superfluous names in a literal that is spread.
      'no-restricted-syntax': packed,
      'vue/no-restricted-syntax': [...packed, ...bare],
    },
  },
  ...rooms.map(above),
  ...homeless,
  // Pages are found by their route and know nothing of each other.
  { files: [pages], rules: { 'no-restricted-imports': ['error', { patterns: ['@/features/*/pages/**'] }] } },
  { files: ['scripts/**', 'demo/**', 'tests/**'], rules: { 'no-console': 'off' } },
)
