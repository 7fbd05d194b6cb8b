import { watch } from 'vue'
import { update_user_addr, update_user_cid } from '@/api/endpoints/home'
import { get_card_set, type WatermarkOption } from '@/api/endpoints/setting'
import { user_data } from '@/api/endpoints/user'
import { is } from '@/api/flags'
import { stored, type User } from '@/api/stored'
import { askForUser } from '@/features/account/session'
import { startBackground } from '@/platform/position'
import { pushClientId } from '@/platform/push'
import { appVisible } from '@/platform/system'
import { ask } from '@/ui/ask'

/** Starts the background work of the app, once after each login. */
export async function startUp() {
  // The watermark contains the date, and the app may stay open overnight.
  watch(appVisible, isVisible => isVisible && loadWatermark(), { immediate: true })
  void reportClient()
  if (is(stored.user?.is_open_location, 1))
    await startBackground(({ lat, lng }) => void ask(update_user_addr({ lat, lng }), 'silent'), 60_000)
}

/** Tells the server the phone's id for push messages. If that fails, it tries again when the user returns to the app. */
async function reportClient(token = stored.user_token) {
  const cid = await pushClientId()
  // The user may have logged out since; the next login reports again.
  if (stored.user_token !== token) return
  if (cid && (await ask(update_user_cid({ cid }), 'silent')) !== undefined) return
  const stop = watch(appVisible, isVisible => {
    if (!isVisible) return
    stop()
    void reportClient(token)
  })
}

async function loadWatermark() {
  const option = await askForUser(get_card_set({ type: 'option' }))
  // Swedish dates have the company's format: 2026-01-05.
  const today = new Date().toLocaleDateString('sv')
  if (option)
    stored.AllWatermarkData = {
      isShow: is(option.is_open_watermark, 1),
      watermark: watermarkText(option, stored.user, today),
    }
}

/** Returns the parts that the company chose, in its order, each followed by a space. */
export function watermarkText(option: WatermarkOption, user: Partial<User> = {}, today: string) {
  const parts: Record<string, string | undefined> = {
    name: user.name,
    mobile: String(user.mobile ?? '').slice(-4),
    company: option.company_name,
    date: today,
    self: option.watermark_self_value,
  }
  const chosen = (option.watermark_choose ?? '').split(',').filter(part => part in parts)
  return chosen.map(part => `${parts[part] ?? ''} `).join('')
}

/** Reloads the user's record, and updates the values that other pages take from it. */
export async function refreshUser() {
  const data = await askForUser(user_data())
  if (!data?.user) return
  const { user, merchant_data } = data
  Object.assign(stored, {
    user,
    has_network: !is(merchant_data?.level_value, 0),
    network_id: Math.max(Number(user.network_id) || 0, 0),
    can_upload_file: 1,
  })
}
