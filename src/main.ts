import { createApp } from 'vue'
import App from './App.vue'
import { startStack } from './app/stack'
import { onLoginEnded } from './common/request'
import * as util from './common/util'
import './style.css'

declare module 'vue' {
  interface ComponentCustomProperties {
    $utils: typeof util
  }
}

onLoginEnded(() => void util.loginOut())
startStack()

const app = createApp(App)
app.config.globalProperties.$utils = util
app.mount('#app')
