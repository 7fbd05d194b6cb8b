import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'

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
    },
  },
  // Pages are found by their route and know nothing of each other; a phone facility knows nothing of the app.
  { files: ['src/**'], rules: { 'no-restricted-imports': ['error', { patterns: ['@/pages/**'] }] } },
  { files: ['src/platform/**'], rules: { 'no-restricted-imports': ['error', { patterns: ['@/**'] }] } },
  { files: ['scripts/**', 'demo/**', 'tests/**'], rules: { 'no-console': 'off' } },
)
