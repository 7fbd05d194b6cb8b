import { platform } from './system'

/** Sets the number on the app's icon, on iOS only: elsewhere, it follows the notifications. */
export async function setBadge(count: number) {
  if (platform !== 'ios') return
  const { Badge } = await import('@capawesome/capacitor-badge')
  await Badge.set({ count })
}
