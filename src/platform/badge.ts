import { platform } from './system'

/** Sets the number on the app's icon. Only iOS leaves that to the app; elsewhere it follows the notifications. */
export async function setBadge(count: number) {
  if (platform !== 'ios') return
  const { Badge } = await import('@capawesome/capacitor-badge')
  await Badge.set({ count })
}
