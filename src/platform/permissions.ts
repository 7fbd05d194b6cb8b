import { showConfirmDialog, showToast } from 'vant'
import 'vant/es/dialog/style'
import 'vant/es/toast/style'
import { onPhone } from './system'

type Kind = 'LOCATION' | 'CAMERA_EXTERNAL_STORAGE' | 'CALLPHONE'

/** 1 when the app may use a facility. The phone asks the user, where it has not yet. */
export async function premissionCheck(kind: Kind): Promise<1 | 0> {
  return (await checks[kind]()) ? 1 : 0
}

/** A browser asks by itself when the facility is used, and file inputs and the keypad need no permission. */
const checks: Record<Kind, () => Promise<boolean>> = {
  LOCATION: async () => !onPhone || (await location(true)) === 'granted',
  CAMERA_EXTERNAL_STORAGE: async () => !onPhone || camera(),
  CALLPHONE: async () => true,
}

/** The state of the permission; undefined while the phone's location service is off. */
async function location(ask: boolean) {
  const { Geolocation } = await import('@capacitor/geolocation')
  try {
    const state = ask ? await Geolocation.requestPermissions() : await Geolocation.checkPermissions()
    return state.coarseLocation
  } catch {
    return undefined
  }
}

let cameraAllowed = false

async function camera() {
  if (cameraAllowed) return true
  try {
    const picture = await navigator.mediaDevices.getUserMedia({ video: true })
    for (const track of picture.getTracks()) track.stop()
    cameraAllowed = true
  } catch {
    const message = '没有相机权限，请在系统设置中允许'
    void showConfirmDialog({ message, confirmButtonText: '去设置' }).then(gotoAppPermissionSetting, () => {})
  }
  return cameraAllowed
}

/** Whether the phone's location service is on; a browser has none of its own, only leave to use the system's. */
export async function checkSystemEnableLocation(): Promise<boolean> {
  const state = await location(false)
  return onPhone ? state !== undefined : state !== 'denied'
}

/** Whether the system lets the app post notifications; Android answers as well. */
export async function judgeIosPermission(): Promise<boolean> {
  const { LocalNotifications } = await import('@capacitor/local-notifications')
  return (await LocalNotifications.checkPermissions()).display === 'granted'
}

/** Opens the app's own page in the phone's settings. */
export async function gotoAppPermissionSetting() {
  if (!onPhone) return void showToast('请在浏览器的网站设置中修改权限')
  const { AndroidSettings, IOSSettings, NativeSettings } = await import('capacitor-native-settings')
  await NativeSettings.open({ optionAndroid: AndroidSettings.ApplicationDetails, optionIOS: IOSSettings.App })
}
