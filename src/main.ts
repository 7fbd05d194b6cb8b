import { createApp } from 'vue'
import App from './App.vue'
import { back, currentPage, startStack } from './app/stack'
import { startPush } from './common/push'
import { onLoginEnded } from './common/request'
import * as util from './common/util'
import { restore } from './platform/storage'
import { exitApp, onBackButton } from './platform/system'
import { confirmResources } from './platform/version'
import './style.css'

declare module 'vue' {
  interface ComponentCustomProperties {
    $utils: typeof util
  }
}

onLoginEnded(() => void util.loginOut())
onBackButton(() => {
  const { onBack, settings } = currentPage.value!
  const close = onBack.at(-1)
  if (close) close()
  else if (settings.tab || settings.noBack) void exitApp()
  else void back()
})
// A store that the phone had cleared is read anew.
if (await restore()) location.reload()
startStack()

const app = createApp(App)
app.config.globalProperties.$utils = util
app.mount('#app')

startPush()
void confirmResources()
