import { createApp, watch } from 'vue'
import App from './App.vue'
import { back, currentPage, startStack } from './navigation/stack'
import { startPush } from './app/push'
import { onLoginEnded } from './api/request'
import { completeLogin, loginOut } from './features/account/session'
import { stored, type User } from './api/stored'
import './platform/keyboard'
import { clearCameraPictures } from './platform/tempFiles'
import { onOutsideChange, restore } from './platform/storage'
import { appVisible, isNative, leaveApp, onBackButton, platform } from './platform/system'
import { confirmResources, isOutdated } from './platform/version'
import { showToast } from './ui/toast'
import './style.css'

/** A function, since plugins' files import this one: with a top-level `await`, each would wait for the other. */
async function start() {
  await restore()
  stored.device_type = platform
  onLoginEnded(() => void loginOut())
  // If another window logs out or switches the user, the open pages belong to the wrong user.
  onOutsideChange((key, now, before) => {
    if (key === 'user' && (now as User)?.id !== (before as User)?.id) location.replace(location.pathname)
  })

  await startStack()
  onBackButton(() => {
    const { settings } = currentPage.value!
    if (settings.tab || settings.noBack) void leaveApp()
    else void back()
  })
  createApp(App).mount('#app')

  watch([currentPage, appVisible], completeLogin, { immediate: true })
  addEventListener('online', completeLogin)

  startPush()
  void confirmResources()
  void clearCameraPictures()
}

void start()

// After an update, the server no longer has the old version's files. On phones, they are part of the app.
if (!isNative)
  addEventListener('vite:preloadError', async ({ payload }) => {
    // The code that needs the file may show this message to the user.
    payload.message = '加载失败，请检查网络或刷新页面'
    if (await isOutdated()) showToast('应用已更新，请刷新页面')
  })

// Wheels need touch events. Only sheets have wheels: on pages, `data-no-touch-simulate` lets a mouse select text.
// @ts-expect-error The module has no types.
if (!('ontouchstart' in window)) void import('@vant/touch-emulator')
