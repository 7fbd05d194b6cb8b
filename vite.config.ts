import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import components from 'unplugin-vue-components/vite'
import { defineConfig, type Plugin } from 'vite'
import { demoServer } from './demo/plugin.ts'
import packageJson from './package.json' with { type: 'json' }
import { writeTypes } from './scripts/components.js'

writeTypes()

/**
 * Vant embeds its icon font in its styles, and names a copy on another server. This moves the font to its own file, so
 * that the first screen doesn't wait for it and no other server is asked.
 */
const ownIcons: Plugin = {
  name: 'own-icons',
  enforce: 'pre',
  transform(code, id) {
    if (!id.includes('vant/es/icon/index.css')) return
    const font = /url\(data:font\/woff2[^,]*,([^)]+)\)/.exec(code)?.[1]
    if (!font) throw new Error('The styles of Vant no longer contain its icon font')
    const cache = new URL('node_modules/.cache/', import.meta.url)
    mkdirSync(cache, { recursive: true })
    writeFileSync(new URL('icons.woff2', cache), Buffer.from(font, 'base64'))
    return code.replace(/src:url\(.*format\("woff"\)/, 'src:url(../../../.cache/icons.woff2) format("woff2")')
  },
}

/** Vant's styles. Templates import them automatically, unseen by Vite's search for dependencies. */
const vantStyles = readdirSync(new URL('node_modules/vant/es', import.meta.url), { recursive: true, encoding: 'utf8' })
  .filter(file => file.endsWith('/style/index.mjs'))
  .map(file => `vant/es/${file.slice(0, -4)}`)

/** Updates the types of pages and components while the dev server runs, so that the editor knows new ones. */
const freshTypes: Plugin = {
  name: 'fresh-types',
  configureServer({ watcher, config }) {
    watcher.on('all', (_, file) => {
      if (!/\.vue$|\/navigation\/pages\.ts$/.test(file)) return
      try {
        writeTypes()
      } catch (error) {
        config.logger.error((error as Error).message)
      }
    })
  },
}

export default defineConfig({
  // No component uses Vue's Options API, so that the app needn't load it.
  define: { __VUE_OPTIONS_API__: 'false' },
  optimizeDeps: {
    // It is a single module already.
    exclude: ['maplibre-gl'],
    // Finds all dependencies at the start: a new one would reload the page, even during a test.
    entries: ['src/**/*.{ts,vue}'],
    include: ['vant/es', ...vantStyles],
  },
  build: {
    target: [`chrome${packageJson.oldest.webView}`, `ios${packageJson.oldest.ios}`],
    // The largest chunks are the map and the charts, which few pages load.
    chunkSizeWarningLimit: 1500,
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            // One file, not thirty, for the modules that every start needs, and one for those that many pages share.
            { name: 'start', tags: ['$initial'], priority: 2 },
            { name: 'common', test: /\/(src|vant)\//, minShareCount: 10, priority: 1 },
          ],
        },
      },
      checks: { ineffectiveChunkOptimization: false, pluginTimings: false },
    },
  },
  resolve: { alias: { '@': new URL('src', import.meta.url).pathname } },
  plugins: [
    ownIcons,
    vue(),
    components({
      dirs: ['src/ui', 'src/features'],
      globsExclude: ['src/features/*/pages/**'],
      dts: false,
      resolvers: [VantResolver()],
    }),
    icons({ compiler: 'vue3' }),
    demoServer(),
    freshTypes,
  ],
})
