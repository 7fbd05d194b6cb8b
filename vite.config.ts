import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import components from 'unplugin-vue-components/vite'
import { defineConfig, type Plugin } from 'vite'
import { demoServer } from './demo/plugin.ts'

/** Vant's icons lie in its styles; the copy on an outside server must not be asked for. */
const ownIcons: Plugin = {
  name: 'own-icons',
  enforce: 'pre',
  transform(code, id) {
    if (id.includes('vant/es/icon/index.css')) return code.replace(/,url\(\/\/[^)]+\) format\("woff"\)/, '')
  },
}

export default defineConfig({
  optimizeDeps: {
    // One ready module already.
    exclude: ['maplibre-gl'],
    // Found late, it would reload the page in the middle of a test.
    include: ['vant/es'],
  },
  resolve: { alias: { '@': new URL('src', import.meta.url).pathname } },
  plugins: [
    ownIcons,
    vue(),
    components({ dirs: ['src/components'], dts: 'src/components.d.ts', resolvers: [VantResolver()] }),
    icons({ compiler: 'vue3' }),
    demoServer(),
  ],
})
