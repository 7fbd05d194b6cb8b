import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vite'
import { demoServer } from './demo/plugin.ts'

export default defineConfig({
  optimizeDeps: {
    // Its worker would not load from a bundle of dependencies.
    exclude: ['maplibre-gl'],
    // Found late, it would reload the page in the middle of a test.
    include: ['vant/es'],
  },
  resolve: { alias: { '@': new URL('src', import.meta.url).pathname } },
  plugins: [
    vue(),
    components({ dirs: ['src/components'], dts: 'src/components.d.ts', resolvers: [VantResolver()] }),
    icons({ compiler: 'vue3' }),
    demoServer(),
  ],
})
