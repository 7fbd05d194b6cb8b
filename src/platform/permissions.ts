import { showToast } from 'vant'
import 'vant/es/toast/style'
import { confirm } from './confirm'
import { queuePrompt } from './queuePrompt'
import { isNative, platform } from './system'

/** On Android, the camera needs permission: without it, the camera app doesn't open, and shows no message. */
let cameraAllowed = platform !== 'android'

/** Whether photos can be taken. Asks for permission, or tells the user where to give it. */
export async function allowCamera(): Promise<boolean> {
  if (cameraAllowed) return true
  try {
    const stream = await queuePrompt(() => navigator.mediaDevices.getUserMedia({ video: true }))
    for (const track of stream.getTracks()) track.stop()
    cameraAllowed = true
  } catch {
    void confirm('没有相机权限，请在系统设置中开启', { confirmButtonText: '去设置' }).then(
      yes => yes && gotoAppPermissionSetting(),
    )
  }
  return cameraAllowed
}

/** Whether the phone's location service is on; in a browser, whether the page may use it. */
export async function checkSystemEnableLocation(): Promise<boolean> {
  const { Geolocation } = await import('@capacitor/geolocation')
  // On phones, this fails if the location service is off.
  const state = await Geolocation.checkPermissions().catch(() => undefined)
  return isNative ? state !== undefined : state?.coarseLocation !== 'denied'
}

/** Whether the system allows the app's notifications. */
export async function judgeIosPermission(): Promise<boolean> {
  const { LocalNotifications } = await import('@capacitor/local-notifications')
  // Not supported by Safari on iPhones.
  const state = await LocalNotifications.checkPermissions().catch(() => undefined)
  return state?.display === 'granted'
}

/** Opens the app's own page in the phone's settings. In browsers, tells the user where to look. */
export async function gotoAppPermissionSetting() {
  if (!isNative) return void showToast('请在浏览器的网站设置中修改权限')
  const { AndroidSettings, IOSSettings, NativeSettings } = await import('capacitor-native-settings')
  await NativeSettings.open({ optionAndroid: AndroidSettings.ApplicationDetails, optionIOS: IOSSettings.App })
}
