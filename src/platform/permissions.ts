import { showToast } from 'vant'
import 'vant/es/toast/style'
import { askSystem } from './askSystem'
import { confirm } from './question'
import { onPhone, platform } from './system'

/** Android's camera app opens only with leave, and after a no the phone says nothing more. */
let cameraAllowed = platform !== 'android'

/** Whether photos can be taken. Asks the user for leave, or says where it can still be given. */
export async function allowCamera(): Promise<boolean> {
  if (cameraAllowed) return true
  try {
    const picture = await askSystem(() => navigator.mediaDevices.getUserMedia({ video: true }))
    for (const track of picture.getTracks()) track.stop()
    cameraAllowed = true
  } catch {
    void confirm('没有相机权限，请在系统设置中开启', { confirmButtonText: '去设置' }).then(
      yes => yes && gotoAppPermissionSetting(),
    )
  }
  return cameraAllowed
}

/** Whether the phone's location service is on; a browser has none of its own, only leave to use the system's. */
export async function checkSystemEnableLocation(): Promise<boolean> {
  const { Geolocation } = await import('@capacitor/geolocation')
  const state = await Geolocation.checkPermissions().catch(() => undefined)
  return onPhone ? state !== undefined : state?.coarseLocation !== 'denied'
}

/** Whether the system lets the app post notifications; Android answers as well. */
export async function judgeIosPermission(): Promise<boolean> {
  const { LocalNotifications } = await import('@capacitor/local-notifications')
  // Safari on an iPhone knows none.
  const state = await LocalNotifications.checkPermissions().catch(() => undefined)
  return state?.display === 'granted'
}

/** Opens the app's own page in the phone's settings. */
export async function gotoAppPermissionSetting() {
  if (!onPhone) return void showToast('请在浏览器的网站设置中修改权限')
  const { AndroidSettings, IOSSettings, NativeSettings } = await import('capacitor-native-settings')
  await NativeSettings.open({ optionAndroid: AndroidSettings.ApplicationDetails, optionIOS: IOSSettings.App })
}
