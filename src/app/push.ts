import { watch } from 'vue'
import { is } from '@/api/flags'
import { stored } from '@/api/stored'
import { setBadge } from '@/platform/badge'
import { notify } from '@/platform/notifications'
import { onPush, type PushMessage } from '@/platform/push'
import { speak } from '@/platform/speech'
import { appVisible, platform } from '@/platform/system'

/** Reads push messages aloud and shows them. Opening the app clears the number on its icon. */
export function startPush() {
  void onPush(announce)
  watch(appVisible, isVisible => isVisible && setBadge(0), { immediate: true })
}

function announce({ title, content, payload, type, aps }: PushMessage) {
  // On iPhones, only new messages that the system hasn't shown.
  if (platform === 'ios' && (aps !== undefined || type !== 'receive')) return
  const { user } = stored
  if (!user || !is(stored[`${user.id}audio_play_permmision`], 1)) void speak(`${title},${content}`)
  void notify({ title, content, payload: JSON.stringify(payload) })
}
